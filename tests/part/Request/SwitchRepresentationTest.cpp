/*
 * Switches a part document between its folded part and its flat pattern and checks the active
 * part, the command contexts, undo and replay. Switch sends a request that names no representation
 * and so goes to the other one; a second call returns to the primary part.
 */
#include "Main/Representations/SwitchRepresentationReq.h"

#include <gtest/gtest.h>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "sheetmetal/FlatPattern.h"
#include "support/RequestChecks.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"

static HWxResult Switch(KVxPartDoc* document) {
  return document->ProcessChangeRequest(new RQxSwitchRepresentationRequest);
}

TEST(SwitchRepresentation, GoesToTheOtherOneAndBack) {
  Part part;
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  ASSERT_TRUE(part->GetCommandCtx(true)->IsEnabled());
  EXPECT_TRUE(Switch(part).IsOk());
  EXPECT_EQ(part->GetPart(), flat->GetPart());
  EXPECT_FALSE(part->GetCommandCtx(true)->IsEnabled()) << "the sketch of the folded part";
  EXPECT_TRUE(Switch(part).IsOk());
  EXPECT_EQ(part->GetPart(), part->GetPrimaryPart());
  // Two switches have led back to the folded part, so both checks start from there.
  ExpectUndone(part, Switch);
  ExpectReplays(part, Switch);
}

TEST(SwitchRepresentation, IsReplayedOnAPartThatTheTranscriptMakes) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  {
    // Recording starts before the part exists, so the lines create their own document on replay.
    transcript->StartRecording();
    Part part;
    ASSERT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 4, 4, 1)).IsOk());
    ASSERT_TRUE(part->ProcessChangeRequest(new DYxFlatPatternCreateReq).IsOk());
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Switch(part).IsOk());
    transcript->StopRecording();
  }
  EXPECT_TRUE(transcript->ReplayLines(transcript->RecordedLines()).IsOk()) << "line " << transcript->FailedLine();
  // No Part owns the replayed document, so the test has to find it and close it itself.
  auto* made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->GetActiveDocument());
  ASSERT_TRUE(made);
  EXPECT_EQ(made->GetPart(), made->GetPrimaryPart());
  made->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(made));
}

TEST(SwitchRepresentation, TheEditModeIsUndoneWithIt) {
  Part part;
  AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const YLxCommandCtx* mode = part->GetFlatPatternEditCtx(true);
  // Each round ends with the switch redone, so the second one starts flat and leads back to the
  // folded part.
  for (bool isFlat : {true, false}) {
    EXPECT_TRUE(Switch(part).IsOk());
    EXPECT_EQ(mode->IsEnabled(), isFlat);
    EXPECT_TRUE(part->Undo());
    EXPECT_EQ(mode->IsEnabled(), !isFlat);
    EXPECT_TRUE(part->Redo());
    EXPECT_EQ(mode->IsEnabled(), isFlat);
  }
}

TEST(SwitchRepresentation, FailsWithoutAnotherOne) {
  Part part;
  HWxResult result = Switch(part);
  EXPECT_EQ(result.Code(), 0xE04B63D0u);
  EXPECT_EQ(result.Line(), 141);
  // A request that names the representation already in use succeeds, even when there is no other.
  const HWxGUID active = part->GetRepresentationManager()->GetActiveRepresentationGUID();
  EXPECT_TRUE(part->ProcessChangeRequest(new RQxSwitchRepresentationRequest(active)).IsOk());
}
