/*
 * Checks which form of a sheet part, folded or flat, a new feature or an edit goes to. The fixture
 * leaves a sheet and its flat pattern with the flat one shown; the tests then replay or send
 * steps, and many compare the volumes of both forms. Inputs decide where there are some, a call
 * that names a form decides for its own step, and with neither it is the shown form. Changes to
 * the folded sheet reach the flat one, while a block made on the flat one stays there. The other
 * tests look at the browser tree, colours, face names and the scene.
 */
#include "qn/part/QNxFormInWork.h"

#include <gtest/gtest.h>

#include <set>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/ClientFeature/ClientFeatureReq.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxUpdate.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"

namespace {
// Goes to the other form. The fixture ends with the flat pattern shown, so the first call after it
// returns to the folded part.
HWxResult Switch(KVxPartDoc* document) { return document->ProcessChangeRequest(new RQxSwitchRepresentationRequest); }

// A sheet with a free profile on it, and its flat pattern, which is shown.
struct FormInWork : testing::Test {
  void SetUp() override {
    part->SetQuiet(true);
    // What a step makes is addressed by the step's number plus one: the profile of step 11 is
    // 12.1, the extrusion of step 12 is 13.1. The sheet has 6 x 4 x 0.2 = 4.8 cubic centimetres.
    // The 2 x 2 square stays unused as profile 22.1 for the tests.
    ASSERT_OK(
        Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 6 0 6 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                      Extrude(L"12.1", L"thick = 2 mm") + L"; 12",
                      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 18)",
                      L"RQxPolylineReq | Points = DoubleVect 0 0 2 0 2 2 0 2 0 0 |; 20", L"NFxProfileCreateReq |; 21",
                      L"DYxFlatPatternCreateReq |; 30", L"Switch Part Representation |; 40"}));
  }
  // Leaves the step number off, so that a caller can add further arguments before closing the line
  // with one.
  static std::wstring Extrude(const std::wstring& profile, const std::wstring& distance) {
    return L"Create Extrusion | Profile = UloRef " + profile + L" | Distance = String \"" + distance +
           L"\" | Operation = Int 1 |";
  }
  // Inside a call of the programming interface that names a form.
  template <class Step>
  static auto InCall(int form, Step step) {
    // Both objects live until step has returned, so all that the step does runs under the named
    // form.
    const HWxSwitched inside(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, true);
    const HWxSwitched named(HWxUtil::GetAPIRepresentation, HWxUtil::SetAPIRepresentation, form);
    return step();
  }
  // Adds up the bodies of each form, with index 0 for the folded part and 1 for the flat pattern,
  // so a new body shows on the side where it landed.
  void ExpectForms(double folded, double flat) {
    const double expected[] = {folded, flat};
    for (uint32_t i = 0; i < 2; ++i) {
      double volume = 0;
      for (const auto& body : part->GetRepresentationManager()->GetPartFromUZQIndex(i)->GetBodies())
        volume += MeasuresOf(body).volume;
      EXPECT_NEAR(volume, expected[i], 1e-6) << (i ? "flat" : "folded");
    }
  }

  // The same sheet with 5 mm: 6 x 4 x 0.5 = 12.
  const wchar_t* const thicker =
      LR"(Edit Extrusion | Feature = UloRef 13.1 | Profile = UloRef 12.1 |)"
      LR"( Distance = String "5 mm" | Operation = Int 1 |; 60)";
  const wchar_t* const block = LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 1 1 1 |; 50)";
  Part part;
};
}  // namespace

TEST_F(FormInWork, IsThatOfTheInputs) {
  // The flat pattern is shown, yet profile 22.1 lies in the folded part, so the 2 x 2 x 1 = 4 is
  // added there.
  ASSERT_OK(ReplayNext(Extrude(L"22.1", L"1 cm") + L"; 50"));
  ExpectForms(4.8 + 4, 4.8);
  ASSERT_OK(ReplayNext(thicker));
  ExpectForms(12 + 4, 12);
}

TEST_F(FormInWork, IsTheShownOneWithoutInputs) {
  ASSERT_OK(ReplayNext(block));
  ExpectForms(4.8, 5.8);
  HWxResultMessageParent messages;
  // Profile 22.1 belongs to the folded part and 51.3, the block of step 50, to the flat one. The
  // request has to fail and leave both volumes alone.
  const HWxResult mixed = ReplayNext(Extrude(L"22.1", L"1 cm") + L" Bodies = UloRefVect 51.3 |; 60");
  EXPECT_FALSE(mixed.IsOk()) << "inputs of two forms";
  ASSERT_TRUE(messages.HasPendingMessages());
  EXPECT_EQ(messages.Pending().front().Adopted().front().Code(), 0xE04BF044u);
  messages.AbortMessages();
  ExpectForms(4.8, 5.8);
}

TEST_F(FormInWork, IsTheOneThatACallNames) {
  EXPECT_OK(InCall(0, [&] { return Edit(part, L"thick", L"5 mm"); }));
  ExpectForms(12, 12);
}

TEST_F(FormInWork, StandsInTheLineWhenNothingElseTells) {
  // Begins with the folded part shown, as the steps below also end, since they switch twice. In
  // between the flat pattern is shown: the point and the empty feature are given the folded part,
  // and the block has only the form named by the call.
  ASSERT_OK(Switch(part));
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    HWX_TRY(Switch(document));
    const UloRef<QNxPart> folded = document->GetPrimaryPart();
    HWX_TRY(document->ProcessChangeRequest(new FixedPointReq(folded, {0, 0, 1})));
    ClientFeatureData empty(folded);
    HWX_TRY(document->ProcessChangeRequest(new RQxClientFeatureCreateRequest(&empty)));
    HWX_TRY(InCall(0, [document] {
      return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 1, 1, {9, 0, 0}));
    }));
    return Switch(document);
  });
  ExpectForms(5.8, 4.8);
}

TEST_F(FormInWork, ShowsWhatIsMadeOnIt) {
  auto* update = part->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate());
  EXPECT_FALSE(update->NeedsUpdate()) << "nothing has changed yet";
  ASSERT_OK(ReplayNext(block));
  const std::string tree = ShownTree(part);
  // Looks for "Base" behind "Flat Pattern". If the latter is not in the tree, the inner search
  // gives npos, the outer one then finds nothing either, and the check fails as it should.
  EXPECT_NE(tree.find("Base", tree.find("Flat Pattern")), std::string::npos) << tree;
  AddStyles(part);
  std::set<zox::EntityName> faces;
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) {
    EXPECT_NE(body->GetBrowserLabel(), L"");
    EXPECT_TRUE(TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body));
    EXPECT_OK(part->ProcessChangeRequest(new RQxBodyColorRequest({body}, Style(part, L"Red"))));
    EXPECT_EQ(ShownColors(part, body), "Red 6");
    // The set is shared by the bodies, so a face name that two of them have in common makes the
    // insertion fail.
    for (const zox::Face& face : body->Present()->Faces()) EXPECT_TRUE(faces.insert(face.name).second);
  }
}

// A feature on the flat pattern stays when the sheet changes.
TEST_F(FormInWork, FollowsTheFoldedPart) {
  ASSERT_OK(ReplayNext(block));
  ASSERT_OK(ReplayNext(thicker));
  ExpectForms(12, 13);
}

TEST_F(FormInWork, LeavesTheSceneOfTheDocumentAlone) {
  InCall(1, [this] { ASSERT_OK(Switch(part)); });
  const auto manager = part->GetRepresentationManager();
  const auto& shown = part->GetSceneRoot()->GetChildren();
  // Form 1 has a part node of its own, which must not hang in the scene of the document, while the
  // root part node stays there exactly once.
  EXPECT_EQ(std::ranges::count(shown, manager->GetRepresentation(1)->GetPartNode()), 0);
  EXPECT_EQ(std::ranges::count(shown, part->GetRootPartNode()), 1);
  InCall(1, [this] { EXPECT_TRUE(part->InitializeExplicitEnvr()); });
  EXPECT_TRUE(part->GetSceneRoot()->GetAttributeStack()->Find<EVxVisibilityAttr>());
}
