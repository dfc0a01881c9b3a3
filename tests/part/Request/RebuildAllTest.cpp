/*
 * A rebuild request is run on a finished extrusion and on a sketch held by a command context, and
 * the tests compare geometry, codes and the state of the context before and after. A repaint line
 * is replayed as well, on an empty part.
 */
#include "Request/RebuildAllReq.h"

#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "yl/YLxCommandCtx.h"

TEST(RebuildAll, ComputesThePartAnew) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"1 cm\" | Operation = Int 1 |; 12"}));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().back();
  // The rebuilt shape is the same, so another topology pointer is the sign that it was computed
  // again.
  const zox::TopologyPtr before = body->Present();
  SmartPtr<KVxRebuildAllRequest> rebuild = new KVxRebuildAllRequest(part->GetPart());
  EXPECT_OK(rebuild->BuildResult());
  ASSERT_OK(part->ProcessChangeRequest(rebuild));
  EXPECT_NE(body->Present(), before);
  // The square is 4 by 4 cm and 1 cm high.
  ExpectVolumes(part, {16});
  ExpectReplays(part, [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new KVxRebuildAllRequest(document->GetPart()));
  });
}

TEST(RebuildAll, LeavesTheSketchThatIsRolledBack) {
  Part part;
  ASSERT_OK(Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10"}));
  std::vector<UloRef<QNxSketch>> sketches;
  part->GetSketches(sketches);
  auto* context = dynamic_cast<NFxCommandCtx*>(part->GetCommandCtx(true));
  ASSERT_TRUE(context);
  // The call is qualified, so it runs this base's Attach and no override.
  context->YLxTargetCtx::Attach(part->GetPart(), sketches.front());
  SmartPtr<KVxRebuildAllRequest> nothing = new KVxRebuildAllRequest;
  // Until the context is rolled back, the request is refused, keeps the code in BuildResult and
  // leaves the context enabled.
  EXPECT_EQ(part->ProcessChangeRequest(nothing).Code(), 0xA04B5855);
  EXPECT_EQ(nothing->BuildResult().Code(), 0xA04B5855);
  EXPECT_TRUE(context->IsEnabled());
  context->SetRolledBack(true);
  EXPECT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest));
  EXPECT_FALSE(context->IsEnabled());
}

TEST(RepaintBrowser, SucceedsWithoutAConstructionEnvironment) {
  Part part;
  EXPECT_OK(Replay(part, {L"RepaintBrowser |; 1"}));
}
