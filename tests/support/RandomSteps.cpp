/*
 * Picks random pieces of a part and makes random geometry in it, as building blocks for random
 * steps. The Any functions gather candidates from the part's present state and let one be drawn;
 * the Make and New functions hand requests to Do, and the New functions give back what came of
 * them. Candidates are gathered anew at each call, so the choice follows what earlier steps have
 * changed.
 */
#include "RandomSteps.h"

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Bodies.h"

// The list is made on the first call, so it can be filled while static objects of other files are
// initialized.
std::vector<const RandomStep*>& RandomStep::All() {
  static std::vector<const RandomStep*> all;
  return all;
}

void RandomSteps::MakeBase() {
  const WrgPoint3d place{1.0 * Below(5), 1.0 * Below(5), 1.0 * Below(3)};
  const double size = 1 + Below(4);
  Do(Below(2) ? RQxBaseCreateRequest::Block(part_->GetPart(), size, 2, 1 + Below(3), place)
              : RQxBaseCreateRequest::Cylinder(part_->GetPart(), size / 2, 3, place));
}

void RandomSteps::MakeSheet() {
  // Four corners that share no plane: leaving one out gives a triangle in x = 8, y = 0 or z = 0,
  // or an oblique one without the first corner. Below(4) has to stay under 4 here.
  std::vector<WrgPoint3d> corners = {{8, 0, 0}, {11, 0, 0}, {8, 3, 0}, {8, 0, 2}};
  corners.erase(corners.begin() + Below(4));
  Do(RQxBaseCreateRequest::Polygon(part_->GetPart(), corners));
}

UloRef<QNxBody> RandomSteps::AnyBody() { return Any(part_->GetPart()->GetSolidBodies()); }

UloRef<QNxBody> RandomSteps::AnySheet() {
  std::vector<UloRef<QNxBody>> bodies = part_->GetPart()->GetBodies();
  std::erase_if(bodies, [](const auto& body) { return body->IsNull() || body->GetType() == OWx::eSolid; });
  return Any(bodies);
}

ZOxFACE RandomSteps::AnyFace(const UloRef<QNxBody>& body) {
  return Any(zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY()));
}

ZOxEDGE RandomSteps::AnyEdge(const UloRef<QNxBody>& body) {
  return Any(zox::get_all_edges(body ? body->GetModelerBody() : ZOxBODY()));
}

UloRef<QNxFeature> RandomSteps::AnyFeature(const HWxGUID& kind) {
  std::vector<UloRef<QNxFeature>> features = part_->GetPart()->GetAllFeatures();
  std::erase_if(features, [&](const auto& f) { return !kind.IsNull() && f->GetTemplateGUID() != kind; });
  // A null kind has kept features of every template. The flag stays set once a search found
  // nothing, even if a later one succeeds.
  lacksFeature_ |= features.empty();
  return Any(features);
}

UloRef<QNxNode> RandomSteps::AnyRow() {
  QNxNodes rows;
  QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(part_->GetPart()->GetFragment(), rows);
  // A reference made from a node of another type is empty, which is how the kinds are told apart.
  std::erase_if(rows, [](const UloRef<QNxNode>& node) {
    const UloRef<QNxGeometry3> place(node);
    const UloRef<QNxSketch> sketch(node);
    return UloRef<QNxBody>(node) || UloRef<QNxBrowserFolder>(node) || (place && place->IsBaseOrUCSGeometry()) ||
           (sketch && sketch->IsConsumed());
  });
  return Any(rows);
}

UloRef<QNxPlane> RandomSteps::AnyPlane() {
  // The XY plane goes in first, so there is a candidate without work planes; the loop skips planes
  // flagged as base.
  std::vector<UloRef<QNxPlane>> planes{InOrigin<QNxPlane>(L"XY Plane")};
  for (const UloRef<QNxNode>& node : part_->GetPart()->GetFragment()->GetNodes()) {
    const UloRef<QNxPlane> plane(node);
    if (plane && plane->IsWorkGeometry() && !plane->IsGeomFlagOn(QNxGeometry::kBase)) planes.push_back(plane);
  }
  return Any(planes);
}

UloRef<QNxPlane> RandomSteps::NewPlane() {
  // Whatever the tilt, the two directions stay perpendicular, as their dot product is 0.
  const SmartPtr<FixedPlaneReq> request =
      new FixedPlaneReq(part_->GetPart(), {0, 0, 0.5 + Below(4)}, {1, 0, 0.1 * Below(3)}, {0, 1, 0});
  Do(request);
  return request->GetPlane();
}

UloRef<QNxPlanarSketch> RandomSteps::NewSketch(const UloRef<QNxPlane>& plane, const std::vector<WrgPoint2d>& points) {
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane);
  Do(sketch);
  Do(new RQxPolylineReq(sketch->GetSketch(), points));
  return sketch->GetSketch();
}

std::vector<UloRef<QNxPoint2>> RandomSteps::NewPoints(const UloRef<QNxPlane>& plane,
                                                      const std::vector<WrgPoint2d>& places) {
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane);
  Do(sketch);
  std::vector<UloRef<QNxPoint2>> points;
  if (!sketch->GetSketch()) return points;  // the flat pattern takes none on such a plane
  for (const WrgPoint2d& place : places) {
    Do(new RQxPointReq(sketch->GetSketch(), place));
    // The new point is the last geometry of the sketch, so it has to be read before the next
    // request.
    points.emplace_back(sketch->GetSketch()->GetGeometries().back());
  }
  return points;
}

SmartPtr<RQx2dPathCreateReq> RandomSteps::NewPath(const UloRef<QNxPlane>& plane,
                                                  const std::vector<WrgPoint2d>& points) {
  const SmartPtr<RQx2dPathCreateReq> path = new RQx2dPathCreateReq;
  // The sketch is made at once, but the path request is returned without being run.
  path->SetSketch(NewSketch(plane, points));
  return path;
}

WrgPoint3d RandomSteps::MiddleOf(const UloRef<QNxBody>& body) {
  const BBox box = zox::get_entity_box(body ? body->GetModelerBody() : ZOxBODY());
  // A box from 1,2,0 to 5,4,2 gives 3,3,1; an empty one gives a default point.
  return box.IsEmpty() ? WrgPoint3d() : box.Min() + (box.Max() - box.Min()) * 0.5;
}
