/*
 * Tests the browser entries of planar and 3D sketches: where they stand in the tree, what icons
 * and tooltip follow from their state flags, and how those flags follow the sketch. State travels
 * in two steps, which are tested apart: a touch carries it from the sketch and its scene node to
 * the flags of the entry, and the row is then made from the flags and from settings of the whole
 * document. The fixture supplies a block feature and one free sketch of either kind. Other tests
 * take the entries through undo, redo and reading from an older form.
 */
#include "browser/geometry/KVxSketchEntry.h"

#include "BodyViewTest.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"

namespace {
// A block, and after it a planar and a 3D sketch. The part begins with a sketch of its own.
struct SketchEntry : BodyView {
  // The entries are looked up last, after MakeBrowserVisible has given the sketches their place
  // behind the block. Until then the two entry members are unset.
  SketchEntry() {
    EXPECT_TRUE(AddBlock(part).IsOk());
    for (const UloRef<QNxNode>& node : QNxNodes{planar, spatial}) {
      QNxBrowserUtil::MakeBrowserVisible(node, nullptr, nullptr, QNxBrowserUtil::eAfter);
    }
    entry = UloRef<KVxSketchEntry>(part->GetEntryOf(planar));
    entry3d = UloRef<KVxSketch3dEntry>(part->GetEntryOf(spatial));
  }
  LHxRow Row(const UloRef<LHxEntry>& of) const { return Below(root).Row(of); }
  template <class Attribute>
  void ShowAll(bool visible) const {
    // The attribute is pushed only if the stack has none of its class, so a second call for the
    // same class changes the one that is there.
    const UloRef<TQxAttributeStack> attributes = part->GetSceneRoot()->MakeAttributeStack();
    if (!attributes->Find<Attribute>()) attributes->Push(UloRef<Attribute>(Ulo::New<Attribute>(attributes->Segment())));
    attributes->Find<Attribute>()->SetVisibility(visible);
  }
  static uint32_t IconOf(const HWxGUID& key, bool dimmed = false) {
    return KVxEntryIconMapper::GetIconIndex(key, dimmed);
  }

  UloRef<QNxPlanarSketch> planar = Make<QNxPlanarSketch>(Make<QNxTransform>());
  UloRef<QNxSketch3d> spatial = Make<QNxSketch3d>();
  UloRef<KVxSketchEntry> entry;
  UloRef<KVxSketch3dEntry> entry3d;
};
}  // namespace

TEST_F(SketchEntry, StandsBelowTheFeatureThatConsumesTheSketch) {
  // Cuts the tree at the last row that begins with "Base1" at the first level. The cut keeps the
  // line break in front, which is why the expected texts begin with one as well. They are compared
  // as a prefix, so rows that follow do not matter.
  const auto rows = [this] {
    const std::string tree = ShownTree(part);
    return tree.substr(tree.rfind("\n  Base1"));
  };
  const std::string before = R"(
  Base1
  Sketch2
  3D Sketch1)";
  // One level is two spaces: the sketches move from two spaces, beside the feature, to four, below
  // it.
  const std::string after = R"(
  Base1
    Sketch2
    3D Sketch1)";
  EXPECT_EQ(rows().substr(0, before.size()), before);
  // Marking the sketches as consumed and moving their rows belong to one transaction, so a single
  // Undo takes back both and a single Redo repeats them.
  UloTransaction transaction(L"consume");
  for (const UloRef<QNxSketch>& sketch : {UloRef<QNxSketch>(planar), UloRef<QNxSketch>(spatial)}) {
    sketch->SetConsumed(Feature(0), false);
  }
  QNxFeatureUtil::ConsumeFeaturesInBrowser(Feature(0), QNxNodeSet{planar, spatial}, nullptr);
  transaction.Commit();
  EXPECT_EQ(rows().substr(0, after.size()), after);
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(rows().substr(0, before.size()), before);
  EXPECT_TRUE(part->Redo());
  EXPECT_EQ(rows().substr(0, after.size()), after);
  ExpectStored(part);
  EXPECT_EQ(rows().substr(0, after.size()), after);
}

TEST_F(SketchEntry, TheStateDecidesOnIconsAndTooltip) {
  using namespace YLxBrowserUtil;
  using S = KVxSketchEntry;
  constexpr uint32_t shared = S::E_Shared, fixed = S::E_FullyConstrained, source = S::E_CopiedToFlatPattern,
                     copy = S::E_CopiedFromFoldedModel, unknown = S::E_ConstraintsUnknown, adaptive = S::E_Adaptive,
                     hidden = S::kInvisible, none = LHx::kNoIcon;
  const HWxGUID& plain = QNxPlanarSketch::Meta()->GetID();
  // Sharing and full constraint normally choose the key of the main icon. A sketch copied to the
  // flat pattern has a key of its own, so these two move to the first state icon: source | shared
  // keeps guidCopiedToFlatPattern and gets SharedSketchIcon. Hidden or suppressed picks the
  // disabled variant there. Adaptivity, errors and warnings use the second state icon and leave
  // the tooltip empty. Tooltip parts are joined by a comma, and only the first has a capital.
  const struct {
    uint32_t state;
    HWxGUID key;
    uint32_t stateIcon, secondIcon;
    const wchar_t* tooltip;
  } cases[] = {
      {0, plain, none, none, L""},
      {hidden | unknown, plain, none, none, L" (Constraints not yet checked)"},
      {shared | unknown, S::guidSharedSketch, none, none, L" (Shared, constraints not yet checked)"},
      {shared, S::guidSharedSketch, none, none, L" (Shared)"},
      {fixed, S::guidFullyConstrainedSketch, none, none, L" (Fully constrained)"},
      {fixed | shared, S::guidFullyConstrainedSharedSketch, none, none, L" (Shared, fully constrained)"},
      {adaptive, plain, none, StretchyIcon(), L""},
      {adaptive | S::kError, plain, none, StretchyErrorIcon(), L""},
      {S::kWarning, plain, none, WarningIcon(), L""},
      {source, S::guidCopiedToFlatPattern, CopiedToFlatPatternSketchIcon(), none, L""},
      {source | shared, S::guidCopiedToFlatPattern, SharedSketchIcon(), none, L" (Shared)"},
      {source | shared | S::kSuppressed, S::guidCopiedToFlatPattern, DisabledSharedSketchIcon(), none, L" (Shared)"},
      {source | fixed | hidden, S::guidCopiedToFlatPattern, FullyConstrainedDisabledCopiedToFlatPatternSketchIcon(),
       none, L" (Fully constrained)"},
      {copy, plain, CopiedFromFoldedModelSketchIcon(), none, L""},
      {copy | hidden, plain, DisabledCopiedFromFoldedModelSketchIcon(), none, L""},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // All flags are cleared first, so a case does not inherit those of the one before. They are
    // set directly, without a touch, so the icon key has to be refreshed by hand before the row is
    // read.
    entry->SetStateFlag(0xFFFFFFFF, false);
    entry->SetStateFlag(test.state);
    entry->RefreshIcon();
    const LHxRow row = Row(entry);
    EXPECT_EQ(entry->GetIconGuid(), test.key);
    // The cases do not name kDimmed, so the dimming to expect is asked of the entry after its
    // flags are set.
    EXPECT_EQ(row.Icon, IconOf(test.key, entry->StateFlagIsSet(S::kDimmed)));
    EXPECT_EQ(row.StateIcon, test.stateIcon);
    EXPECT_EQ(row.SecondStateIcon, test.secondIcon);
    EXPECT_EQ(row.IconTooltip, test.tooltip);
  }
}

TEST_F(SketchEntry, FollowsTheSketch) {
  using S = KVxSketchEntry;
  const auto touched = [&](KVxEntryBase::ETouchHint hint) {
    entry->Touch(manager.Get(), hint);
    return entry;
  };
  EXPECT_TRUE(entry->StateFlagIsSet(S::E_FullyConstrained)) << "nothing of it can move";
  // A free point ends the full constraint of the sketch. The entry keeps its old flag after a
  // touch for the name and gives it up only after one for the state.
  const UloRef<QNxPoint2> point(Ulo::New<QNxPoint2>(Ulo::SegmentOf(planar), planar, WrgPoint2d()));
  EXPECT_TRUE(touched(S::E_Name)->StateFlagIsSet(S::E_FullyConstrained));
  EXPECT_FALSE(touched(S::E_State)->StateFlagIsSet(S::E_FullyConstrained));

  // Four marks on the sketch and the visibility of its scene node are changed before a single
  // touch with E_Own, which has to bring in all five flags.
  planar->MarkShared();
  planar->SetFlag(QNxSketch::kAdaptiveSketch | QNxSketch::kFlatPatternCopy);
  Ulo::New<QNxFPTransSourceSketchAttribute>(Ulo::SegmentOf(planar), planar);
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<NFxSketchNode>(planar);
  ASSERT_TRUE(shown);
  shown->SetVisible(false);
  touched(S::E_Own);
  for (const uint32_t bit : {uint32_t{S::E_Shared}, uint32_t{S::E_Adaptive}, uint32_t{S::E_CopiedFromFoldedModel},
                             uint32_t{S::E_CopiedToFlatPattern}, uint32_t{S::kInvisible}}) {
    EXPECT_TRUE(entry->StateFlagIsSet(bit)) << bit;
  }
  shown->SetVisible(true);
  EXPECT_FALSE(touched(S::E_All)->StateFlagIsSet(S::kInvisible));
}

TEST_F(SketchEntry, TheDocumentHidesSketchesOfAKind) {
  const HWxGUID &key = entry->GetIconGuid(), &key3d = entry3d->GetIconGuid();
  ShowAll<YLxSketchNodeVisAttribute>(false);
  // Neither entry is touched after the setting changes: the dimming is worked out when the row is
  // asked for. Each attribute acts on its own kind of sketch, so the other icon stays as it was.
  EXPECT_EQ(Row(entry).Icon, IconOf(key, true));
  EXPECT_EQ(entry->GetIconContext(Below(root)), LHx::E_Dimmed);
  EXPECT_EQ(Row(entry3d).Icon, IconOf(key3d));
  // Planar sketches are switched on again first, or their icon would still be dimmed in the check
  // of the 3D kind.
  ShowAll<YLxSketchNodeVisAttribute>(true);
  ShowAll<YLxSketch3dNodeVisAttribute>(false);
  EXPECT_EQ(Row(entry).Icon, IconOf(key));
  EXPECT_EQ(Row(entry3d).Icon, IconOf(key3d, true));

  // Unlike the attributes, which only dim an icon, this filter takes the row of the 3D sketch away
  // altogether. The planar one stays.
  part->GetDefaultArrangement()->SetFiltered(0x604B2BDE, true);
  EXPECT_TRUE(Row(entry).ShouldDisplay);
  EXPECT_FALSE(Row(entry3d).ShouldDisplay);
}

TEST_F(SketchEntry, OlderEntriesLearnOfTheConstraints) {
  const auto loose = Make<QNxPlanarSketch>(Make<QNxTransform>());
  Ulo::New<QNxPoint2>(Ulo::SegmentOf(loose), loose, WrgPoint2d());
  QNxBrowserUtil::MakeBrowserVisible(loose, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // Node ids are kept instead of references, because opening the part again replaces its objects.
  // The planar sketch is empty and so fully constrained; the loose one has a free point.
  const std::pair<uint32_t, bool> sketches[] = {{planar->GetNodeId(), true}, {loose->GetNodeId(), false}};
  for (const auto& [id, constrained] : sketches) {  // stored as if nobody had known
    const auto node = part->GetPart()->GetFragment()->GetNode(id);
    // Each flag is stored the wrong way round: planar as false, loose as true. Getting true and
    // false back therefore shows that reading worked the answer out from the sketch and did not
    // take over the stored flag.
    UloRef<KVxSketchEntry>(part->GetEntryOf(node))->SetStateFlag(KVxSketchEntry::E_FullyConstrained, !constrained);
  }
  OpenOlder(part, {{L"KvBrowserSegment", {{"KVxSketchEntry", 0}}, 108}});
  for (const auto& [id, constrained] : sketches) {
    const UloRef<KVxSketchEntry> read(part->GetEntryOf(part->GetPart()->GetFragment()->GetNode(id)));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->StateFlagIsSet(KVxSketchEntry::E_FullyConstrained), constrained);
    // The question has to be settled while opening, not left as unknown.
    EXPECT_FALSE(read->StateFlagIsSet(KVxSketchEntry::E_ConstraintsUnknown));
  }
}
