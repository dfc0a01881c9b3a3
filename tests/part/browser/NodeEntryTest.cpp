/*
 * Checks entries of curves, projections, coordinate systems, pictures, sketch fragments and
 * freeform folders. A typical test makes a node, asks for its entry, changes the node or its scene
 * node, and touches the entry before reading its text and icons, because the entry takes over such
 * changes when touched. Expected icons are given as keys and turned into indexes by the same
 * mapper the entries use, or come from the shared browser icons. The test of projected curves also
 * saves and reopens the part, to see which icons survive without the node.
 */
#include "BodyViewTest.h"
#include "browser/features/KVxTSplineEntries.h"
#include "browser/geometry/KVxNFxImageEntry.h"
#include "browser/geometry/KVxSketchFragmentEntry.h"
#include "browser/geometry/KVxSurfaceCurveEntries.h"
#include "browser/geometry/KVxUCSEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloStream.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/YLxDesignViewUtil.h"

// Entries of nodes that need little more than their class.
namespace {
constexpr const wchar_t* kBrowser = L"KvBrowserSegment";

struct NodeEntries : BodyView {
  // Asks for the node's entry and narrows it to the class wanted. An entry of another class gives
  // an empty reference, which is reported here but still returned, so a caller that goes on would
  // use an empty one.
  template <class Entry, class Node>
  UloRef<Entry> EntryFor(const UloRef<Node>& node) const {
    const UloRef<Entry> entry{UloRef<LHxEntry>(Ask(node))};
    EXPECT_TRUE(entry);
    return entry;
  }
  LHxRow Row(const UloRef<LHxEntry>& entry) const { return Below(root).Row(entry); }
  // Needed between a change to a node and a look at its entry: a label, for example, does not
  // appear in the text before this.
  void Touch(const UloRef<KVxEntryBase>& entry) const { entry->Touch(manager.Get(), KVxEntryBase::E_All); }
  static uint32_t IconOf(const HWxGUID& key, bool dimmed = false) {
    return KVxEntryIconMapper::GetIconIndex(key, dimmed);
  }

  UloRef<QNxSketch3d> sketch = Make<QNxSketch3d>();
  UloRef<QNxPlanarSketch> planar = part->GetBaseSketch();
};
}  // namespace

TEST_F(NodeEntries, AreHiddenByKind) {
  // A filter of 0 means that none of the filters tried here may hide the entry. Kinds can share
  // one: 0x604B2BFE stands for offset curves, curves on surfaces and projected curves alike.
  const struct {
    UloRef<QNxNode> node;
    const char* entry;
    uint32_t filter = 0;
    bool ofComponent = false;  // not shown below a substitute
  } cases[] = {
      {Make<QNxEquationCurve2>(sketch), "KVxEquationCurve2Entry", 0x604B2C06},
      {Make<QNxEquationCurve3>(sketch), "KVxEquationCurve3Entry", 0x604B2C06},
      {Make<QNxOffsetCurve3>(sketch), "KVxOffsetCurve3Entry", 0x604B2BFE},
      {Make<QNxHelixConstraint3>(sketch), "KVxHelixCurveEntry", 0x604B2C00},
      {Make<QNxIntersectionCurve>(sketch), "KVxIntersectionCurveEntry", 0x604B2BE3},
      {Make<QNxSilhouette3DCurves>(sketch), "KVxSilhouetteCurveEntry", 0x604B2C02},
      {Make<QNxProjectCutEdges>(), "NFxProjectCutEdgesEntry", 0x604B2BFF},
      {Make<QNxReferenceEdgeLoopId>(UloRef<QNxBody>(), ZOxENTITY(), UloRef<QNxNode>(), 0u, 0, 0u),
       "NFxLoopProjectionEntry", 0x604B2BE5, true},
      {Make<QNxCurveOnSurface>(sketch, 0), "H4xCurveOnSurfaceEntry", 0x604B2BFE},
      {Make<QNxCurveToSurfaceProjection>(sketch, 1), "KVxProjectCurveEntry", 0x604B2BFE},
      {Make<QNxSketchToSurfaceProjection>(sketch, 1), "KVxProjectSketchEntry"},
      {Make<QNxTSplineMatchEdgeConstraint>(), "KVxTSplineMatchEdgeEntry"},
      {Make<QNxTSplineMiniDistanceConstraint>(), "KVxTSplineMiniDistanceEntry"},
      {Make<QNxUCS>(), "KVxUCSEntry", 0x604B2C03},
      {Make<QNxSketchFragment>(), "KVxSketchFragmentEntry", 0x604B2BE6, true},
      {UloRef<QNxPicture>(Ulo::New<QNxPicture>(planar.Segment(), planar)), "KVxNFxImageEntry", 0x604B2BE4, true},
  };
  const LHxContext context = Below(root);
  // The function is static and so shared by all entries. It is kept here to be put back in each
  // round, or else later checks would still find their entries below a substitute.
  const auto underSubstitute = KVxEntryBase::s_pUnderSubstituteFn;
  for (const auto& test : cases) {
    SCOPED_TRACE(test.entry);
    test.node->SetBrowserLabel(L"Spine");
    const Entry entry = Ask(test.node);
    ASSERT_STREQ(ClassOf(entry), test.entry);
    Touch(entry);
    EXPECT_EQ(entry->Text(context), L"Spine");
    // Each entry meets the filters of all rows, its own included, so a filter that hides too much
    // is noticed as well as one that hides too little.
    for (const auto& other : cases) {
      if (other.filter) part->GetDefaultArrangement()->SetFiltered(other.filter, true);
      // An offset curve is hidden while the row of the curve on a surface is tried, as both have
      // 0x604B2BFE, and shown while 0x604B2C06 is set. If the other row has no filter, nothing is
      // set and the entry must be shown.
      EXPECT_EQ(entry->ShouldDisplay(context), !test.filter || other.filter != test.filter) << other.entry;
      if (other.filter) part->GetDefaultArrangement()->SetFiltered(other.filter, false);
    }
    // From here to the end of the round every entry counts as standing below a substitute. The
    // filters are off by now, so ofComponent alone decides.
    KVxEntryBase::s_pUnderSubstituteFn = [](const KVxEntryBase&) { return true; };
    EXPECT_EQ(entry->ShouldDisplay(context), !test.ofComponent);
    KVxEntryBase::s_pUnderSubstituteFn = underSubstitute;
  }
  ExpectStored(part);
}

// Its icon tells the kind, also of a projection that nobody has read yet.
TEST_F(NodeEntries, ACurveOnASurfaceShowsHowItWasMade) {
  using Curve = KVxProjectCurveEntry;
  // The ids of the two node classes serve as icon keys for type 3, which has no key of its own in
  // the table below.
  const HWxGUID &curve = QNxCurveToSurfaceProjection::Meta()->GetID(),
                &whole = QNxSketchToSurfaceProjection::Meta()->GetID();
  // The first two keys are expected while the node is at hand, the last one once the entry has
  // been read back and has lost its subject. They differ for type 3 alone, where the entry falls
  // back to the vector icon.
  const struct {
    int type;
    HWxGUID ofCurve, ofSketch, unread;
  } cases[] = {
      {1, Curve::guidProjectCurvesVector, Curve::guidProjectCurvesVector, Curve::guidProjectCurvesVector},
      {2, Curve::guidProjectCurvesNormal, Curve::guidProjectCurvesNormal, Curve::guidProjectCurvesNormal},
      {4, Curve::guidProjectCurvesWrap, Curve::guidProjectCurvesWrap, Curve::guidProjectCurvesWrap},
      {3, curve, whole, Curve::guidProjectCurvesVector},
  };
  // The order matters further down: places 0 to 7 hold the projections, a curve and then a sketch
  // for each type, and 8 to 11 the curves on surfaces.
  std::vector<std::pair<uint32_t, HWxGUID>> stored;
  for (const auto& test : cases) {
    const Entry ofCurve = Ask(Make<QNxCurveToSurfaceProjection>(sketch, test.type)),
                ofSketch = Ask(Make<QNxSketchToSurfaceProjection>(sketch, test.type));
    EXPECT_EQ(ofCurve->GetIconGuid(), test.ofCurve);
    EXPECT_EQ(ofSketch->GetIconGuid(), test.ofSketch);
    EXPECT_FALSE(ofSketch->CanRename(anywhere));
    for (const Entry& entry : {ofCurve, ofSketch}) stored.emplace_back(entry->GetObjectId(), test.unread);
  }
  // Indexed by kind; kinds 0 and 3 share the spline icon.
  const HWxGUID* keys[] = {&QNxCurveOnSurface::guidSplineOnSurface, &QNxCurveOnSurface::guidTwoPointGeodesic,
                           &QNxCurveOnSurface::guidPointVectorGeodesic, &QNxCurveOnSurface::guidSplineOnSurface};
  for (int kind = 0; kind < 4; ++kind) {
    const Entry entry = Ask(Make<QNxCurveOnSurface>(sketch, kind));
    EXPECT_EQ(entry->GetIconGuid(), *keys[kind]);
    stored.emplace_back(entry->GetObjectId(), *keys[kind]);
  }
  const auto expectIcons = [&] {
    for (const auto& [id, key] : stored) {
      const Entry entry(part->GetBrowserSegment()->Find(id));
      // Without its subject the entry has to answer from what it has stored itself.
      entry->SetSubject(nullptr);
      EXPECT_EQ(entry->GetIconGuid(), key) << &id - &stored.front().first;
    }
  };
  part.Save();
  part.Close();
  part.Open();
  expectIcons();

  // Writes both classes in revision 0 and leaves the version of the segment as it is.
  OpenOlder(part, {{kBrowser,
                    {{"KVxProjectCurveEntry", 0}, {"H4xCurveOnSurfaceEntry", 0}},
                    part->GetBrowserSegment()->GetType()->HighestVersion()}});
  for (size_t i = 0; i < stored.size(); ++i) {
    // In the older form the four curves on surfaces all come back with the spline icon, whatever
    // their kind was.
    if (i >= 8) stored[i].second = QNxCurveOnSurface::guidSplineOnSurface;
    // Even places below 8 are projected curves, which come back with the vector icon. Place 2, a
    // curve of type 2, changes from normal to vector, while place 3, the sketch of the same type,
    // keeps normal.
    if (i < 8 && i % 2 == 0) stored[i].second = Curve::guidProjectCurvesVector;
  }
  expectIcons();
}

TEST_F(NodeEntries, ACoordinateSystemIsSeenOrNot) {
  const auto system = Make<QNxUCS>();
  system->SetBrowserLabel(L"UCS1");
  const auto entry = EntryFor<KVxUCSEntry>(system);
  EXPECT_EQ(entry->Text(anywhere), L"") << "until it is touched";
  const UloRef<YLxUCSNode> node = YLxUCSNode::BuildSceneNode(part->GetPart(), system);
  // Touches first and then reads, and expects the icon of the row and the icon context to agree.
  const auto expectSeen = [&](bool seen) {
    Touch(entry);
    EXPECT_EQ(Row(entry).Icon, seen ? YLxBrowserUtil::UCSVisibleIcon() : YLxBrowserUtil::UCSHiddenIcon());
    EXPECT_EQ(entry->GetIconContext(Below(root)), seen ? LHx::E_Normal : LHx::E_Dimmed);
  };
  expectSeen(true);
  // The label has arrived because expectSeen touched the entry.
  EXPECT_EQ(entry->Text(anywhere), L"UCS1");
  node->SetVisible(false);
  expectSeen(false);
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  views->ActivateDesignView(views->CreateDesignView(L"a"));
  // The scene node is still hidden, but the record in the active design view says visible and
  // wins.
  YLxDVOccVisibilityModifier::Record(views->GetActiveDesignView(false), system, true);
  expectSeen(true);
  const UloRef<TQxGroupNode> scene = part->GetSceneRoot();
  // An attribute with false on the scene root goes before the design view, whose record still says
  // visible.
  scene->MakeAttributeStack()->Push(UloRef<TQxOccSpecAttribute>(Ulo::New<YLxUCSAttribute>(scene.Segment(), false)));
  expectSeen(false);
}

TEST_F(NodeEntries, APictureFollowsItsSketchNode) {
  const UloRef<QNxPicture> picture(Ulo::New<QNxPicture>(planar.Segment(), planar));
  const auto entry = EntryFor<KVxNFxImageEntry>(picture);
  const UloRef<NFxImageNode> node = NFxImageNode::BuildSceneNode(part->GetPart(), picture);
  // Begins with hidden, so the second round also proves that a dimmed entry becomes normal again.
  for (const bool visible : {false, true}) {
    node->SetVisible(visible);
    Touch(entry);
    EXPECT_EQ(entry->GetIconContext(anywhere), visible ? LHx::E_Normal : LHx::E_Dimmed);
    EXPECT_EQ(Row(entry).Icon, IconOf(QNxPicture::Meta()->GetID(), !visible));
  }
}

TEST_F(NodeEntries, ASketchFragmentTellsWhetherItsSourceIsThere) {
  const auto fragment = Make<QNxSketchFragment>();
  const auto entry = EntryFor<KVxSketchFragmentEntry>(fragment);
  Touch(entry);
  EXPECT_EQ(Row(entry).Icon, IconOf(KVxSketchFragmentEntry::guidSketchFragment));
  EXPECT_EQ(Row(entry).StateIcon, LHx::kNoIcon);
  // These three states are set together and followed by one touch. The test fixes the pair of
  // icons for the combination and does not tell which state brings which icon.
  fragment->SetUnresolved(true);
  fragment->SetFlag(QNxObject::kAdaptive);
  fragment->SetSick();
  Touch(entry);
  EXPECT_EQ(Row(entry).Icon, YLxBrowserUtil::AssemblyDependentWarningIcon());
  EXPECT_EQ(Row(entry).StateIcon, YLxBrowserUtil::StretchyWarningIcon());
}

TEST_F(NodeEntries, FreeformFeaturesHaveFoldersForMatchesAndChecks) {
  // The block provides Feature(0), which both folders are made with.
  ASSERT_TRUE(AddBlock(part).IsOk());
  const auto matches = EntryFor<KVxTSplineMatchFolderEntry>(Make<QNxTSplineMatchEdgeFolder>(Feature(0)));
  const auto checks = EntryFor<KVxTSplineMiniDistanceFolderEntry>(Make<QNxTSplineMiniDistanceFolder>(Feature(0)));
  EXPECT_FALSE(Row(matches).ShouldDisplay);
  // Puts an entry below the folder, which is enough to make the folder appear.
  Ask(Make<QNxTSplineMatchEdgeConstraint>(), nullptr, matches);
  EXPECT_TRUE(Row(matches).ShouldDisplay);
  EXPECT_EQ(Row(matches).Text, L"Matched Edges");
  EXPECT_EQ(Row(matches).Icon, YLxBrowserUtil::FolderIcon());
  matches->SetStateFlag(KVxEntryBase::kSuppressed);
  EXPECT_EQ(matches->OpenIcon(anywhere), YLxBrowserUtil::DisabledOpenFolderIcon());

  EXPECT_FALSE(Row(checks).ShouldDisplay);
  auto* mode = dynamic_cast<YLxTargetCtx*>(part->GetTSplineCtx(true));
  // No check has been put into this folder, so it is the editing of its feature alone that shows
  // it. Detaching hides it again.
  ASSERT_TRUE(mode->Attach(part->GetPart(), Feature(0)));
  EXPECT_TRUE(Row(checks).ShouldDisplay) << "while the feature is edited";
  EXPECT_EQ(Row(checks).Text, L"Minimum Distance Checks");
  ASSERT_TRUE(mode->Detach(false));
  EXPECT_FALSE(Row(checks).ShouldDisplay);

  const auto check = Make<QNxTSplineMiniDistanceConstraint>();
  const auto entry = EntryFor<KVxTSplineMiniDistanceEntry>(check);
  for (const bool inForce : {false, true}) {
    // The icon is dimmed while flag 0x200 is clear and normal once it is set.
    inForce ? check->SetFlag(0x200) : check->ClearFlag(0x200);
    Touch(entry);
    EXPECT_EQ(Row(entry).Icon, IconOf(check.TypeOf()->GetID(), !inForce));
  }
}
