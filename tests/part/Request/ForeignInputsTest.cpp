#include "Request/FillDrain/FillDrainReq.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Split/SplitRequest.h"
#include "support/Bodies.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"

// Two parts with a block each. What a feature takes from the other part would be gone when that is closed.
TEST(ForeignInputs, AreRefused) {
  Part part, other;
  const auto makeBlock = [](Part& in, double height) {
    EXPECT_TRUE(in->ProcessChangeRequest(RQxBaseCreateRequest::Block(in->GetPart(), 4, 4, height)).IsOk());
    return in->GetPart()->GetSolidBodies().front();
  };
  const UloRef<QNxBody> block = makeBlock(part, 2), foreign = makeBlock(other, 1);
  const UloRef<QNxPlane> plane = other.Origin<QNxPlane>(L"XY Plane");

  PartingLineData split(part->GetPart());
  split.SetSplitMethod(PartingLineData::E_TwoBodies);
  split.SetBlankBody(block);
  split.SetWorkplane(plane);
  split.SetToolBody(foreign);
  ReplaceFaceData replace(part->GetPart());
  replace.SetBlankBody(block);
  replace.GetExistingFaces() = {FaceAt(block, {0, 0, 1})};
  replace.GetNewPlanes() = {plane};
  FillDrainData drain(part->GetPart());
  drain.SetFillOperation(false);
  drain.SetBlankBody(foreign);
  drain.AddLimitEntityObject()->SetLimitEntity(block);

  for (const auto tool : {PartingLineData::E_WorkPlane, PartingLineData::E_ToolBody}) {
    split.SetSplitTool(tool);
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = document->ProcessChangeRequest(new KVxPartingLineCreateRequest(&split));
      EXPECT_EQ(result.Code(), 0xE04B63AA);
      return result;
    });
  }
  EXPECT_EQ(part->ProcessChangeRequest(new RQxReplaceFaceCreateRequest(&replace)).Code(), 0xE04B639E);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxFillDrainCreateRequest(&drain)).Code(), 0xE04B63BF);
  ExpectVolumes(part, {32});
  ExpectVolumes(other, {16});
}
