/*
 * Checks the requests that turn planes, points and axes into fixed ones at a given place. The
 * fixture finds the work geometry made last, so a test can replay lines, edit what came out of
 * them and read the result from the same node. Undo, replay and the refusal to move an origin
 * plane are covered as well.
 */
#include "Request/EditFixedWorkFeatureReq.h"

#include "qn/part/QNxPart.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"

namespace {
struct FixedWorkFeature : testing::Test {
  // Walks through the nodes and keeps the last match, so a newer plane hides an older one. A node
  // of another class gives a null reference and is passed over; without any match the result is
  // null.
  template <class Geometry>
  UloRef<Geometry> Last() const {
    UloRef<Geometry> last;
    for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes()) {
      if (const UloRef<Geometry> geometry(node); geometry && geometry->IsWorkGeometry()) last = geometry;
    }
    return last;
  }
  HWxResult MovePlane(const WrgVector3d& x, const WrgVector3d& y) {
    return part->ProcessChangeRequest(
        new RQxEditFixedWorkPlaneRequest(Last<QNxPlane>(), {1, 2, 3}, x, y, part->GetPart(), true));
  }
  size_t CountNodes() const { return part->GetPart()->GetFragment()->NodesById().size(); }

  Part part;
};
}  // namespace

// A plane beside a face of a block: two steps compute it, and none of them is left.
TEST_F(FixedWorkFeature, APlaneStopsFollowingWhatItWasMadeFrom) {
  ASSERT_OK(Replay(part, {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 2 2 2 | "
                          L"Position = Point3 0,0,0 |; 10"}));
  // Counted before the plane is made. The final count may be higher by one, the plane itself, so
  // nodes that had computed it from the face must be gone.
  const size_t nodes = CountNodes();
  ASSERT_OK(ReplayNext(L"PlanarFacePlaneReq | Face = ENTITY @0,0,1 | Offset = String \"1 cm\" |; 20"));
  EXPECT_FALSE(Last<QNxPlane>()->IsGrounded());
  // Two equal directions span no plane, as their cross product is zero. The part has to be as
  // before after this attempt too.
  ExpectUndone(part, [&](KVxPartDoc*) { return MovePlane(WrgVector3d::kXAxis, WrgVector3d::kXAxis); });
  ExpectUndone(part, [&](KVxPartDoc*) { return MovePlane(WrgVector3d::kYAxis, WrgVector3d::kZAxis); });
  ASSERT_OK(MovePlane(WrgVector3d::kYAxis, WrgVector3d::kZAxis));
  EXPECT_TRUE(Last<QNxPlane>()->IsGrounded());
  EXPECT_EQ(Last<QNxPlane>()->GetPlane().pointOnPlane(), WrgPoint3d(1, 2, 3));
  // The normal is the first direction crossed with the second: Y × Z = X.
  EXPECT_EQ(Last<QNxPlane>()->GetPlane().normal(), WrgVector3d::kXAxis);
  EXPECT_EQ(CountNodes(), nodes + 1);
}

TEST_F(FixedWorkFeature, PointsAndAxesAreMovedAndReplayed) {
  ASSERT_OK(
      Replay(part, {L"FixedPointReq | Position = Point3 1,0,0 |; 10", L"FixedPointReq | Position = Point3 0,1,0 |; 20",
                    L"PointsAxisReq | Points = UloRefVect 11.1 21.1 |; 30"}));
  ExpectReplays(part, [&](KVxPartDoc* document) {
    // The axis was made through both points, and the second of them is moved first. The axis then
    // gets a start and a direction of its own and no longer depends on them.
    HWX_TRY(document->ProcessChangeRequest(
        new RQxEditFixedWorkPointRequest(Last<QNxPoint3>(), {0, 0, 5}, document->GetPart(), true)));
    return document->ProcessChangeRequest(
        new RQxEditFixedWorkAxisRequest(Last<QNxLine3>(), {1, 1, 1}, {0, 0, 2}, document->GetPart(), false));
  });
  EXPECT_EQ(Last<QNxPoint3>()->GetPoint(), WrgPoint3d(0, 0, 5));
  EXPECT_EQ(Last<QNxLine3>()->GetLine3().startPoint(), WrgPoint3d(1, 1, 1));
  // The direction was given as (0, 0, 2) and is read back with length 1.
  EXPECT_EQ(Last<QNxLine3>()->GetDirection(), WrgVector3d::kZAxis);
  const HWxResult refused = part->ProcessChangeRequest(new RQxEditFixedWorkPointRequest);
  EXPECT_EQ(refused.Code(), 0xE04B353A);
}

TEST_F(FixedWorkFeature, TheOriginStaysWhereItIs) {
  const auto plane = part.Origin<QNxPlane>(L"XY Plane");
  EXPECT_FALSE(part->ProcessChangeRequest(
                       new RQxEditFixedWorkPlaneRequest(plane, {0, 0, 5}, {1, 0, 0}, {0, 1, 0}, part->GetPart(), true))
                   .IsOk());
  EXPECT_EQ(plane->GetPlane().pointOnPlane().z, 0);
}
