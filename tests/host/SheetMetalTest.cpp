/*
 * Builds small parts, makes a flat pattern of them and checks how it is laid out, how it follows
 * changes of the folded part, and which result codes come back when it cannot. The helpers send
 * requests to the document and read the flat pattern back through the part interface, so a test
 * can measure it whichever representation is shown. Several tests switch between the folded part
 * and the flat pattern, or replay transcript lines, to see that both stay in step. Flatten has to
 * succeed before FlatPart or FlatBody is read.
 */
#include "sheetmetal/DYxFlatPatternCreateReq.h"

#include <gtest/gtest.h>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/CombineRequest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxIFxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "ulo/UloTransaction.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// The block goes to the primary part, not to the one being shown, so a test can add to the folded
// part while its flat pattern is displayed.
HWxResult AddBlock(KVxPartDoc* document, double x, double y, double z) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPrimaryPart(), x, y, z));
}
// Takes nothing but the document, so that ExpectUndone and ExpectReplays can be given it as the
// step to check.
HWxResult Flatten(KVxPartDoc* document) { return document->ProcessChangeRequest(new DYxFlatPatternCreateReq); }

UloRef<QNxPart> FlatPart(KVxPartDoc* document) {
  return GZx::InterfaceSet(document)->Find<IFxPart>(HWxGuidForIFxPart())->GetFlatPatternPart();
}
// Goes straight through the result of FlatPart, so a flat pattern must have been made before.
UloRef<QNxBody> FlatBody(KVxPartDoc* document) { return FlatPart(document)->GetStoredSolidBody(); }
}  // namespace

TEST(SheetMetal, LaysAStandingSheetOnItsSide) {
  Part part;
  // The block is 0.5 thick along y, so it stands upright; laid flat, that thickness has to lie
  // along z, from 0 to 0.5.
  ASSERT_TRUE(AddBlock(part, 8, 0.5, 5).IsOk());
  ExpectUndone(part, Flatten);
  ExpectReplays(part, Flatten);
  const BBox box = zox::get_entity_box(FlatBody(part)->GetModelerBody());
  EXPECT_NEAR(box.Min().z, 0, 1e-9);
  EXPECT_NEAR(box.Max().z, 0.5, 1e-9);
  ExpectStored(part);
}

TEST(SheetMetal, TheFlatPatternFollowsThePart) {
  Part part;
  ASSERT_TRUE(AddBlock(part, 8, 0.5, 5).IsOk());
  ASSERT_TRUE(Flatten(part).IsOk());
  const UloRef<QNxPart> folded = part->GetPrimaryPart();
  // Swaps the body stored by the first feature and updates the part within one transaction, then
  // measures the flat body after the commit. The lambda returns a value, which rules out ASSERT
  // macros inside it.
  const auto become = [&](const ZOxBODY& sheet) {
    UloTransaction transaction(L"change");
    folded->GetAllFeatures().front()->State<QNxBody>(0)->SetModelerBody(sheet);
    EXPECT_TRUE(folded->UpdateComponent(false, nullptr).IsOk());
    transaction.Commit();
    return MeasuresOf(FlatBody(part)).volume;
  };
  // 8 * 0.5 * 4 = 16, the volume of the new sheet.
  EXPECT_NEAR(become(Block(8, 0.5, 4)), 16, 1e-9);
  // With a 2 by 2 by 2 block united to it the body is no longer a plane sheet. The update still
  // succeeds, and the flat pattern keeps its last volume of 16.
  ZOxBODY bent = Block(8, 0.5, 4);
  ASSERT_TRUE(zox::unite(Block(2, 2, 2), bent).IsOk());
  EXPECT_NEAR(become(bent), 16, 1e-9) << "as it was";
  const UloRef<QNxNode> pattern =
      FlatPart(part)->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  EXPECT_TRUE(pattern->IsEdited()) << "out of date";
  // A plane sheet again, 8 * 0.5 * 6 = 24: the flat pattern catches up and the mark is taken away.
  EXPECT_NEAR(become(Block(8, 0.5, 6)), 24, 1e-9);
  EXPECT_FALSE(pattern->IsEdited());
  ASSERT_TRUE(AddBlock(part, 1, 1, 1).IsOk());
  EXPECT_FALSE(pattern->IsEdited()) << "a second body has no part in it";
  EXPECT_NEAR(become(Block(8, 0.5, 4)), 16, 1e-9);
}

TEST(SheetMetal, RefusesWhatIsNoPlaneSheet) {
  Part part;
  // An empty part has nothing to flatten, which has its own code, apart from that for a part that
  // already has a flat pattern.
  EXPECT_EQ(Flatten(part).Code(), 0xE04BF261u);
  ASSERT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part->GetPart(), 1, 4)).IsOk());
  EXPECT_TRUE(Flatten(part).IsOk()) << "a round sheet, though a thick one";
  EXPECT_EQ(Flatten(part).Code(), 0xE04BF262u);
}

// What belongs to the folded part reaches it while the flat pattern is shown.
TEST(SheetMetal, TheFoldedPartGoesOnBehindTheFlatPattern) {
  Part part;
  ASSERT_OK(AddBlock(part, 8, 0.5, 5));
  ASSERT_OK(Flatten(part));
  EXPECT_TRUE(part->SwitchActiveRepresentation(part->GetRepresentationManager()->GetNonActiveRepGUID()));
  // Without this the checks below would prove nothing, as the folded part would be the one shown.
  ASSERT_NE(part->GetPart(), part->GetPrimaryPart());
  const UloRef<KVxPartRepresentation> folded = part->GetRepresentationManager()->GetPrimaryRepresentation();

  ASSERT_OK(AddBlock(part, 1, 1, 1));
  EXPECT_NE(ShownTree(part).find("Solid Bodies(2)"), std::string::npos);

  // The style has to reach the nodes of both representations, the hidden one as well as the shown
  // one.
  part->SetRenderingStyle(UloRef<GZxRenderingStyle>(GZxRenderingStyle::CreateStyle(Ulo::TransientSegment(), L"Red")));
  for (const auto& node :
       {folded->GetPartNode(), part->GetRepresentationManager()->GetActiveRepresentation()->GetPartNode()}) {
    EXPECT_EQ(node->GetAttributeStack()->Find<KVxPartDrawAttr>()->GetStyle(), part->GetRenderingStyle());
  }

  // The view is made by the manager of the hidden representation, yet the document must find its
  // entry and the visibility change must be stored in it.
  const UloRef<GZxDesignView> view = folded->GetDesignViewMgr()->CreateDesignView(L"front");
  EXPECT_TRUE(part->GetEntryOf(view));
  folded->GetDesignViewMgr()->ActivateDesignView(view);
  const UloRef<QNxBody> body = part->GetPrimaryPart()->GetBodies().front();
  EXPECT_TRUE(YLxDesignViewUtil::SetEntityVisible(body, false));
  EXPECT_TRUE(YLxDVOccVisibilityModifier::Find(view, body));

  EXPECT_TRUE(part->InitializeExplicitEnvr());
  EXPECT_TRUE(folded->GetPartNode()->GetOYInstanceNode());
}

TEST(SheetMetal, ADesignViewIsKeptWhileTheFlatPatternIsShown) {
  Part part;
  ASSERT_OK(AddBlock(part, 8, 0.5, 5));
  // Taken before the switches, so the same manager is asked again once the folded part is back.
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  views->ActivateDesignView(views->CreateDesignView(L"front"));
  ASSERT_OK(Flatten(part));
  EXPECT_TRUE(part->SwitchActiveRepresentation(part->GetRepresentationManager()->GetNonActiveRepGUID()));
  EXPECT_TRUE(part->SwitchToPrimaryRepresentation());
  EXPECT_EQ(views->GetActiveDesignView(false)->GetName(), L"front");
}

TEST(SheetMetal, TheRowOfTheFlatPatternComesBackWithThatOfTheDocument) {
  Part part;
  ASSERT_OK(AddBlock(part, 8, 0.5, 5));
  ASSERT_OK(Flatten(part));
  // The whole text is compared, so the row must come back in its old place, not merely somewhere
  // in the tree.
  const std::string tree = ShownTree(part);
  EXPECT_TRUE(part->PromotePartEntry());
  EXPECT_NE(ShownTree(part), tree);
  EXPECT_TRUE(part->DemotePartEntry());
  EXPECT_EQ(ShownTree(part), tree);
}

TEST(SheetMetal, ASwitchBackIsReplayedOnAnotherPart) {
  Part recorded, other;
  // Both blocks are made before recording starts. The transcript holds no block, so the other part
  // needs one of its own.
  for (KVxPartDoc* part : {recorded.Get(), other.Get()}) ASSERT_TRUE(AddBlock(part, 8, 0.5, 5).IsOk());
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  ASSERT_TRUE(Flatten(recorded).IsOk());
  // The first switch shows the flat pattern and the second goes back, which is why the replay must
  // end with the primary part active.
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(recorded->ProcessChangeRequest(new RQxSwitchRepresentationRequest).IsOk());
  }
  transcript->StopRecording();
  const HWxResult replayed = transcript->ReplayLines(transcript->RecordedLines(), other);
  EXPECT_TRUE(replayed.IsOk()) << "line " << transcript->FailedLine();
  EXPECT_TRUE(FlatPart(other));
  EXPECT_EQ(other->GetPart(), other->GetPrimaryPart());
}

TEST(SheetMetal, WhatIsJoinedToTheFlatPatternCanBeEdited) {
  Part part;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // A reference is numbered one above the line that made its object: the plane of the line ending
  // in 35 is 36.1, the profile of 60 is 61.1. Renumbering a line means changing the references to
  // it.
  ASSERT_OK(transcript->ReplayLines(
      {LR"([{}] RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 8 5 0.2 |; 10)",
       L"[{}] DYxFlatPatternCreateReq |; 20", L"[{}] Switch Part Representation |; 30",
       L"[{}] FixedPlaneReq | Origin = Point3 0,0,0 | X Axis = Point3 1,0,0 | Y Axis = Point3 0,1,0 |; 35",
       L"[{}] RQxSketchOnWorkplaneReq | Plane = UloRef 36.1 |; 40",
       L"[{}] RQxPolylineReq | Points = DoubleVect 1 0 2 0 2 1 1 1 1 0 |; 50", L"[{}] NFxProfileCreateReq |; 60",
       L"[{}] FixedPointReq | Position = Point3 0,0,0 |; 62", L"[{}] FixedPointReq | Position = Point3 0,1,0 |; 63",
       L"[{}] PointsAxisReq | Points = UloRefVect 63.1 64.1 |; 65",
       LR"([{}] Create Coil | Profile = UloRef 61.1 | Axis = UloRef 66.1 | Operation = Int 3 | Type = Int 0 | )"
       LR"(Pitch = String "2 cm" | Revolutions = String "2" | Affected Solid = UloRef 21.2 |; 100)"},
      part));
  const std::vector<double> before = Volumes(part);
  ASSERT_EQ(before.size(), 1u);
  // The pitch is the one the coil was made with, so the edit has to rebuild the same volume.
  ASSERT_OK(transcript->ReplayLine(LR"([{}] Edit Coil | Feature = UloRef 101.1 | Pitch = String "2 cm" |; 110)"));
  ExpectVolumes(part, before);
}

TEST(SheetMetal, TellsWhyItDoesNotFollow) {
  Part part;
  ASSERT_OK(AddBlock(part, 8, 5, 0.2));
  ASSERT_OK(Flatten(part));
  // Declared after the flat pattern is made, so that what is pending below comes from the later
  // requests.
  HWxResultMessageParent messages;
  ASSERT_OK(Replay(
      part, {LR"(Create Chamfer | Edges = ENTITYVect @4,0,0.1 | Type = Int 0 | Distance = String "0.5 mm" |; 40)"}));
  // The chamfer itself succeeds; that the flat pattern could not follow is told by a message
  // beside the result.
  ASSERT_EQ(messages.Pending().size(), 1u);
  EXPECT_EQ(messages.Pending().front().Code(), 0xA04BF260u);
  // Cleared so that the message of the chamfer does not stay pending during the combine.
  messages.AbortMessages();
  ASSERT_OK(AddBlock(part, 1, 1, 1));
  const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetBodies();
  CombineData data(part->GetPart());
  data.SetBlankBody(bodies[0]);
  data.SetToolBodies({bodies[1]});
  const HWxResult combined = part->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
  // Here the request fails as a whole, and the reason is found as the one result adopted by its
  // own.
  EXPECT_EQ(combined.Code(), 0xE04B63EBu);
  ASSERT_EQ(combined.Adopted().size(), 1u);
  EXPECT_EQ(combined.Adopted().front().Code(), 0xE04BF263u);
  messages.AbortMessages();
}
