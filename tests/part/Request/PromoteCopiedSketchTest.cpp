/*
 * Checks that promoting a copied sketch turns it into one that stands by itself, without moving
 * it. The fixture replays a part, then ties its second sketch to the first extrusion by hand
 * through a constraint, a flat pattern attribute and the shared mark. The tests then cut that tie
 * by the promote request or by deleting the extrusion, and compare the marks, the place and the
 * tree.
 */
#include "Request/Promote/PromoteCopiedSketchReq.h"

#include "Request/Delete/DeleteRequest.h"
#include "others/dy/DYxTransposeSketch.h"
#include "qn/node/QNxAttributes.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloTransaction.h"

namespace {
// An extrusion keeps the sketch of a later one as a copy of its own.
struct CopiedSketch : testing::Test {
  CopiedSketch() {
    EXPECT_OK(Replay(part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 3 0 3 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                            LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)",
                            LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "5 cm" |; 20)",
                            L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 30",
                            L"RQxPolylineReq | Points = DoubleVect 1 1 2 1 2 2 1 2 1 1 |; 31"}));
    UloTransaction transaction(L"Copy");
    QNxNodes nodes = part->GetPart()->GetFragment()->GetNodes();
    for (const UloRef<QNxNode>& node : nodes) {
      // Each planar sketch overwrites the one before, so the last in node order stays: the square
      // on the offset plane.
      if (const UloRef<QNxPlanarSketch> one(node); one) sketch = one;
    }
    const UloRef<QNxNode> host = part->GetPart()->GetAllFeatures().front();
    // The constraint needs both ends in place, so it comes after the replay and inside the
    // transaction that is committed below.
    Ulo::New<DYxURCopySketchConstraint>(Ulo::SegmentOf(sketch), host, sketch);
    Ulo::New<QNxFPTransSourceSketchAttribute>(Ulo::SegmentOf(sketch), UloRef<QNxObject>(sketch));
    sketch->MarkShared();
    transaction.Commit();
  }
  WrgPoint3d Origin() const { return sketch->GetTransform()->GetTransform() * WrgPoint3d(); }

  Part part;
  UloRef<QNxPlanarSketch> sketch;
};
}  // namespace

TEST_F(CopiedSketch, BecomesIndependentWhereItLies) {
  const WrgPoint3d before = Origin();
  const auto run = [this](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxPromoteCopiedSketchRequest({sketch}));
  };
  // This takes its own run back, so the request has to run once more before the result can be
  // looked at.
  ExpectUndone(part, run);
  ASSERT_OK(run(part));
  EXPECT_FALSE(sketch->IsCopiedURSketch());
  EXPECT_FALSE(DYxURCopySketchConstraint::Find(sketch));
  EXPECT_FALSE(sketch->IsFPTransSourceSketch()) << "without a copy on the flat pattern";
  EXPECT_FALSE(sketch->IsShared());
  EXPECT_TRUE(Origin().isEqualTo(before));
  EXPECT_TRUE(sketch->IsHealthy());
  ExpectStored(part);
}

TEST_F(CopiedSketch, StandsBehindItsNewPlaneAlsoWhenItIsUsed) {
  // The sketch gets a profile and an extrusion of its own first, so the promotion meets a sketch
  // that later features depend on.
  ASSERT_OK(ReplayNext(L"NFxProfileCreateReq |; 32"));
  ASSERT_OK(ReplayNext(LR"(Create Extrusion | Profile = UloRef 33.1 | Distance = String "1 cm" | Operation = Int 1 |; 34)"));
  ASSERT_OK(part->ProcessChangeRequest(new RQxPromoteCopiedSketchRequest({sketch})));
  EXPECT_NE(ShownTree(part).find("  Work Plane2\n  Sketch2\n"), std::string::npos) << ShownTree(part);
}

TEST_F(CopiedSketch, OutlivesWhatHadCopiedIt) {
  const WrgPoint3d before = Origin();
  DeleteData data(QNxNodeSet{part->GetPart()->GetAllFeatures().front()});
  // Without this the sketch could go along with the extrusion that it is constrained to.
  data.deleteDependents = false;
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&data)));
  ASSERT_TRUE(sketch);
  EXPECT_TRUE(Origin().isEqualTo(before));
  EXPECT_FALSE(sketch->IsCopiedURSketch());
}
