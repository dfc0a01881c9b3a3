#include "Request/SwitchRepresentationReq.h"

#include <gtest/gtest.h>

#include "Main/KVxPartRepresentationMgr.h"
#include "qn/QNxSketch.h"
#include "sheetmetal/FlatPattern.h"
#include "support/RequestChecks.h"
#include "yl/YLxCommandCtx.h"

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
  ExpectUndone(part, Switch);
  ExpectReplays(part, Switch);
}

TEST(SwitchRepresentation, TheEditModeIsUndoneWithIt) {
  Part part;
  AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const YLxCommandCtx* mode = part->GetFlatPatternEditCtx(true);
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
  const HWxGUID active = part->GetRepresentationManager()->GetActiveRepresentationGUID();
  EXPECT_TRUE(part->ProcessChangeRequest(new RQxSwitchRepresentationRequest(active)).IsOk());
}
