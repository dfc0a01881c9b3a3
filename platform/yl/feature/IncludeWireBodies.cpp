/*
 * Copies edges of bodies into a 3D sketch as curves. The constructor breaks the picked entities
 * down to edges and keeps them in a pick list for the sketch's part. Execution finds the edges
 * again in that part, and for each one Draw builds a curve request, which is run at once and whose
 * curves are then grounded or left free.
 */
#include "yl/feature/IncludeWireBodies.h"

#include "qn/part/QNxFormInWork.h"
#include "yl/feature/Sketch3dRequests.h"
#include "zo/entities/EdgePoints.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"yl\\IncludeWireBodies"};
constexpr std::uint32_t kNoSketch = 0xE04BF271, kNothingToDraw = 0xE04BF272;
// Curves that are neither straight nor circular are only approximated, by a spline through this
// many points.
constexpr std::size_t kSplinePoints = 25;

// The tests go from special to general. A closed curve that is not circular, such as an ellipse,
// becomes a spline, because closedness is asked only of circular edges.
SmartPtr<RQxCurve3dReq> Draw(const UloRef<QNxSketch3d>& sketch, const ZOxEDGE& edge) {
  if (zox::is_LinearEdge(edge)) return new RQxCurve3dReq(sketch, L"Lines", zox::points_along_edge(edge, 2));
  if (!zox::is_CircularEdge(edge)) {
    return new RQxCurve3dReq(sketch, L"Spline", zox::points_along_edge(edge, kSplinePoints));
  }
  if (!zox::is_ClosedCurveEdge(edge)) return new RQxCurve3dReq(sketch, L"Arc", zox::points_along_edge(edge, 3));
  // Four points are asked for since the last falls on the first; three different ones remain for
  // the circle.
  std::vector<WrgPoint3d> points = zox::points_along_edge(edge, 4);
  if (!points.empty()) points.pop_back();  // it is the first one again
  return new RQxCurve3dReq(sketch, L"Circle", points);
}
}  // namespace

RQxIncludeWireBodiesReq::RQxIncludeWireBodiesReq(const UloRef<QNxSketch3d>& sketch,
                                                 const std::vector<ZOxENTITY>& entities, bool fixed)
    : sketch_(sketch), fixed_(fixed) {
  std::vector<ZOxENTITY> edges;
  for (const ZOxENTITY& entity : entities) {
    if (entity.Kind() == zox::EntityKind::Edge) {
      edges.push_back(entity);
    } else {
      for (const ZOxEDGE& edge : zox::get_all_edges(entity)) edges.push_back(edge);
    }
  }
  // Without a part the list stays empty, and ValidateInputs reports the missing sketch before the
  // missing edges.
  if (const UloRef<QNxPart> part = QNxFormInWork::Of(sketch)) edges_.SetEntities(part, edges);
}

HWxStringResource RQxIncludeWireBodiesReq::GetRequestIdentity() const { return HWxStringResource(0x604BF233); }

void RQxIncludeWireBodiesReq::Inputs(YLxLine& line) {
  line(L"Sketch", sketch_);
  line(L"Edges", edges_);
  line(L"Fixed", fixed_);
}

HWxResult RQxIncludeWireBodiesReq::ValidateInputs(GZxSceneDoc*) {
  if (!QNxFormInWork::Of(sketch_)) return Fail(kNoSketch, 63);
  return edges_.IsEmpty() ? Fail(kNothingToDraw, 64) : HWxResult();
}

// Validates again, because the part of the sketch is needed for finding the edges. The first curve
// that fails ends the request with its error.
HWxResult RQxIncludeWireBodiesReq::_Execute(GZxSceneDoc* document) {
  HWX_TRY(ValidateInputs(document));
  std::vector<ZOxENTITY> edges;
  HWX_TRY(edges_.Find(QNxFormInWork::Of(sketch_), edges));
  for (const ZOxENTITY& edge : edges) {
    const SmartPtr<RQxCurve3dReq> curve = Draw(sketch_, ZOxEDGE(edge));
    HWX_TRY(curve->_Execute(document));
    // Set for both values, so a curve that is not fixed is expressly left free.
    for (const UloRef<QNxGeometry3>& drawn : curve->GetDrawn()) drawn->SetGrounded(fixed_);
  }
  return {};
}
