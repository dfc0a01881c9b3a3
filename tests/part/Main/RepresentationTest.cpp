/*
 * Tests a part document that holds a folded representation and a flat pattern, and the switch from
 * one to the other. The fixture makes a part with one flat pattern and a client that writes down
 * the calls it gets as text. Take hands over that record and empties it, so a comparison covers
 * just the calls since the last Take, in their order. ExpectActive then checks that the document,
 * its manager, its interface, its scene and its update observer agree on which representation is
 * active. Further tests cover refused and undone switches, design views, the edit context,
 * suppressed features, deletion and selection.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxComponentUpdateObserver.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/EditModes/KVxFlatPartSelection.h"
#include "Main/EditModes/KVxFlatPatternEditCtx.h"
#include "Main/KVxSVxClientContext.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/SVxApp.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxEvents.h"
#include "qn/units/QNxValueState.h"
#include "sheetmetal/FlatPattern.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSVxClientContext.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloTransaction.h"
#include "yl/select/OWxSelectionGenerator.h"

namespace {

using Heard = std::vector<std::string>;

// A program that shows documents.
struct Client final : KVxSVxClientContext, TQxSVxClientContext, KVxPartDocEx {
  void EnvironmentChanged(GZxSceneDoc*, int environment, bool entering) override {
    Hear("environment " + std::to_string(environment), entering);
  }
  void FlatPatternActivated(bool activated) override { Hear("flat pattern", activated); }
  void ShowFlatPatternDefaultView(bool kernel) override { Hear("flat view", kernel); }
  void ShowPartDefaultView() override { heard.push_back("part view"); }
  void RepresentationActivated(const HQxWorldCamera& camera) override {
    // The width is cut to a whole number, so a view set to 3 by 3 is heard as "camera 3".
    heard.push_back("camera " + std::to_string(static_cast<int>(camera.Width())));
  }
  void ExpandPartRepEntry(KVxPartDoc* document, const UloRef<QNxPart>& part) override {
    // The entry reads "on" when the given part is the one the document shows at the moment of the
    // call, which ties this call to the change of the active part.
    Hear("browser entry", part == document->GetPart());
  }
  // One context serves whatever document asks, so a test can set its camera before a switch and
  // see later which size was kept.
  TQxGraphicsContext* GetGraphicsContext(GZxSceneDoc*) override { return &graphics; }

  void Hear(std::string what, bool on) { heard.push_back(std::move(what) + (on ? " on" : " off")); }
  Heard Take() { return std::exchange(heard, {}); }

  Heard heard;
  TQxGraphicsContext graphics;
};

struct Representations : testing::Test {
  Representations() {
    part->SetHasBeenDisplayed();
    // Adding the flat pattern does not activate it: a test starts with the folded representation
    // shown, and the flat pattern has index 1.
    flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  }

  UloRef<KVxPartRepresentationMgr> Manager() { return part->GetRepresentationManager(); }
  IFxPart* PartInterface() { return GZx::InterfaceSet(part)->Find<IFxPart>(HWxGuidForIFxPart()); }
  // A node counts as shown when it is a direct child of the scene root; deeper nodes are not
  // looked at.
  bool IsShown(const UloRef<KVxPartNode>& node) {
    const auto& children = part->GetSceneRoot()->GetChildren();
    return std::find(children.begin(), children.end(), node) != children.end();
  }
  // Sends the event that follows an update of the part and sees whether its design intent moved.
  // That happens just for the part the document observes, so the result tells where the observer
  // is attached. A call that returns true has also changed the design intent.
  bool FollowsUpdatesOf(const UloRef<QNxPart>& updated) {
    const uint32_t before = updated->GetDesignIntent();
    UloNotifier::NotifyOf(UloEvent(updated, QNx::kComponentUpdate), UloNotifier::kPost);
    return updated->GetDesignIntent() != before;
  }
  // Expects exactly two representations to choose from, since the manager names a single GUID as
  // the one that is not active.
  void ExpectActive(const UloRef<KVxPartRepresentation>& active, const UloRef<KVxPartRepresentation>& other) {
    EXPECT_EQ(Manager()->GetActiveRepresentation(), active);
    EXPECT_EQ(Manager()->GetActivePart(), active->GetPart());
    EXPECT_EQ(Manager()->GetNonActiveRepGUID(), other->GetGUID());
    EXPECT_EQ(part->GetPart(), active->GetPart());
    // The primary part stays the folded one, whichever is active.
    EXPECT_EQ(part->GetPrimaryPart(), folded->GetPart());
    EXPECT_EQ(part->GetDesignViewMgr(), active->GetDesignViewMgr());
    EXPECT_EQ(part->GetBREPSegment(), active->GetBrepSegment());
    EXPECT_EQ(part->GetGraphicsSegment(), active->GetGraphicsSegment());
    EXPECT_EQ(PartInterface()->GetPart(), active->GetPart());
    EXPECT_TRUE(IsShown(active->GetPartNode()));
    EXPECT_FALSE(IsShown(other->GetPartNode()));
    // Both parts are tried: an observer that was attached to the new part but left on the old one
    // would pass the first check and fail the second.
    EXPECT_TRUE(FollowsUpdatesOf(active->GetPart()));
    EXPECT_FALSE(FollowsUpdatesOf(other->GetPart()));
  }

  Part part;
  Client client;
  // Members are initialised in the order they are declared, so part must stay above this line,
  // which already asks the document for its manager.
  UloRef<KVxPartRepresentation> folded = Manager()->GetPrimaryRepresentation();
  UloRef<KVxVQKFlatPatternPartRepresentation> flat;
};

}  // namespace

TEST_F(Representations, TheDocumentFollowsTheActiveOne) {
  EXPECT_EQ(part->GetGraphicsSegment()->GetName(), L"KvGraphicsSegment");
  EXPECT_FALSE(folded->GetPartNode());
  // This size belongs to the folded view. It is kept when the flat pattern takes over and comes
  // back below as "camera 3".
  client.graphics.GetCamera()->SetViewSize(3, 3);
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  // The flat pattern has no camera of its own yet, so the client is asked for a default view
  // instead of being given a camera.
  EXPECT_EQ(client.Take(), (Heard{"flat view on", "browser entry on", "flat pattern on", "environment 5 on"}));
  EXPECT_EQ(folded->GetPartNode(), part->GetRootPartNode()) << "given by the first switch";
  EXPECT_EQ(part->GetGraphicsSegment()->GetName(), L"DyGraphicsSegment");
  ExpectActive(flat, folded);
  auto* context = dynamic_cast<KVxFlatPatternEditCtx*>(part->GetFlatPatternEditCtx(false));
  EXPECT_TRUE(context->IsVQK());
  const UloRef<YLxCOGNode> centre = flat->GetPartNode()->GetCOGNode();
  EXPECT_TRUE(centre);

  // Set while the flat pattern is shown, so 7 is kept for it, while the switch back brings the 3
  // of the folded view. The next switch to the flat pattern brings the 7.
  client.graphics.GetCamera()->SetViewSize(7, 7);
  EXPECT_TRUE(part->SwitchToPrimaryRepresentation());
  EXPECT_EQ(client.Take(),
            (Heard{"flat pattern off", "camera 3", "browser entry on", "environment 5 off", "environment 7 on"}));
  ExpectActive(folded, flat);
  // The pointer from the first activation is still used here: leaving the flat pattern disables
  // its context but does not destroy it.
  EXPECT_FALSE(context->IsEnabled());

  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  EXPECT_EQ(client.Take(), (Heard{"camera 7", "browser entry on", "flat pattern on", "environment 5 on"}))
      << "as it was left";
  // A second activation uses the centre node of the first one again instead of making another.
  EXPECT_EQ(flat->GetPartNode()->GetCOGNode(), centre);
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  EXPECT_EQ(client.Take(), Heard()) << "already active";

  // The flat pattern is active when the part is saved, yet the opened document starts folded. The
  // manager is asked again after Open because the references in the fixture were taken from the
  // document that was closed.
  part.Save();
  part.Close();
  part.Open();
  EXPECT_EQ(Manager()->GetActiveRepresentation(), Manager()->GetPrimaryRepresentation()) << "whatever was shown last";
  EXPECT_EQ(PartInterface()->GetPart(), part->GetPrimaryPart());
  ExpectStored(part);
}

TEST_F(Representations, ASwitchIsUndone) {
  ExpectUndone(part, [this](KVxPartDoc* document) -> HWxResult {
    UloTransaction transaction(L"Switch");
    EXPECT_TRUE(document->SwitchActiveRepresentation(flat->GetGUID()));
    transaction.Commit({document->GetUloDb()});
    return {};
  });
  // Undo has to bring back more than the choice of representation: the part interface and the
  // update observer must return to the folded part as well.
  EXPECT_TRUE(part->GetPart() == folded->GetPart());
  EXPECT_TRUE(PartInterface()->GetPart() == folded->GetPart());
  EXPECT_TRUE(FollowsUpdatesOf(folded->GetPart()));
  EXPECT_FALSE(FollowsUpdatesOf(flat->GetPart()));
}

TEST_F(Representations, NothingChangesWhenASwitchIsRefused) {
  const auto hidden = AddFlatPattern<KVxDataMFlatPatternPartRepresentation>(part);
  // Without a part node there is nothing to put into the scene, so a switch to this representation
  // is refused.
  hidden->SetPartNode(nullptr);
  // Taken after the second flat pattern was added, so that what differs later can come just from
  // the refused calls.
  const StoredForm before(*part->GetUloDb());
  EXPECT_FALSE(part->SwitchActiveRepresentation(HWxGUID::New()));
  EXPECT_FALSE(part->SwitchActiveRepresentation(hidden->GetGUID())) << "it can't be shown";
  EXPECT_FALSE(part->InitializePartRepresentationMgr()) << "there are some already";
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  EXPECT_EQ(client.Take(), Heard());

  // The GUID is set directly, without a switch, and its representation is then removed. The
  // manager keeps the GUID although it leads nowhere, reports no type for it, and refuses even the
  // way back to the primary representation.
  Manager()->SetActiveRepresentationGUID(hidden->GetGUID());
  Manager()->RemoveRepresentation(hidden);
  EXPECT_EQ(Manager()->GetActiveRepresentationGUID(), hidden->GetGUID());
  EXPECT_EQ(Manager()->GetActiveRepresentationType(), KVxPartRepresentation::E_None);
  EXPECT_FALSE(part->SwitchToPrimaryRepresentation());
}

TEST_F(Representations, AreFoundByIndexPartAndGUID) {
  // This part lives in the same document but belongs to no representation, so the lookups below
  // must not find it.
  const UloRef<QNxPart> other(Ulo::New<QNxPart>(part->GetRVSegment(), L"Other", nullptr, ZOxBODY(), false, false));
  EXPECT_EQ(Manager()->GetPartFromUZQIndex(1), flat->GetPart());
  // Two representations have the indexes 0 and 1, so 2 is the first one out of range and gives
  // null.
  EXPECT_FALSE(Manager()->GetPartFromUZQIndex(2));
  EXPECT_FALSE(Manager()->GetRepresentation(2u));
  EXPECT_EQ(Manager()->GetPartIndexForUZQ(flat->GetPart()), 1u);
  EXPECT_EQ(Manager()->GetPartIndexForUZQ(other), 0u);
  EXPECT_FALSE(Manager()->GetRepresentation(other));
  // Null is accepted and removes nothing: the count of 1 below is the two at the start less the
  // flat pattern.
  Manager()->RemoveRepresentation(nullptr);
  Manager()->RemoveRepresentation(flat);
  // With a single representation left there is no other one to name, and the GUID is the default
  // one.
  EXPECT_EQ(Manager()->GetNonActiveRepGUID(), HWxGUID());
  EXPECT_EQ(Manager()->NumRepresentations(), 1u);
  EXPECT_EQ(part->GetPart()->GetDensity(), part->GetMaterialStyle() ? part->GetMaterialStyle()->GetDensity() : 1.0);
}

TEST_F(Representations, ADefaultDesignViewIsOnlyActivated) {
  const UloRef<GZxDesignViewManager> views = flat->GetDesignViewMgr();
  EXPECT_NE(views, folded->GetDesignViewMgr());
  const UloRef<GZxDesignView> mine = views->CreateDesignView(L"mine");
  views->SetDefaultDesignViewName(L"mine");
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  EXPECT_EQ(views->GetActiveDesignView(false), mine);
  // The first switch in the test above was heard as four calls. Here the default design view is
  // activated instead, so neither a default flat view nor a browser entry is asked for.
  EXPECT_EQ(client.Take(), (Heard{"flat pattern on", "environment 5 on"}));
  EXPECT_TRUE(part->SwitchToPrimaryRepresentation());
  // Leaving the flat pattern also deactivates its design view; the view is not kept for the next
  // visit.
  EXPECT_FALSE(views->GetActiveDesignView(false));
  views->SetDefaultDesignViewName(L"");
  client.Take();
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  // Had a camera been kept on leaving, this would begin with "camera", as the second visit does in
  // the first test.
  EXPECT_EQ(client.Take().front(), "flat view on") << "the user's view keeps no camera";
}

TEST_F(Representations, EditingAFlatPatternIsAnnounced) {
  using Edited = std::tuple<uint32_t, bool, bool>;  // event, after the change, editing
  struct Listener : UloObjectObserver {
    bool OnEvent(const UloEvent* event) override {
      // The state of the context is read during the event, which shows on which side of the change
      // the event is sent.
      heard.emplace_back(event->Event(), event->IsPost(), context->IsEnabled());
      return false;
    }
    YLxCommandCtx* context;
    std::vector<Edited> heard;
  } listener;
  auto* context = dynamic_cast<KVxFlatPatternEditCtx*>(part->GetFlatPatternEditCtx(true));
  // OnEvent reads the context through this pointer, so it must be set before the listener is
  // registered on the next line.
  listener.context = context;
  // A mask with all bits set lets the listener hear both the phase before a change and the one
  // after it.
  UloNotifier::NotifyOnEventTo(SVxApp::Get(), ~uint64_t{0}, &listener);
  const auto flatInData = AddFlatPattern<KVxDataMFlatPatternPartRepresentation>(part);
  EXPECT_TRUE(part->SwitchActiveRepresentation(flatInData->GetGUID()));
  EXPECT_TRUE(context->IsDataM());
  EXPECT_FALSE(context->IsVQK());
  EXPECT_EQ(context->GetPart(), flatInData->GetPart());
  EXPECT_TRUE(part->SwitchToPrimaryRepresentation());
  EXPECT_FALSE(context->IsDataM());
  // Entering sends 1577 with editing still off and again with it on. Leaving sends 1573 while
  // editing is on and again once it is off.
  EXPECT_EQ(listener.heard,
            (std::vector<Edited>{{1577, false, false}, {1577, true, true}, {1573, false, true}, {1573, true, false}}));

  Part plain;
  context = dynamic_cast<KVxFlatPatternEditCtx*>(plain->GetFlatPatternEditCtx(true));
  // This part has no flat pattern, so there is nothing to edit and activation is refused, leaving
  // the context disabled.
  EXPECT_FALSE(context->Activate(true));
  EXPECT_FALSE(context->IsEnabled() || context->IsVQK());
}

TEST_F(Representations, FeaturesThatAreOffLeaveTheBrepComponent) {
  const UloRef<QNxPart> shown = folded->GetPart();
  const UloRef<ZOxBrepComponent> component = folded->GetBrepComponent();
  // Makes a feature, places it in the browser after the anchor and gives the component an entry
  // under the same node id. That id is the link by which isThere finds the entry again.
  auto add = [&](const UloRef<QNxNode>& anchor) {
    const auto feature = QNx::Make<QNxFeature>(shown->GetFragment(), UloRef<QNxTemplate>(), -2);
    shown->MakeBrowserVisible(feature, nullptr, anchor, QNxBrowserUtil::eAfter);
    component->Add({feature->GetNodeId()},
                   UloRef<ZOxBrepFeature>(Ulo::New<ZOxBrepFeature>(Ulo::SegmentOf(component), 1)));
    return feature;
  };
  auto isThere = [&](const UloRef<QNxNode>& feature) {
    return component->GetFeature({feature->GetNodeId()}) != nullptr;
  };
  // The third feature is anchored to the stop node and so lies below it, while the other two are
  // added without an anchor.
  const auto on = add(nullptr), off = add(nullptr), below = add(shown->GetStopNode());
  off->SetDirectlySuppressed();
  // Raised for both features, so that the test also shows that the event leaves the entry of an
  // active feature alone.
  QNxNodeEvent::Raise(off);
  QNxNodeEvent::Raise(on);
  EXPECT_FALSE(isThere(off));
  EXPECT_TRUE(isThere(on));
  EXPECT_TRUE(isThere(below));
  // The entry of the feature below the stop node has survived the events so far. It goes when the
  // part announces that the stop node was passed.
  UloNotifier::NotifyOf(QNxNodeEvent(shown, nullptr, 0, {}, QNx::kStopNodePassed, true), UloNotifier::kPost);
  EXPECT_TRUE(isThere(on));
  EXPECT_FALSE(isThere(below));
}

TEST_F(Representations, ADeletedFlatPatternComesBackWhole) {
  const UloRef<QNxPart> flatPart = flat->GetPart();
  ExpectUndone(part, [this](KVxPartDoc* document) -> HWxResult {
    UloTransaction transaction(L"Delete");
    // The representation is taken out of the manager before it is deleted, so the manager does not
    // go on listing a deleted object.
    Manager()->RemoveRepresentation(flat);
    Ulo::Delete(flat);
    // A reference to a deleted object tests as false. The same reference is used again after the
    // undo, when it leads to the restored object.
    EXPECT_FALSE(flat);
    EXPECT_FALSE(PartInterface()->GetFlatPatternPart());
    transaction.Commit({document->GetUloDb()});
    return {};
  });
  EXPECT_EQ(flat->GetPart(), flatPart);
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  ExpectActive(flat, folded);
}

TEST_F(Representations, AFlatPartIsSelectedFromTheSceneAndTheBrowser) {
  const OWxPathedObject object(flat->GetPart(), KVxFlatPartSelection::kObjectKind,
                               TQxScenePath({part->GetSceneRoot(), part->GetRootPartNode()}));
  // The first argument decides whether a flat part can be picked: 1 gives a selection, while 2
  // gives null for the same object.
  const SmartPtr<KVxFlatPartSelection> picked(OWxSelectionGenerator::Select(1, object));
  ASSERT_TRUE(picked);
  EXPECT_FALSE(OWxSelectionGenerator::Select(2, object));
  EXPECT_EQ(picked->GetPart(), flat->GetPart());
  EXPECT_EQ(picked->FlatPattern(), flat);
  EXPECT_EQ(picked->OnTarget().Object(), flat->GetPart());
  EXPECT_TRUE(picked->IsKindOf(372));
  EXPECT_EQ(picked->GetPath().Last(), part->GetRootPartNode()) << "it is not shown";
  // Both comparisons use the same path, so the part node alone makes the second one unequal.
  EXPECT_TRUE(picked->IsEqual(KVxFlatPartSelection(flat->GetPartNode(), picked->GetPath())));
  EXPECT_FALSE(picked->IsEqual(KVxFlatPartSelection(part->GetRootPartNode(), picked->GetPath())));

  EXPECT_TRUE(picked->CanDelete());
  EXPECT_TRUE(picked->IsHealthy());
  EXPECT_FALSE(picked->GetPatient());
  const auto unfolds = flat->GetPart()->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  // The constraint that unfolds the part is made to fail. The selection then reports itself
  // unhealthy and names that constraint as the patient.
  unfolds->SetSick();
  unfolds->GetBrowserRep()->SetComatose();
  EXPECT_FALSE(picked->IsHealthy());
  EXPECT_EQ(picked->GetPatient(), unfolds);

  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  // The object is the same as before, but its path now ends at the node of the flat pattern,
  // because that node is in the scene.
  const SmartPtr<KVxFlatPartSelection> shown(OWxSelectionGenerator::Select(1, object));
  EXPECT_EQ(shown->GetPath().Last(), flat->GetPartNode());
  // Built from an arrangement instead of scene nodes, so the scene path has to be worked out by
  // the selection when it is asked for.
  const KVxFlatPartSelection fromBrowser(flat->GetPart(), LHxAbsPath(part->GetDefaultArrangement()));
  auto* path = dynamic_cast<const TQxScenePath*>(fromBrowser.GetHierPath(typeid(TQxScenePath)));
  ASSERT_TRUE(path);
  EXPECT_EQ(path->Last(), flat->GetPartNode());
}
