/*
 * Hides, shows and colours bodies and meshes under different design views and checks what the
 * icons, the objects and the queries of IFxPartDesignViewUtil say afterwards. A request to show or
 * hide changes the active view, which keeps the answer as a modifier for that object. Where a view
 * has no modifier, the object's own state counts, and with no active view a request changes that
 * state itself. The tests therefore switch views between the steps, and what they expect depends
 * on which one was active at the time.
 */
#include "../browser/BodyViewTest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryIconMapper.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "others/yr/YRx3daView.h"
#include "qn/body/QNxMesh.h"
#include "qn/node/QNxEntityEvent.h"
#include "qn/part/QNxOccurrence.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxMeshNodes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {

// Two blocks, and two design views of which the first is active.
struct DesignViews : BodyView {
  // Both views exist already when this body runs, since the members are initialised first.
  DesignViews() {
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
    views->ActivateDesignView(a);
  }
  // Takes the document as an argument, so the same request can also be run by the checks that undo
  // and replay it.
  static HWxResult Show(KVxPartDoc* document, QNxNodes nodes, bool show) {
    return document->ProcessChangeRequest(new RQxShowHideRequest(std::move(nodes), show));
  }
  // Compares the icon on show with the one that the mapper gives for the same GUID, so the test
  // needs no fixed icon numbers.
  bool IsIconBright(const UloRef<QNxBody>& body) const {
    const auto entry = EntryOf(body);
    return entry->Icon(anywhere) == KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), false);
  }
  LHxAbsPath PathOf(const UloRef<UloIDed>& node) const {
    return LHxAbsPath(part->GetDefaultArrangement(), {root, part->GetEntryOf(node)});
  }
  // Finds the node in the scene by the object it was built for, by default that of a body.
  template <class Node = KVxBodyNode>
  static UloRef<Node> SceneNode(const UloRefBase& object) {
    return TQxDataUtil::GetSceneTagMap()->GetScene<Node>(object);
  }
  // The style is made in the segment of the collection, and the one that AddStyle returns is the
  // one used from then on.
  UloRef<GZxRenderingStyle> Style(const wchar_t* name) const {
    const auto styles = part->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
    const UloRef<GZxStyle> style(GZxRenderingStyle::CreateStyle(styles.Segment(), name));
    return UloRef<GZxRenderingStyle>(styles->AddStyle(style));
  }

  IFxPartDesignViewUtil& util =
      *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
  // Has to stand before the two views, as members are initialised in the order of their
  // declaration and both are made through it.
  UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  UloRef<GZxDesignView> a = views->CreateDesignView(L"a"), b = views->CreateDesignView(L"b");
};

}  // namespace

TEST_F(DesignViews, KeepWhatWasHiddenWhileTheyWereActive) {
  const UloRef<QNxBody> body = Body(0);
  // Activates the view and compares the icon, the entry and the named query. An empty name asks
  // for the active view, so both names must give the same.
  const auto expectShown = [&](const UloRef<GZxDesignView>& view, bool shown) {
    views->ActivateDesignView(view);
    EXPECT_EQ(IsIconBright(body), shown);
    EXPECT_EQ(util.IsEntryVisible(PathOf(body)), shown);
    for (const std::wstring& name : {std::wstring(), view->GetName()}) {
      EXPECT_EQ(util.IsEntityVisibleInView(body, {}, body, name), shown);
    }
  };
  ASSERT_TRUE(Show(part, {body}, false).IsOk());
  views->ActivateDesignView(b);
  // The null node is skipped, and the feature stands for its bodies. Only view b is changed, so a
  // still hides the body.
  ASSERT_TRUE(Show(part, {nullptr, Feature(0)}, true).IsOk()) << "shows the bodies of the feature";
  expectShown(a, false);
  expectShown(b, true);
  EXPECT_TRUE(IsIconBright(Body(1)));

  // Takes back the request made in b. The body is then bright there because its own state was
  // never changed: the hiding was recorded in a alone.
  EXPECT_TRUE(part->Undo());
  views->ActivateDesignView(b);
  EXPECT_TRUE(IsIconBright(body)) << "the view says nothing any more, and what another one says doesn't count";
  // Two requests take two undos, so activating a view in between is not a step of its own.
  EXPECT_TRUE(part->Undo());
  expectShown(a, true);
}

TEST_F(DesignViews, LeaveTheObjectsAsTheyWere) {
  const UloRef<QNxBody> hidden = Body(0), shown = Body(1);
  // Without a view the request changes the object itself. View a then says the opposite for both
  // bodies.
  views->ActivateDesignView({});
  ASSERT_TRUE(Show(part, {hidden}, false).IsOk());
  views->ActivateDesignView(a);
  ASSERT_TRUE(Show(part, {hidden}, true).IsOk());
  ASSERT_TRUE(Show(part, {shown}, false).IsOk());
  // View a turns the state round, while b and no view at all show the objects' own. Going back to
  // a proves that switching loses nothing.
  const std::pair<UloRef<GZxDesignView>, bool> expected[] = {{a, true}, {b, false}, {a, true}, {nullptr, false}};
  for (const auto& [view, isOther] : expected) {
    views->ActivateDesignView(view);
    EXPECT_EQ(hidden->IsVisible(), isOther);
    EXPECT_EQ(shown->IsVisible(), !isOther);
    // A query by name doesn't depend on the active view, so these two answers stay the same in
    // every round.
    EXPECT_TRUE(util.IsEntityVisibleInView(shown, {}, shown, L"b")) << "which says nothing of it";
    EXPECT_FALSE(util.IsEntityVisibleInView(shown, {}, shown, L"a"));
  }
}

TEST_F(DesignViews, AreStoredAndReplayedWithWhatTheySay) {
  // Takes the body from the document it is given and not from the fixture, so it works on
  // whichever document a check passes in.
  const auto hide = [](KVxPartDoc* document) { return Show(document, {document->GetPart()->GetBodies()[0]}, false); };
  ExpectUndone(part, hide);
  ExpectReplays(part, hide);
  ExpectStored(part);
  // Looked up by name again, so that the check doesn't rest on the reference taken before the
  // undoing and storing.
  const UloRef<GZxDesignView> view = part->GetDesignViewMgr()->GetViewRep(L"a");
  const auto modifier = YLxDVOccVisibilityModifier::Find(view, Body(0));
  ASSERT_TRUE(modifier);
  EXPECT_FALSE(modifier->IsVisible());
}

TEST_F(DesignViews, SayNothingOfWhatIsDeleted) {
  const auto mesh = Make<QNxMeshFeature>(1u);
  const auto gone = YLxDVOccVisibilityModifier::Record(a, mesh, false);
  const auto kept = YLxDVOccVisibilityModifier::Record(a, Body(0), false);
  // Deleting an object takes its modifier along, so the view keeps no entry for something that is
  // gone. The one for the body stays.
  Ulo::Delete(mesh);
  EXPECT_FALSE(gone);
  EXPECT_EQ(a->GetModifiers(), (std::vector<UloRef<GZxDesignViewModifier>>{kept}));
  // The modifiers belong to the view and go with it.
  views->DeleteDesignView(a);
  EXPECT_FALSE(kept);
}

TEST_F(DesignViews, AreNotChangedWhileTheyAreLocked) {
  // The first list is hidden and the second shown. Done before the locking, so that view a has
  // something to say of both bodies.
  ASSERT_TRUE(util.ShowHide(part, {Body(0)}, {Body(1)}).IsOk());
  views->SetLocked(a, true);
  // Runs the request inside the undo check, as a refused change must leave the document as it was.
  const auto expectRefused = [&](const QNxNodes& hide, const QNxNodes& show, int line) {
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = util.ShowHide(document, hide, show);
      EXPECT_EQ(result.Code(), 0xE04B7D3C);
      EXPECT_EQ(result.Line(), line);
      return result;
    });
  };
  expectRefused({Body(1)}, {}, 604);
  // With both lists given the failure is the one of hiding, so that list is dealt with first.
  expectRefused({Body(1)}, {Body(0)}, 604);
  expectRefused({}, {Body(0)}, 609);
  // Asks for what is already so. Nothing would change, and the lock stands in the way of changes
  // only.
  EXPECT_TRUE(util.ShowHide(part, {Body(0)}, {Body(1)}).IsOk()) << "as they are";
}

TEST_F(DesignViews, TellWhetherAnEntryIsVisible) {
  // Starts as true, so the false below must have been written by the call. An empty path counts as
  // visible.
  bool byView = true;
  EXPECT_TRUE(util.IsEntryVisible({}, &byView));
  EXPECT_FALSE(byView);

  const auto folder = Make<QNxMeshFolder>();
  const auto mesh = Make<QNxMeshFeature>(1u);
  const UloRef<KVxEntryBase> entry = Ask(mesh);
  const LHxAbsPath path(part->GetDefaultArrangement(), {root, entry});
  // The view already hides the mesh, but without a node in the scene its modifier has no effect on
  // the answer.
  YLxDVOccVisibilityModifier::Record(a, mesh, false);
  EXPECT_TRUE(util.IsEntryVisible(path, &byView)) << "nothing in the scene";
  EXPECT_FALSE(byView);

  // Builds the scene as the query needs it, the folder's group below the part and the mesh in that
  // group. The same modifier now counts, and the answer comes from the view.
  const auto group = TQx::MakeChild<TQxMeshGroupNode>(part->GetRootPartNode(), folder);
  TQxMeshFeatureNode::BuildSceneNode(group, mesh);
  EXPECT_FALSE(util.IsEntryVisible(path, &byView));
  EXPECT_TRUE(byView);
  Ulo::Delete(YLxDVOccVisibilityModifier::Find(a, mesh));
  EXPECT_TRUE(util.IsEntryVisible(path, &byView));
  EXPECT_FALSE(byView);
  // The mesh has no modifier of its own any more. It is hidden because the folder above it is.
  YLxDVOccVisibilityModifier::Record(a, folder, false);
  EXPECT_FALSE(util.IsEntryVisible(path)) << "with its folder";

  views->ActivateDesignView({});
  EXPECT_TRUE(util.IsEntryVisible(path));
  // Without an active view the flag of the entry itself decides.
  entry->SetStateFlag(KVxEntryBase::kInvisible);
  EXPECT_FALSE(util.IsEntryVisible(path)) << "the entry says it without a view";
}

TEST_F(DesignViews, NameTheColoursOfBodies) {
  const UloRef<GZxRenderingStyle> red = Style(L"Red"), blue = Style(L"Blue");
  const UloRef<QNxBody> own = Body(0), plain = Body(1);
  // Only this body gets a colour of its own. The other one shows what happens when neither the
  // view nor the body has one.
  SceneNode(own)->SetColor(red);
  UloRef<GZxDesignViewModifier> modifier;
  for (const UloRef<QNxBody>& body : {own, plain}) {
    EXPECT_TRUE(YLxDesignViewUtil::SetBodyColor(part, body, L"Blue", a, modifier));
    // The second call sets the colour that is already there and returns false, so the result tells
    // whether anything changed.
    EXPECT_FALSE(YLxDesignViewUtil::SetBodyColor(part, body, L"Blue", a, modifier));
  }
  const struct {
    UloRef<QNxBody> body;
    const wchar_t *view, *name;
    // For view c, which doesn't exist, the name is the body's own Red, but the style is the Blue
    // of the active view a.
    UloRef<GZxRenderingStyle> shown;  // the active view stands for one that is not there
  } cases[] = {{own, L"a", L"Blue", blue},   {own, L"b", L"Red", red}, {own, L"c", L"Red", blue},
               {plain, L"a", L"Blue", blue}, {plain, L"b", L"", {}},   {plain, L"", L"", blue}};
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    std::wstring name = L"?";
    bool isDefault;
    EXPECT_TRUE(util.GetBodyColorName(test.body, test.view, name, isDefault));
    EXPECT_EQ(name, test.name);
    // The colour counts as the default just when there is no name for it, as for the plain body in
    // view b.
    EXPECT_EQ(isDefault, name.empty());
    const TQxScenePath path = TQxScenePath::To(SceneNode(test.body));
    EXPECT_EQ(util.GetBodyColor(part, path, views->GetViewRep(test.view), isDefault), test.shown);
    EXPECT_EQ(isDefault, !test.shown);
    EXPECT_EQ(util.GetBodyColorInView(part->GetPart(), path, test.view), !!test.shown);
  }
  std::wstring name;
  EXPECT_FALSE(util.GetBodyColorName(nullptr, L"a", name));
  // The query by ID gives the body's own colour and passes over the active view, which says Blue
  // for both.
  EXPECT_EQ(util.GetBodyColorNameById(part, own->GetNodeId()), L"Red");
  EXPECT_EQ(util.GetBodyColorNameById(part, plain->GetNodeId()), L"");

  const TQxScenePath path = TQxScenePath::To(part->GetRootPartNode());
  bool isDefault;
  EXPECT_FALSE(util.GetBodyColor(part, path, a, isDefault));
  // The view refers to the style by its name, and the query finds the style itself again. Before
  // this the part had no colour at all.
  YLxDVOccColorModifier::Record(a, part->GetPart(), L"Red");
  EXPECT_EQ(util.GetBodyColor(part, path, a, isDefault), red);
  part->SetRenderingStyle(blue);
  // Gives the colour of the document, although the active view says Red for the part.
  EXPECT_EQ(util.GetPartColorName(part), L"Blue");
  EXPECT_EQ(util.GetPartColorName(nullptr), L"");
}

TEST_F(DesignViews, TellAnnotationsOfTheirNewScale) {
  // Keeps only the edits of entities and passes over other events.
  struct Listener : UloObjectObserver {
    bool OnEvent(const UloEvent* event) override {
      if (auto* edit = dynamic_cast<const QNxEntityEvent*>(event)) edits.push_back(edit->GetEdit());
      return false;
    }
    std::vector<OWxObjectEditRecord> edits;
  } listener;
  // There is no annotation view yet, so this call has nobody to tell and must simply do nothing.
  util.NotifyAnnotationScaleChange(part);
  const auto view = Make<YRx3daView>();
  // The attribute ties the view to the part, which is how the second call can find it.
  Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), part->GetPart(), view);
  UloNotifier::NotifyOnEventTo(view, UloEventSet(UloNotifier::kPre), &listener);
  util.NotifyAnnotationScaleChange(part);
  // Exactly one edit has to arrive, so a view that was told twice would fail as well.
  EXPECT_EQ(listener.edits, (std::vector<OWxObjectEditRecord>{{L"ContextAnnoScaleChange", L"true"}}));
}
