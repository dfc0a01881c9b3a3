/*
 * Gives a limit a centroid and a normal from what was picked, then chooses the side of it that the
 * feature acts on. ComputeCentroidAndNormal uses the helpers to find a point near the middle of
 * the plane or face. ComputeDefaultDirection compares the centroids of the limits with one
 * another, so they have to be set before it runs.
 */
#include "Request/FillDrain/FillDrainData.h"
#include "qn/body/QNxBody.h"
#include "qn/sketch/QNxGeometry3.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/FacePoint.h"
#include "zo/entities/Geometry.h"

namespace {
WrgPoint3d MiddleOf(const BBox& box) {
  // An empty box yields the origin; a box from (0, 0, 0) to (4, 2, 6) yields (2, 1, 3).
  return box.IsEmpty() ? WrgPoint3d() : box.Min() + (box.Max() - box.Min()) * 0.5;
}

// The middle of the rectangle that shows the plane
WrgPoint3d MiddleOf(const UloRef<QNxPlane>& plane) {
  if (!plane->IsWorkGeometry()) return {};
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(plane);
  if (!node) return {0.5, 0.5, 0.5};
  WrgPoint3d origin;
  WrgVector3d x, y;
  plane->GetPlane().getCoordSystem(origin, x, y);
  // The node's box is read in the plane's own coordinates, so x and y are carried along its axes
  // and z is dropped.
  const WrgPoint3d middle = MiddleOf(node->GetBoundingBox());
  return origin + x * middle.x + y * middle.y;
}

// A point on the face, near the middle of its box
WrgPoint3d PointOn(const ZOxFACE& face) {
  const WrgPoint3d middle = zox::get_centroid_box(face), foot = zox::find_point_perp(face, middle);
  if (zox::point_in_face(foot, face) != zox::E_OutsideFace) return foot;
  // When the foot coincides with the middle there is no direction for a ray, and normalizing their
  // difference would be meaningless.
  if (foot.isEqualTo(middle, WrgTol(zox::get_resabs()))) return zox::average_point_on_face(face);
  const WrgVector3d along = (foot - middle).normal();
  for (const double distance : zox::ray_test_entity(middle, along, face)) {
    const WrgPoint3d hit = middle + along * distance;
    if (zox::point_in_face(hit, face) != zox::E_OutsideFace) return hit;
  }
  return foot;
}

// The body in the middle of several
ZOxBODY MiddleOne(const std::vector<ZOxBODY>& bodies) {
  const WrgPoint3d middle = zox::get_centroid_box({bodies.begin(), bodies.end()});
  ZOxBODY nearest;
  double least = DBL_MAX;
  for (const ZOxBODY& body : bodies) {
    const double distance = zox::get_centroid_box(body).distanceTo(middle);
    // Strictly nearer wins, so the first of equally distant bodies is kept; an empty list gives a
    // null body.
    if (distance >= least) continue;
    nearest = body;
    least = distance;
  }
  return nearest;
}
}  // namespace

void FillDrainData::ComputeCentroidAndNormal(LimitEntityObject* limit) const {
  const SmartPtr<GZxSelectionSet> picks = limit ? limit->GetSelectionSet() : nullptr;
  if (!picks || picks->IsEmpty()) return;
  SmartPtr<GZxSelection> pick = picks->First();
  // With a body pick followed by exactly one other, the second pick is the one that describes the
  // limit.
  if (dynamic_cast<KVxBodySelection*>(pick.Get()) && picks->Count() == 2) pick = picks->Last();

  if (const auto* planePick = dynamic_cast<YLxWorkplaneSelection*>(pick.Get())) {
    limit->SetCentroid(MiddleOf(planePick->GetWorkplane()));
    limit->SetNormal(planePick->GetWorkplane()->GetPlane().normal());
  } else if (const auto* featurePick = dynamic_cast<KVxFeatureSelection*>(pick.Get())) {
    const UloRef<QNxBody> output = featurePick->Feature()->GetOutputBody();
    const ZOxBODY body = output ? MiddleOne(output->GetModelerBodies()) : ZOxBODY();
    if (!body) return;
    const std::vector<ZOxFACE> faces = zox::get_all_faces(body);
    // Takes the face halfway through the list, for example index 3 of 6. A body without faces gets
    // a default point and normal.
    const ZOxFACE face = faces.empty() ? ZOxFACE() : faces[faces.size() / 2];
    limit->SetCentroid(face ? PointOn(face) : WrgPoint3d());
    limit->SetNormal(face ? zox::face_normal(face, limit->GetCentroid()).normal() : WrgVector3d());
  }
}

void FillDrainData::ComputeDefaultDirection(LimitEntityObject* limit) const {
  if (limit->GetUserSetDirection()) return;
  if (fills_) return limit->SetDirection(E_NoSide);
  BBox centroids;
  for (const auto& one : limits_) centroids.AddPoint(one->GetCentroid());
  WrgPoint3d from = limit->GetCentroid();
  // A single limit would be compared with itself and give zero, so the middle of the blank takes
  // its place; without a part or blank the direction stays as it was.
  if (limits_.size() < 2) {
    if (!GetContainingPart() || !blank_) return;
    from = MiddleOf(zox::get_entity_box(blank_->GetModelerBody()));
  }
  // For planes at z = 0 and z = 10, both with normal +z, the middle is z = 5: the first gets 5 and
  // its normal side, the second -5 and the opposite side.
  const double side = limit->GetNormal().dot(MiddleOf(centroids) - from);
  limit->SetDirection(side > 0 ? E_NormalSide : side < 0 ? E_OppositeSide : E_NoSide);
}

bool FillDrainData::IsValidFeatureForSelectAll(const UloRef<QNxFeature>& feature, const UloRef<QNxPart>& part) {
  return feature && IsTakenWithAll(feature->GetOutputBody(), feature, part);
}
