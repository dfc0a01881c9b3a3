#include "Request/MoveBodies/FollowedGeometry.h"

#include "qn/sketch/QNxMoves.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/PickList.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/Geometry.h"

namespace FollowedGeometry {
UloRef<QNxGeometry3> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const UloRef<QNxBody> body = part->GetBody(entity);
  WrgPoint3d point;
  WrgVector3d direction;
  if (zox::is_PlanarFace(entity)) {
    const auto plane = QNx::Make<QNxPlane>(fragment, WrgPlane());
    QNx::Make<QNxFacePlaneId>(fragment, body, entity, true, plane, NamingVersion_LATEST());
    return plane;
  }
  if (zox::is_LinearEdge(entity) || zox::get_face_axis(ZOxFACE(entity), point, direction)) {
    const auto axis = QNx::Make<QNxLine3>(fragment, nullptr);
    QNx::Make<QNxAxisId>(fragment, body, entity, axis, NamingVersion_LATEST());
    return axis;
  }
  if (const ZOxVERTEX vertex(entity); vertex) {
    const auto corner = QNx::Make<QNxPoint3>(fragment, WrgPoint3d());
    QNx::Make<QNxVertexPointId>(fragment, body, vertex, corner, NamingVersion_LATEST());
    return corner;
  }
  return MiddleOf(part, ZOxEDGE(entity));
}

UloRef<QNxGeometry3> MiddleOf(const UloRef<QNxPart>& part, const ZOxEDGE& edge) {
  if (!edge) return {};
  const auto middle = QNx::Make<QNxPoint3>(part->GetFragment(), WrgPoint3d());
  QNx::Make<QNxEdgePointId>(part->GetFragment(), part->GetBody(edge), edge, middle, NamingVersion_LATEST());
  return middle;
}

SmartPtr<GZxSelection> PickFor(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry) {
  const UloRef<QNxBrepId> id(geometry->Inputs().empty() ? nullptr : geometry->Inputs().front());
  if (id) return id->GetEntity() ? Picks::Of(part, id->GetEntity()) : nullptr;
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(geometry);
  const TQxScenePath path = node ? TQxScenePath::To(node) : TQxScenePath();
  if (const UloRef<QNxLine3> axis(geometry); axis) return new YLxWorkaxisSelection(axis, path);
  if (const UloRef<QNxPoint3> point(geometry); point) return new YLxWorkpointSelection(point, path, point->GetPoint());
  const UloRef<QNxPlane> plane(geometry);
  return plane ? new YLxWorkplaneSelection(plane, path, plane->GetPlane().pointOnPlane()) : nullptr;
}
}  // namespace FollowedGeometry
