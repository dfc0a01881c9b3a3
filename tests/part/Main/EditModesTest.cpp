/*
 * Tests how a part document enters, leaves, undoes, stores and replays its editing modes, above
 * all the edit of a solid and the repair of imported surfaces. A mode is a context object that the
 * document makes on request and that is switched on by attaching it to something. Both main modes
 * roll the part back to what is edited, so that later features are not computed until the mode is
 * left. Except for the last test, everything builds on one fixture with a fresh part, a client
 * that writes down the mode changes it hears, and helpers to make and intersect blocks. Volumes
 * tell the state: 6 for an edited block on its own, 3 once a later intersection counts again.
 */
#include <gtest/gtest.h>

#include <functional>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/EditModes/KVxSolidEditCtx.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Main/EditModes/VarekSupportUtil.h"
#include "Main/KVxSVxClientContext.h"
#include "Main/KVxUtil.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/CombineRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/RebuildAllReq.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSelectionSet.h"
#include "hwx/HWxResultMessageParent.h"
#include "lh/LHxArrangement.h"
#include "lh/YLxEntries.h"
#include "others/ifx/IFxAssemblyPathUtil.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "sheetmetal/FlatPattern.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"

namespace {

using Context = YLxCommandCtx* (GZxSceneDoc::*)(bool create);

// A program that shows documents.
struct Client final : KVxSVxClientContext {
  // Appends one sign and number per call, so the order and the number of the calls can be compared
  // as a single string. Entering a solid edit gives "+4" and leaving it "-4"; surface repair uses
  // 8.
  void EnvironmentChanged(GZxSceneDoc*, int environment, bool entering) override {
    heard += entering ? '+' : '-';
    heard += std::to_string(environment);
  }
  // Hands over what was heard and empties the record, so each check sees just the events since the
  // previous Take.
  std::string Take() { return std::exchange(heard, {}); }
  std::string heard;
};

struct EditModes : testing::Test {
  EditModes() { part->RemoveAll(); }  // a new part begins by editing its base sketch

  // The block measures 1 x 2 x 3 and so has the volume 6. A second one made at x = 0.5 shares 0.5
  // x 2 x 3 = 3 with one at the default place, which is where the 6 and 3 in the volume checks
  // come from. Offsets of 5 or more in x leave nothing in common with it.
  UloRef<QNxFeature> MakeBlock(const WrgPoint3d& at = {}) {
    SmartPtr<RQxBaseCreateRequest> request = RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3, at);
    EXPECT_TRUE(part->ProcessChangeRequest(request).IsOk());
    return request->GetFeature();
  }
  // Fails when the two have nothing in common.
  HWxResult Intersect(const UloRef<QNxFeature>& blank, const UloRef<QNxFeature>& tool) {
    // The blank's body carries the result, which is why tests measure that body before and after.
    // The outcome is returned unchecked, since some tests want the refusal.
    CombineData data(part->GetPart());
    data.SetBlankBody(blank->GetOutputBody());
    data.SetToolBodies({tool->GetOutputBody()});
    data.SetOperation(CombineData::E_Intersect);
    return part->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
  }
  UloRef<QNxImportFileObjectCollector> Import() {
    const UloRef<QNxFeature> feature = MakeBlock();
    // Without the Commit below, the import object and its place in the browser would be rolled
    // back at the end of the scope. The block itself is made by a request of its own before the
    // transaction begins.
    UloTransaction transaction(L"Import");
    const auto object = QNx::Make<QNxImportFileObjectCollector>(feature->GetFragment(), L"a.step");
    part->GetPart()->MakeBrowserVisible(object, nullptr, nullptr, QNxBrowserUtil::eAfter);
    object->AddChild(feature);
    transaction.Commit();
    return object;
  }
  HWxResult Enter(GZxChangeRequest* request) { return part->ProcessChangeRequest(request); }
  // Goes through the same question-and-exit routine of the document for each mode, and one call
  // ends one mode, apart from a flat pattern that may go along with another. It also succeeds when
  // no mode is on.
  HWxResult Leave(bool keepFlatPattern = false, bool leaveFlatPattern = false) {
    return KVxPartDoc::PartDocExtra()->AskAndExitEditModes(part, keepFlatPattern, false, leaveFlatPattern, 0);
  }
  // Asks with create = false, so the query itself does not make the context. A context that was
  // never made and one that is made but not attached both count as off.
  bool IsOn(Context context) {
    YLxCommandCtx* existing = (part.Get()->*context)(false);
    return existing && existing->IsEnabled();
  }
  // Makes the context if need be and switches it on directly, without a request. It returns void
  // because ASSERT_TRUE needs that; a failed assertion ends this helper and not the test that
  // called it.
  void Attach(Context context) {
    auto* target = dynamic_cast<YLxTargetCtx*>((part.Get()->*context)(true));
    ASSERT_TRUE(target);
    EXPECT_TRUE(target->Attach(part->GetPart(), nullptr));
  }

  // Declared before the client, so the client is destroyed first, while the part still exists.
  Part part;
  Client client;
};

// Pointers to the getters, so that one loop can put the same questions to each kind of context.
// The bool each getter takes decides whether a missing context is made or null is returned.
constexpr Context contexts[] = {&GZxSceneDoc::GetCommandCtx,         &GZxSceneDoc::GetCommandCtx3d,
                                &GZxSceneDoc::GetSolidEditCtx,       &GZxSceneDoc::GetSurfaceRepairCtx,
                                &GZxSceneDoc::GetTSplineCtx,         &GZxSceneDoc::GetFlatPatternEditCtx,
                                &GZxSceneDoc::GetConstructionEnvCtx, &GZxSceneDoc::Get3DPrintCtx};

}  // namespace

TEST_F(EditModes, AContextIsMadeOnceAndEndsWithTheDocument) {
  std::vector<UloRefBase> made;
  part->EnableSketching(false);
  for (Context get : contexts) {
    // The order matters: the first query must find nothing, the second makes the context, and the
    // two after it must return that very object. Making a context does not yet switch it on.
    EXPECT_FALSE((part.Get()->*get)(false));
    YLxCommandCtx* context = (part.Get()->*get)(true);
    ASSERT_TRUE(context);
    EXPECT_FALSE(context->IsEnabled());
    EXPECT_EQ((part.Get()->*get)(true), context);
    EXPECT_EQ((part.Get()->*get)(false), context);
    // dynamic_cast to void* yields the start of the complete object, whatever base the
    // YLxCommandCtx pointer points into. The watch thus follows the whole object and tells later
    // whether it is still there.
    made.push_back(UloSegment::WatchPlain(dynamic_cast<void*>(context)));
  }
  EXPECT_TRUE(part->Is3DPrintDoc());
  // One mode is on when the document closes, so the check covers an attached context as well as
  // idle ones.
  Attach(&GZxSceneDoc::GetTSplineCtx);
  part.Close();
  for (const UloRefBase& context : made) EXPECT_FALSE(context.HasTarget());
}

TEST_F(EditModes, AContextWhoseMakingWasUndoneEndsWithTheDocumentToo) {
  YLxCommandCtx* context;
  {
    // There is no Commit, so leaving the scope undoes the making. The document then no longer
    // knows the context, yet the pointer is still used afterwards: the object has to outlive its
    // removal until the document closes.
    UloTransaction transaction(L"Enter");
    context = part->GetTSplineCtx(true);
  }
  EXPECT_FALSE(part->GetTSplineCtx(false));
  const UloRefBase undone = UloSegment::WatchPlain(dynamic_cast<void*>(context));
  // Puts a second context in the place of the undone one, so that closing has to end one that the
  // document can no longer reach through its getter.
  EXPECT_TRUE(part->GetTSplineCtx(true));
  part.Close();
  EXPECT_FALSE(undone.HasTarget());
}

TEST_F(EditModes, ContextsThatWereRemovedComeBackWithAnUndo) {
  const YLxCommandCtx* context = part->GetTSplineCtx(true);
  {
    // The removal is rolled back at the end of the scope because nothing commits it. The
    // comparison of pointers then shows that the old object returns, rather than a new one being
    // made.
    UloTransaction transaction(L"Remove");
    part->RemoveAll();
    EXPECT_FALSE(part->GetTSplineCtx(false));
  }
  EXPECT_EQ(part->GetTSplineCtx(false), context);
}

TEST_F(EditModes, OneIsLeftAtATimeInAFixedOrder) {
  // This array gives the order in which the modes must be left, and the loop below relies on it.
  // They are all on at once before the first Leave.
  const Context attached[] = {&GZxSceneDoc::GetCommandCtx, &GZxSceneDoc::GetCommandCtx3d, &GZxSceneDoc::GetTSplineCtx,
                              &GZxSceneDoc::GetConstructionEnvCtx, &GZxSceneDoc::Get3DPrintCtx};
  for (Context context : attached) Attach(context);
  GZxSelectionSet* picked = part->GetPreSelectionSet();
  for (size_t left = 0; left < std::size(attached); ++left) {
    // A selection is put in before each Leave, because ending a mode must clear it and refresh the
    // view. After the loop the same selection must survive, as a Leave that ends nothing may not
    // touch it.
    picked->Add(new GZxSelection);
    const size_t updates = part->ViewUpdates();
    EXPECT_TRUE(Leave().IsOk());
    EXPECT_TRUE(picked->IsEmpty());
    EXPECT_GT(part->ViewUpdates(), updates);
    // After the round with left = 1, for instance, the entries 0 and 1 are off and 2 to 4 are
    // still on. This catches a call that ends too many modes as well as one that ends the wrong
    // one.
    for (size_t i = 0; i < std::size(attached); ++i) EXPECT_EQ(IsOn(attached[i]), i > left) << i;
  }
  picked->Add(new GZxSelection);
  EXPECT_TRUE(Leave().IsOk());
  EXPECT_FALSE(picked->IsEmpty()) << "there was nothing to leave";
}

TEST_F(EditModes, AModeThatCannotEndStays) {
  Attach(&GZxSceneDoc::GetTSplineCtx);
  // Makes the mode refuse to end. The failure must then come out of Leave with nothing half done:
  // the mode stays on and the selection stays as it was.
  dynamic_cast<YLxTargetCtx*>(part->GetTSplineCtx(false))->SetCanLeave(false);
  part->GetPreSelectionSet()->Add(new GZxSelection);
  EXPECT_FALSE(Leave().IsOk());
  EXPECT_TRUE(IsOn(&GZxSceneDoc::GetTSplineCtx));
  EXPECT_FALSE(part->GetPreSelectionSet()->IsEmpty());
}

TEST_F(EditModes, TheFlatPatternIsLeftLast) {
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const Context flatPattern = &GZxSceneDoc::GetFlatPatternEditCtx;
  auto show = [&] { EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID())); };
  show();
  // Leave(true) succeeds and keeps the flat pattern. The next call passes both flags and shows
  // that leaveFlatPattern wins over keepFlatPattern, while a plain Leave() ends the flat pattern
  // too. Each time it has to be shown again first.
  EXPECT_TRUE(Leave(true).IsOk());
  EXPECT_TRUE(IsOn(flatPattern)) << "it was to be kept";
  EXPECT_TRUE(Leave(true, true).IsOk());
  EXPECT_FALSE(IsOn(flatPattern));
  show();
  EXPECT_TRUE(Leave().IsOk());
  EXPECT_FALSE(IsOn(flatPattern));
  // Leaving the flat pattern also switches the document back to its primary part; otherwise later
  // requests would work on the flattened one.
  EXPECT_EQ(part->GetPart(), part->GetPrimaryPart());

  show();
  Attach(&GZxSceneDoc::GetTSplineCtx);
  // The same arguments kept the flat pattern above, when it was the one thing to leave. Now a
  // second mode is on, and a single call ends both.
  EXPECT_TRUE(Leave(true).IsOk());
  EXPECT_FALSE(IsOn(&GZxSceneDoc::GetTSplineCtx));
  EXPECT_FALSE(IsOn(flatPattern)) << "another mode takes it along";
}

TEST_F(EditModes, ASolidIsEditedWhereItWasBroughtIn) {
  const UloRef<QNxFeature> feature = MakeBlock();
  const UloRef<QNxPart> owner = part->GetPart();
  const UloRef<QNxBody> body = feature->GetOutputBody();
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(feature, {})).IsOk());
  // Take also proves that nothing else was heard since the fixture was set up, as the string would
  // be longer otherwise.
  EXPECT_EQ(client.Take(), "+4");
  YLxCommandCtx* context = part->GetSolidEditCtx(false);
  EXPECT_EQ(context->GetFeature(), feature);
  EXPECT_EQ(context->GetPart(), owner);
  EXPECT_EQ(context->GetDCBody(), body->GetModelerBody());
  const UloRef<QNxBaseSolidCollector> collector = context->GetBaseSolidCollector();
  ASSERT_TRUE(collector);
  // The part is rolled back to the collector that holds the solid, not to the feature itself.
  // PartDocExtra's exit must clear this point again, or everything after the solid would remain
  // uncomputed.
  EXPECT_EQ(owner->GetRollPoint(), UloRef<QNxNode>(collector));
  EXPECT_TRUE(KVxUtil::PartRolledBackForEdit(owner));

  EXPECT_TRUE(Leave().IsOk());
  EXPECT_EQ(client.Take(), "-4");
  EXPECT_FALSE(KVxUtil::PartRolledBackForEdit(owner));
  EXPECT_FALSE(owner->GetRollPoint());
  EXPECT_TRUE(body->GetModelerBody());
  // The context object stays after Leave and can be detached once more. That succeeds, tells the
  // client nothing and leaves no reference to part, feature, collector or body behind.
  EXPECT_TRUE(context->Detach(false));
  EXPECT_EQ(client.Take(), "") << "left already";
  EXPECT_FALSE(context->GetPart() || context->GetFeature() || context->GetBaseSolidCollector() || context->GetDCBody());

  // Entering again must reuse the collector from the first edit. A new one for each edit would add
  // a row to the part every time.
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(feature, {})).IsOk());
  EXPECT_EQ(context->GetBaseSolidCollector(), collector) << "there is one already";
  EXPECT_TRUE(Leave().IsOk());
  ExpectStored(part);
}

TEST_F(EditModes, ASolidIsEditedAsItWasBroughtInEachTime) {
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock({0.5, 0, 0});
  const UloRef<QNxBody> edited = first->GetOutputBody(), later = second->GetOutputBody();
  ASSERT_TRUE(Intersect(first, second).IsOk());
  // Kept to show that wrapping the solid for its edit and rolling back and forth do not change the
  // order of the features.
  const std::vector<UloRef<QNxFeature>> order = part->GetPart()->GetAllFeatures();
  for (const char* time : {"first", "second"}) {
    SCOPED_TRACE(time);
    ASSERT_TRUE(Enter(new KVxSolidEditRequest(first, {})).IsOk());
    // During the edit the intersection does not count, so the block has its full volume of 6
    // again. After leaving, the part is computed to its end and the volume is back at 3. The
    // second round shows that the edit does not start from the already intersected body.
    EXPECT_NEAR(MeasuresOf(edited).volume, 6, 1e-9);
    EXPECT_FALSE(later->GetModelerBody()) << "it comes later";
    EXPECT_TRUE(Leave().IsOk());
    EXPECT_NEAR(MeasuresOf(edited).volume, 3, 1e-9);
    EXPECT_EQ(part->GetPart()->GetAllFeatures(), order);
  }
}

TEST_F(EditModes, ASolidThatWasEditedBehindTheEndIsComputedInFrontOfIt) {
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock({0.5, 0, 0});
  const UloRef<QNxPart> model = part->GetPart();
  // Puts the end of the part right after the first block, so the second lies behind it and is not
  // computed. It can be edited all the same, but leaving the edit must not compute it; that
  // happens when the end is moved past it.
  ASSERT_TRUE(RollUtil::RepositionStopNode(model, first).IsOk());
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(second, {})).IsOk());
  EXPECT_TRUE(Leave().IsOk());
  const UloRef<QNxBody> body = second->State<QNxBody>(QNxBase::kResult);
  EXPECT_TRUE(body->IsNull());
  ASSERT_TRUE(RollUtil::RepositionStopNode(model, second).IsOk());
  EXPECT_FALSE(body->IsNull());

  // A row that comes between stands in front of the solid, not only of its collector.
  ASSERT_TRUE(RollUtil::RepositionStopNode(model, first).IsOk());
  // With the end after the first block, the new block is made there and then moved to just behind
  // the end. The rows are now first, end, third, second.
  const UloRef<QNxNode> third = MakeBlock({5, 0, 0}), stop = model->GetStopNode();
  ASSERT_OK(QNxBrowserUtil::DoReorderSurgery(model, third, third, stop, QNxBrowserUtil::eAfter));
  // The end now stands between the third block and the solid. Had the third row landed between the
  // collector and its solid, the two would be torn apart; the null result and the later deletion
  // below the end show that the solid lies behind it as a whole.
  ASSERT_TRUE(RollUtil::RepositionStopNode(model, third).IsOk());
  (void)model->UpdateComponent(true, nullptr);
  EXPECT_TRUE(body->IsNull());
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteBelowStopNodeRequest(model->GetStopNode(), false)));
  EXPECT_FALSE(second.HasTarget());
}

TEST_F(EditModes, ARebuildStopsAtWhatIsEdited) {
  const UloRef<QNxImportFileObjectCollector> object = Import();
  const UloRef<QNxFeature> first = object->GetBaseFeatures().front(), second = MakeBlock({0.5, 0, 0});
  ASSERT_TRUE(Intersect(first, second).IsOk());
  const UloRef<QNxBody> edited = first->GetOutputBody(), later = second->GetOutputBody();
  const std::pair<const char*, SmartPtr<GZxChangeRequest>> modes[] = {
      {"solid", new KVxSolidEditRequest(first, {})}, {"repair", new KVxSurfaceRepairRequest(object, {})}};
  for (const auto& [name, enter] : modes) {
    SCOPED_TRACE(name);
    ASSERT_TRUE(part->ProcessChangeRequest(enter).IsOk());
    // A full rebuild computes everything again, but it has to respect the roll point. If it ran on
    // to the end, the intersection would bring the volume down to 3 in the middle of the edit.
    ASSERT_TRUE(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())).IsOk());
    EXPECT_NEAR(MeasuresOf(edited).volume, 6, 1e-9);
    EXPECT_FALSE(later->GetModelerBody()) << "it comes later";
    EXPECT_TRUE(Leave().IsOk());
    EXPECT_NEAR(MeasuresOf(edited).volume, 3, 1e-9);
  }
}

TEST_F(EditModes, ARepairGoesOnAfterOneOfItsSolidsWasEdited) {
  const UloRef<QNxImportFileObjectCollector> file = Import();
  const UloRef<QNxFeature> first = file->GetBaseFeatures().front(), second = MakeBlock({0.5, 0, 0});
  ASSERT_OK(Intersect(first, second));
  ASSERT_OK(Enter(new KVxSurfaceRepairRequest(file)));
  ASSERT_OK(Enter(new KVxSolidEditRequest(first)));
  // The solid edit was entered last and is left first. The volume must still be 6 before the
  // second Leave, because the repair keeps the part rolled back; the 3 appears when both modes are
  // gone.
  for (const Context left : {&GZxSceneDoc::GetSolidEditCtx, &GZxSceneDoc::GetSurfaceRepairCtx}) {
    EXPECT_NEAR(MeasuresOf(first->GetOutputBody()).volume, 6, 1e-9);
    EXPECT_FALSE(second->GetOutputBody()->GetModelerBody()) << "it comes later";
    ASSERT_OK(Leave());
    EXPECT_FALSE(IsOn(left));
  }
  EXPECT_NEAR(MeasuresOf(first->GetOutputBody()).volume, 3, 1e-9);
  ExpectStored(part);
}

// Each time in the middle of the edit.
TEST_F(EditModes, APartIsStoredThoughAnEditHasSpoiltAFeature) {
  const UloRef<QNxImportFileObjectCollector> file = Import();
  const auto edit = [](const UloRef<QNxFeature>& feature) { return new KVxSolidEditRequest(feature, {}); };
  const auto repair = [&](const UloRef<QNxFeature>&) { return new KVxSurfaceRepairRequest(file, {}); };
  const struct {
    // Each case names the mode, how to enter it and the feature whose body is spoilt. The repair
    // ignores the feature it is given, since it is entered by the import object.
    Context mode;
    std::function<GZxChangeRequest*(const UloRef<QNxFeature>&)> enter;
    UloRef<QNxFeature> edited;
  } cases[] = {{&GZxSceneDoc::GetSolidEditCtx, edit, MakeBlock()},
               {&GZxSceneDoc::GetSurfaceRepairCtx, repair, file->GetBaseFeatures().front()}};
  std::vector<std::wstring> sick;
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    const UloRef<QNxFeature> tool = MakeBlock({0.5, 0, 0});
    ASSERT_TRUE(Intersect(test.edited, tool).IsOk());
    // The intersection was made last, so it is the last feature. It is the one that turns sick
    // when its blank is moved away.
    const UloRef<QNxFeature> common = part->GetPart()->GetAllFeatures().back();
    const UloRef<QNxFeature> blank = MakeBlock({20, 0, 0}), beside = MakeBlock({20.5, 0, 0});
    ASSERT_TRUE(Enter(test.enter(test.edited)).IsOk());
    {
      UloTransaction transaction(L"Move");
      // Swaps the input of the edited solid for a unit cube moved by 9 in x, far from the tool at
      // 0.5. The edited solid stays healthy, but the later intersection has nothing in common any
      // more and fails once the part is computed to its end.
      const ZOxBODY away = Block(1, 1, 1);
      ASSERT_TRUE(zox::translate_body(away, {9, 0, 0}).IsOk());
      test.edited->State<QNxBody>(QNxBase::kInput)->SetModelerBody(away);
      transaction.Commit();
    }
    // These two blocks stand apart from the others at x = 20 and 20.5 and overlap each other. The
    // request must be judged by what it adds, although the check to the end of the part also meets
    // the sick feature.
    EXPECT_OK(Intersect(blank, beside)) << "what the edit has spoilt is no fault of it";
    sick.push_back(common->GetBrowserLabel());
    {
      // Collects the messages while it lives. Saving must produce exactly one, a warning and not
      // an error, because the part is stored in spite of the sick feature.
      HWxResultMessageParent told;
      part.Save();
      ASSERT_EQ(told.Count(), 1u);
      EXPECT_EQ(told.Pending().front().Severity(), HWxResult::E_Warning);
      // The first round's intersection stays sick, so the second save names both labels, joined by
      // a comma, in the order in which they were made.
      EXPECT_EQ(told.Pending().front().Arguments(),
                HWxResult::Texts{sick.size() == 1 ? sick[0] : sick[0] + L", " + sick[1]});
      // Discards the pending warning once it has been checked.
      told.AbortMessages();
    }
    EXPECT_FALSE(IsOn(test.mode) || part->GetPart()->GetRollPoint());
    EXPECT_FALSE(common->IsHealthy());
    EXPECT_TRUE(test.edited->IsHealthy() && tool->IsHealthy());
  }
  ExpectStored(part);
}

TEST_F(EditModes, WhatIsEditedCanBeDeleted) {
  const UloRef<QNxImportFileObjectCollector> file = Import();
  const UloRef<QNxFeature> imported = file->GetBaseFeatures().front(), block = MakeBlock();
  const std::pair<UloRef<QNxFeature>, SmartPtr<GZxChangeRequest>> cases[] = {
      {imported, new KVxSurfaceRepairRequest(file, {})}, {block, new KVxSolidEditRequest(block, {})}};
  for (const auto& [edited, enter] : cases) {
    SCOPED_TRACE(&edited - &cases[0].first);
    ASSERT_OK(part->ProcessChangeRequest(enter));
    // The feature is copied into the lambda under its own name, because a structured binding
    // cannot be captured by reference in C++17. After the undo the original reference must find
    // its target again, and after Redo it must be empty.
    ExpectUndone(part, [&, feature = edited](KVxPartDoc*) {
      return part->ProcessChangeRequest(new RQxDeleteRequest({feature}));
    });
    EXPECT_TRUE(edited);
    EXPECT_TRUE(part->Redo());
    EXPECT_FALSE(edited);
    // The mode's target is gone by now, and leaving must still work.
    EXPECT_OK(Leave());
  }
  EXPECT_FALSE(IsOn(&GZxSceneDoc::GetSurfaceRepairCtx) || IsOn(&GZxSceneDoc::GetSolidEditCtx));
  ExpectStored(part);
}

TEST_F(EditModes, AFeatureThatCannotBeComputedIsRefusedWithinAnEdit) {
  const UloRef<QNxFeature> edited = MakeBlock(), near = MakeBlock({0.5, 0, 0}), far = MakeBlock({9, 0, 0});
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(edited, {})).IsOk());
  ExpectUndone(part, [&](KVxPartDoc*) {
    // The far block is 9 away, so the intersection cannot be computed. It would lie behind the
    // roll point, where it is not computed during the edit; the refusal shows that it is tried out
    // nevertheless, and ExpectUndone that no trace remains.
    HWxResult refused = Intersect(edited, far);
    EXPECT_FALSE(refused.IsOk());
    return refused;
  });
  EXPECT_TRUE(Intersect(edited, near).IsOk());
  EXPECT_NEAR(MeasuresOf(edited->GetOutputBody()).volume, 6, 1e-9) << "the part stays where it is edited";
  EXPECT_TRUE(Leave().IsOk());
  EXPECT_NEAR(MeasuresOf(edited->GetOutputBody()).volume, 3, 1e-9);
}

// What is not computed before the edit ends is checked all the same.
TEST_F(EditModes, ARequestWithinAnEditIsCheckedAtTheEndOfThePart) {
  const UloRef<QNxFeature> sheet = MakeBlock();
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 0.5, 0.5, 9)));
  const UloRef<QNxFeature> post = part->GetPart()->GetAllFeatures().back();
  CombineData data(part->GetPart());
  data.SetBlankBody(sheet->GetOutputBody());
  data.SetToolBodies({post->GetOutputBody()});
  data.SetOperation(CombineData::E_Join);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)));
  const auto flatten = [](KVxPartDoc* document) { return document->ProcessChangeRequest(new DYxFlatPatternCreateReq); };
  // Taken outside the edit, on the block and post joined together, as the code to expect later.
  // Within the edit just the block is computed, and judging by that alone would wrongly let the
  // request through.
  const uint32_t code = flatten(part).Code();
  ASSERT_OK(Enter(new KVxSolidEditRequest(sheet, {})));
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult refused = flatten(document);
    EXPECT_EQ(refused.Code(), code) << "only the edited solid is a sheet";
    return refused;
  });
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {9, 9, 9})));
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().back()->IsHealthy());
  ASSERT_OK(Leave());
  // The four are the block, the post, their join and the last block. Neither refused flat pattern
  // has left a feature behind.
  EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 4u);
}

TEST_F(EditModes, APartIsStoredWholeThoughSeveralModesAreOn) {
  const UloRef<QNxFeature> feature = MakeBlock();
  MakeBlock();
  part->CreateSketchContext();
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(feature, {})).IsOk());
  ASSERT_TRUE(IsOn(&GZxSceneDoc::GetCommandCtx));
  // One Leave ends one mode, but saving has to end them all, or the part would be stored rolled
  // back with bodies missing.
  part.Save();
  EXPECT_FALSE(IsOn(&GZxSceneDoc::GetCommandCtx) || IsOn(&GZxSceneDoc::GetSolidEditCtx));
  EXPECT_FALSE(part->GetPart()->GetRollPoint());
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) EXPECT_TRUE(body->GetModelerBody());
  ExpectStored(part);
}

TEST_F(EditModes, APartThatWasStoredInAnEditIsWholeWhenItIsOpened) {
  const UloRef<QNxFeature> feature = MakeBlock();
  MakeBlock();
  part.Save();
  ASSERT_TRUE(Enter(new KVxSolidEditRequest(feature, {})).IsOk());
  // Writes the store directly and so goes round the document's own save, which would leave the
  // edit first. The roll point is still set afterwards and is thus written too; opening the file
  // has to clear it and compute the bodies.
  ASSERT_TRUE(part->GetUloDb()->Save(part.File()).IsOk());
  EXPECT_TRUE(part->GetPart()->GetRollPoint());
  part.Close();
  part.Open();
  EXPECT_FALSE(part->GetPart()->GetRollPoint());
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) EXPECT_TRUE(body->GetModelerBody());
}

// In a mode as outside of it
TEST_F(EditModes, BodiesHaveTheColoursOfTheDesignView) {
  AddStyles(part);
  Import();
  part->GetDesignViewMgr()->CreateDesignView(L"other");
  // Both views exist, but just "own" is active. Colours given below must go to it, while "other"
  // must keep showing "- 6" throughout.
  part->GetDesignViewMgr()->ActivateDesignView(part->GetDesignViewMgr()->CreateDesignView(L"own"));
  // Looks the feature up in the document it is given rather than capturing it, so that the same
  // steps also work when they are replayed on another document.
  const auto imported = [](KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().front(); };
  const auto paint = [&](KVxPartDoc* document, const wchar_t* style) {
    return document->ProcessChangeRequest(
        new RQxBodyColorRequest({imported(document)->GetOutputBody()}, Style(document, style)));
  };
  Assembly outer;  // in which the part may be edited
  auto& colors = *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
  // Asks for the colour in three ways: in the part with its active view, through a scene path
  // within an assembly, and in the other view. The first two must agree, and the third must not
  // change.
  const auto expectShown = [&](const char* shown) {
    const UloRef<QNxBody> body = imported(part)->GetOutputBody();
    EXPECT_EQ(ShownColors(part, body), shown);
    bool isDefault;
    const TQxScenePath path = TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body));
    const UloRef<GZxRenderingStyle> there = colors.GetBodyColor(outer.Get(), path, nullptr, isDefault);
    EXPECT_EQ(there ? HWxText::ToUtf8(there->GetStyleName()) + " 6" : "", shown);
    EXPECT_EQ(ShownColors(part, body, part->GetDesignViewMgr()->GetViewRep(L"other")), "- 6");
  };
  const struct {
    Context mode;
    std::function<GZxChangeRequest*(const UloRef<QNxFeature>&)> enter;
  } cases[] = {{&GZxSceneDoc::GetSolidEditCtx, [](const auto& feature) { return new KVxSolidEditRequest(feature); }},
               {&GZxSceneDoc::GetSurfaceRepairCtx, [](const auto& feature) {
                  // Surface repair is entered by the import object, so it is found from the
                  // feature it contains.
                  return new KVxSurfaceRepairRequest(KVxSRERequestUtil::GetParentIFO(feature));
                }}};
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    ASSERT_OK(paint(part, L"Red"));
    ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
      HWX_TRY(document->ProcessChangeRequest(test.enter(imported(document))));
      return paint(document, L"Green");
    });
    EXPECT_TRUE(IsOn(test.mode));
    expectShown("Green 6");
    // One undo takes the green back and must show the red that was given before the mode was
    // entered.
    ASSERT_TRUE(part->Undo());
    expectShown("Red 6");

    const UloRef<GZxDesignView> own = part->GetDesignViewMgr()->GetActiveDesignView(false);
    // With the view locked the paint is refused. The red must then survive leaving the mode,
    // saving and the check of the stored part.
    part->GetDesignViewMgr()->SetLocked(own, true);
    EXPECT_EQ(paint(part, L"Green").Code(), 0xE04BF277);
    part.Save();
    EXPECT_FALSE(IsOn(test.mode));
    expectShown("Red 6");
    ExpectStored(part);
    expectShown("Red 6");
    part->GetDesignViewMgr()->SetLocked(part->GetDesignViewMgr()->GetActiveDesignView(false), false);
  }
}

// The document shows another form of the part than the one whose solid is edited.
TEST_F(EditModes, ASolidIsEditedInItsOwnFormOfThePart) {
  const UloRef<QNxImportFileObjectCollector> file = Import();
  const UloRef<QNxFeature> feature = file->GetBaseFeatures().front();
  const UloRef<QNxPart> folded = part->GetPart();
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const SmartPtr<GZxChangeRequest> modes[] = {new KVxSolidEditRequest(feature), new KVxSurfaceRepairRequest(file)};
  for (const SmartPtr<GZxChangeRequest>& enter : modes) {
    // The first Leave may have ended the flat pattern along with the mode, so it is shown again
    // before each round. Entering must roll back the folded part, which owns the solid, and leave
    // the one on display alone.
    ASSERT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
    ASSERT_OK(part->ProcessChangeRequest(enter));
    EXPECT_TRUE(folded->GetRollPoint());
    EXPECT_FALSE(flat->GetPart()->GetRollPoint());
    ASSERT_OK(Leave());
    EXPECT_FALSE(folded->GetRollPoint());
  }
}

TEST_F(EditModes, ASolidThatFollowsItsFileIsNotEdited) {
  const UloRef<QNxFeature> feature = MakeBlock();
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  // Puts the block under a collector that ties it to a source it is derived from. Entering must
  // then be refused with a code of its own, with neither the context switched on nor the part
  // rolled back.
  const auto copier =
      QNx::Make<QNxDerivedCopier>(fragment, UloRef<QNxComponentDef>(), QNx::Make<QNxTransform>(fragment));
  QNx::Make<QNxAssociativeImportedCollector>(fragment, copier)->AddChild(feature);
  EXPECT_EQ(Enter(new KVxSolidEditRequest(feature, {})).Code(), 0xE04B5DFFu);
  EXPECT_FALSE(part->GetSolidEditCtx(true)->IsEnabled() || part->GetPart()->GetRollPoint());
  // An empty request succeeds here, whereas an empty surface repair request fails.
  EXPECT_TRUE(Enter(new KVxSolidEditRequest).IsOk()) << "nothing to edit";

  const UloRef<QNxFeature> block = MakeBlock();
  ASSERT_OK(Intersect(block, MakeBlock({0.5, 0, 0})));
  // The last feature is the intersection, which is computed from other features; it is refused
  // with the same code as the solid that follows its file.
  EXPECT_EQ(Enter(new KVxSolidEditRequest(part->GetPart()->GetAllFeatures().back())).Code(), 0xE04B5DFFu)
      << "nothing that was brought in";
}

TEST_F(EditModes, EnteringAndLeavingASolidIsUndoneAndReplayed) {
  const UloRef<QNxFeature> feature = MakeBlock();
  // Made before the undone step, so that the pointer can still be asked after the undo whether the
  // mode is off.
  const YLxCommandCtx* mode = part->GetSolidEditCtx(true);
  ExpectUndone(
      part, [&](KVxPartDoc* document) { return document->ProcessChangeRequest(new KVxSolidEditRequest(feature, {})); });
  EXPECT_FALSE(mode->IsEnabled());
  // Takes the feature from the document passed in, as the recorded steps may run on a different
  // one, where the captured reference would point to the wrong part.
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditRequest(document->GetPart()->GetAllFeatures().front(), {})));
    return document->ProcessChangeRequest(new KVxEndSolidEditRequest);
  });
}

// Its place in the store won't do: it may be another one in a replay.
TEST_F(EditModes, LaterLinesNameTheRowThatASolidGets) {
  // An object is named by a number one higher than the one that ends the line which made it. The
  // block from the line ending in 10 is 11.2, the one from 20 is 21.2, and the edit ending in 30
  // gives the row 31.1.
  const std::wstring block = L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 1 1 |; ";
  const std::wstring edit = L"Edit Solid | Feature = UloRef 11.2 |; 30", leave = L"End Solid Edit |; 40";
  const std::wstring import = L"SREMakeImportFileObject | Selected Features = UloRefVect 11.2 |; 30";
  const std::wstring insert =
      L"SREInsertToImportFileObject | Inserted Features = UloRefVect 21.2 | Target ImportFileObject = UloRef 31.1 |; "
      L"40";
  const std::wstring suppress = L"Suppress Feature | Feature Set = UloRefVect ";
  // Suppressing 31.1 works only if entering the edit has registered the new row under that name.
  // In the second replay, 31.1 is the import object that the insertion aims at, and 31.3 and 41.1
  // are rows that came with the two steps.
  EXPECT_OK(Replay(Part(), {block + L"10", edit, leave, suppress + L"31.1 |; 50"}));
  EXPECT_OK(Replay(Part(), {block + L"10", block + L"20", import, insert, suppress + L"31.3 41.1 |; 50"}));
}

TEST_F(EditModes, TheClientHearsOfEachChangeOnce) {
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock();
  auto* context = dynamic_cast<KVxSolidEditCtx*>(part->GetSolidEditCtx(true));
  const struct {
    UloRef<QNxFeature> feature;
    const char* heard;
  } cases[] = {{first, "+4"}, {first, ""}, {second, "+4"}};
  for (const auto& test : cases) {
    EXPECT_TRUE(context->Attach(test.feature));
    EXPECT_EQ(client.Take(), test.heard);
  }
  EXPECT_TRUE(context->Detach(false));
  EXPECT_EQ(client.Take(), "-4");

  {
    // Not committed, so the end of the scope rolls back both the switching on and the freeform
    // flag.
    UloTransaction transaction(L"Edit");
    context->SetVornhalEdit(true, first);
  }
  EXPECT_FALSE(context->IsEnabled() || context->IsVornhalEdit()) << "it was given up";
  const uint32_t rebuilds = part->GetDefaultArrangement()->FullRebuilds();
  // This way in and out goes through the feature's entry. The ordinary end request in between
  // succeeds but leaves the mode on, the client hears nothing at all, and the whole sequence costs
  // exactly two full rebuilds.
  EXPECT_TRUE(VarekSupportUtil::ActivateEditingEntry(first.Get()));
  EXPECT_TRUE(context->IsEnabled() && context->IsVornhalEdit());
  EXPECT_TRUE(part->ProcessChangeRequest(new KVxEndSolidEditRequest).IsOk());
  EXPECT_TRUE(context->IsEnabled()) << "a freeform feature is left by its entry";
  EXPECT_TRUE(VarekSupportUtil::DeactivateEditingEntry(first.Get()));
  EXPECT_FALSE(context->IsEnabled() || context->IsVornhalEdit());
  EXPECT_EQ(client.Take(), "");
  EXPECT_EQ(part->GetDefaultArrangement()->FullRebuilds(), rebuilds + 2);
  EXPECT_FALSE(VarekSupportUtil::ActivateEditingEntry(nullptr) || VarekSupportUtil::DeactivateEditingEntry(nullptr));
}

TEST_F(EditModes, AFeatureThatIsGoneCanBeLeft) {
  const UloRef<QNxFeature> feature = MakeBlock();
  auto* context = dynamic_cast<KVxSolidEditCtx*>(part->GetSolidEditCtx(true));
  context->Attach(feature);
  // Undo takes back the making of the block while the context is attached to it. The getters must
  // then return null instead of something stale, and leaving must still report its "-4", once.
  EXPECT_TRUE(part->Undo());
  EXPECT_FALSE(feature);
  EXPECT_FALSE(context->GetPart() || context->GetBaseSolidCollector() || context->GetDCBody());
  EXPECT_TRUE(Leave().IsOk());
  EXPECT_EQ(client.Take(), "+4-4");
}

TEST_F(EditModes, SurfacesAreRepairedWithTheirFile) {
  const UloRef<QNxImportFileObjectCollector> object = Import();
  const UloRef<QNxBody> body = object->GetBaseFeatures().front()->GetOutputBody();
  EXPECT_FALSE(Enter(new KVxSurfaceRepairRequest).IsOk()) << "nothing to repair";
  ASSERT_TRUE(Enter(new KVxSurfaceRepairRequest(object, {})).IsOk());
  EXPECT_EQ(client.Take(), "+8");
  EXPECT_EQ(part->GetSurfaceRepairCtx(false)->GetIFOCollector(), object);
  EXPECT_EQ(part->GetPart()->GetRollPoint(), UloRef<QNxNode>(object));
  // Isolation belongs to the repair session; it is set here to show that leaving clears it.
  object->SetIsolated(object->GetChildren().front());

  EXPECT_TRUE(Leave().IsOk());
  EXPECT_EQ(client.Take(), "-8");
  EXPECT_FALSE(part->GetSurfaceRepairCtx(false)->GetIFOCollector() || part->GetPart()->GetRollPoint());
  EXPECT_FALSE(object->GetIsolated());
  EXPECT_TRUE(body->GetModelerBody()) << "computed again";
  // The explicit end request fails when no repair is on, unlike Leave, which succeeds with nothing
  // to do.
  EXPECT_FALSE(Enter(new KVxEndSurfaceRepairRequest).IsOk()) << "left already";
}

TEST_F(EditModes, LockedEntriesTakeAlongWhatIsBelowThem) {
  auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(part->GetSurfaceRepairCtx(true));
  ASSERT_TRUE(part->InitializeExplicitEnvr());
  const UloRef<LHxEntry> root = part->GetBrowserRoot();
  const UloRef<LHxEntry> child = KVx::FirstOf<YLxConstructionFolderEntry>(KVx::Children(part, root));
  // This entry lies three levels below the root: the folder, its first child, and the last child
  // of that. Finding it later proves that the whole depth is covered and not just the direct
  // children.
  const UloRef<LHxEntry> below = KVx::Children(part, KVx::Children(part, child).front()).back();
  // Adding merely notes the entry. What lies below it counts after UpdateLockedEntries has walked
  // down from it, and a null entry is accepted without ever being contained.
  context->AddEntry(root);
  context->AddEntry(nullptr);
  EXPECT_FALSE(context->IsEntryContained(below) || context->IsEntryContained(nullptr));
  context->UpdateLockedEntries();
  EXPECT_TRUE(context->IsEntryContained(root) && context->IsEntryContained(child) && context->IsEntryContained(below));

  Ulo::Delete(below);
  // The update builds the set anew from the tree as it is now, so the deleted entry drops out.
  context->UpdateLockedEntries();
  EXPECT_FALSE(context->IsEntryContained(below));
  // The copy has a set of its own: clearing the original must not empty it.
  const KVxSurfaceRepairCtx copy = *context;
  context->ClearEntries();
  EXPECT_FALSE(context->IsEntryContained(root));
  EXPECT_TRUE(copy.IsEntryContained(root));
}

TEST_F(EditModes, ANewPartBeginsWithItsBaseSketch) {
  const UloRef<QNxPlanarSketch> sketch = part->GetBaseSketch();
  ASSERT_TRUE(sketch);
  EXPECT_TRUE(TQxDataUtil::GetSceneTagMap()->GetScene<NFxSketchNode>(sketch));
  // Edited in place, the sketch is shown where the part stands in the assembly.
  struct Assemblies final : UloStaticInterfaceOf<IFxAssemblyPathUtil> {
    Assemblies() : UloStaticInterfaceOf(HWxGuidForIFxAssemblyPathUtil()) {}
    // Notes the path it was asked for and returns false. The sketch must still be opened and shown
    // although no scene path was found.
    bool OccurrenceToScenePath(const QNxOccurrencePath& occurrence, TQxScenePath&, bool) override {
      asked = occurrence;
      return false;
    }
    bool SceneToOccurrencePath(const TQxScenePath&, QNxOccurrencePath&) override { return false; }
    bool BrowserToOccurrencePath(const HWxHierPath&, QNxPassiveOccPath&) override { return false; }
    QNxOccurrencePath asked;
  } assemblies;
  const QNxOccurrencePath place(std::vector<uint32_t>{3, 7});
  const UloRef<QNxOccurrence> occurrence(Ulo::New<QNxOccurrence>(Ulo::TransientSegment(1), place));
  // Hidden beforehand, so that its visibility afterwards is the work of CreateCommandCtx.
  sketch->SetVisible(false);
  NFxCommandCtx* context = part->CreateCommandCtx(occurrence);
  EXPECT_EQ(assemblies.asked, place);
  EXPECT_EQ(context->GetSketch(), sketch);
  EXPECT_TRUE(sketch->IsVisible());

  sketch->SetVisible(false);
  EXPECT_TRUE(context->Detach(false));
  // The second call returns the same context, but it neither attaches the base sketch again nor
  // shows it.
  EXPECT_EQ(part->CreateCommandCtx(nullptr), context);
  EXPECT_FALSE(context->IsEnabled() || sketch->IsVisible()) << "only the first time";
}

// Also when that one was edited just before, and not left
TEST(SolidEdit, LeavesOtherBodiesAsTheyAre) {
  // 11.2 is the cylinder and 12.2 the block, from the lines ending in 10 and 11. The first round
  // edits the block twice in a row, the second goes from the cylinder to the block; in both, a
  // single end line must restore all bodies, as the pattern then builds on the cylinder.
  for (const std::wstring first : {L"12.2", L"11.2"}) {
    Part part;
    ASSERT_OK(Replay(
        part,
        {L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 2 3 | Position = Point3 2,1,2 |; 10",
         L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 2 1 | Position = Point3 3,3,0 |; 11",
         L"Edit Solid | Feature = UloRef " + first + L" |; 22", L"Edit Solid | Feature = UloRef 12.2 |; 23",
         L"End Solid Edit |; 24",
         L"Create Rectangular Pattern | Features = UloRefVect 11.2 | Origin Direction = String \"X Axis\" | "
         L"Count = String \"3\" | Spacing = String \"2 cm\" |; 25"}));
    const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
    EXPECT_EQ(zox::get_all_faces(body->GetModelerBody()).size(), 6u) << "the tops of the three are one face";
  }
}
