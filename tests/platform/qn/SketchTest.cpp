/*
 * Checks planar sketches: how they follow a plane, own their geometry and record their consumers.
 * The fixture ties a plane to a transform through an aligner and puts the sketch on that
 * transform, so an edit of the plane reaches the sketch and its projected points when the part is
 * updated.
 */
#include <gtest/gtest.h>

#include "Parts.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"

namespace {
struct Sketches : testing::Test, TestPart {
  // The members depend on each other in this order: sketch and aligner both need the transform,
  // and the aligner needs the plane too.
  UloRef<QNxPlane> plane = QNx::Make<QNxPlane>(fragment, WrgPlane({0, 2, 0}, WrgVector3d::kYAxis));
  UloRef<QNxTransform> transform = QNx::Make<QNxTransform>(fragment);
  UloRef<QNxPlanarSketch> sketch = QNx::Make<QNxPlanarSketch>(fragment, transform);
  UloRef<QNxPlaneAligner> aligner = QNx::Make<QNxPlaneAligner>(fragment, plane, transform);
};
}  // namespace

TEST_F(Sketches, FollowTheirPlane) {
  const auto point = QNx::Make<QNxPoint3>(fragment, WrgPoint3d(1, 5, 3));
  const auto projected = QNxSketchUtil::ProjectPoint(sketch, point);
  const auto normal = sketch->GetNormal();
  ASSERT_TRUE(part->UpdateComponent(false, nullptr).IsOk());
  // Projecting onto the plane y = 2 replaces the y of 5 and keeps x and z.
  EXPECT_EQ(projected->GetPosition3d(), WrgPoint3d(1, 2, 3));
  EXPECT_EQ(normal->GetVector(), WrgVector3d::kYAxis);
  // Asking again gives the same node, so whatever refers to the normal goes on following the
  // sketch.
  EXPECT_EQ(sketch->GetNormal(), normal);
  EXPECT_EQ(sketch->GetDOF(), 0) << "a projected point can't move";

  plane->SetPlane({{0, 0, 7}, WrgVector3d::kZAxis});
  plane->MarkEdited(true);
  point->SetPoint({4, 5, 6});
  point->MarkEdited(true);
  ASSERT_TRUE(part->UpdateComponent(false, nullptr).IsOk());
  // The plane is z = 7 now, so (4, 5, 6) lands on (4, 5, 7).
  EXPECT_EQ(projected->GetPosition3d(), WrgPoint3d(4, 5, 7));
  EXPECT_EQ(normal->GetVector(), WrgVector3d::kZAxis);

  Ulo::Delete(point);
  // With its source deleted the projected point is set free by the clean-up, and its two
  // coordinates count as degrees of freedom again.
  sketch->CleanReferenceGeometry();
  EXPECT_EQ(sketch->GetDOF(), 2);
}

TEST_F(Sketches, GeometryGoesWithTheSketch) {
  const auto add = [&](auto* geometry) { return UloRef(geometry); };
  const auto a = add(Ulo::New<QNxPoint2>(design, sketch, WrgPoint2d{0, 0}));
  const auto b = add(Ulo::New<QNxPoint2>(design, sketch, WrgPoint2d{1, 0}));
  const auto line = add(Ulo::New<QNxLine2>(design, sketch, a, b));
  const auto circle = add(Ulo::New<QNxArc2>(design, sketch, a, 2.0));
  EXPECT_EQ(sketch->GetGeometries().size(), 4u);
  // Two for each point and one for the radius. The line lies between the points and the circle
  // shares a as its centre, so neither adds more.
  EXPECT_EQ(sketch->GetDOF(), 5);
  Ulo::Delete(circle);
  // The centre a outlives the circle, as the line uses it too.
  EXPECT_EQ(sketch->GetGeometries(), (std::vector<UloRef<QNxGeometry2>>{a, b, line}));
  Ulo::Delete(sketch);
  // The references turn null when their objects go with the sketch; they don't keep them alive.
  EXPECT_FALSE(a || b || line);
}

TEST_F(Sketches, KnowWhatConsumesThem) {
  const auto feature = Cuboid(NewBody());
  const auto client = QNx::Make<QNxClientFeature>(fragment, L"addin", L"type", false);
  EXPECT_FALSE(sketch->IsConsumed());
  sketch->SetConsumed(client, false);
  // One consumer is enough to hide the sketch; it takes a second one to make it shared.
  EXPECT_TRUE(QNxSketchUtil::ShouldMakeSketchInvisible(sketch));
  EXPECT_FALSE(sketch->IsShared());
  EXPECT_EQ(client->GetConsumedNodes(), QNxNodes{UloRef<QNxNode>(sketch)});
  sketch->SetConsumed(feature, false);
  EXPECT_TRUE(sketch->IsShared());
  QNxClientFeature::RemoveAssociation(client, sketch);
  EXPECT_TRUE(client->GetConsumedNodes().empty());
  // Deleting a consumer ends its claim, as RemoveAssociation did for the client, so none is left.
  Ulo::Delete(feature);
  EXPECT_FALSE(sketch->IsConsumed());
}
