/*
 * Makes planes, lines and points that are tied to a face, edge or vertex of a body. Each geometry
 * is made first, mostly with an empty value, and then an id node is made that joins it to the
 * entity. PickFor goes the other way and finds that id node as the first input of the geometry.
 * Of, MiddleOf and AxisOf choose by the kind of entity alone, while PointOn also looks at the
 * place of the pick.
 */
#include "Request/MoveBodies/FollowedGeometry.h"

#include <algorithm>

#include "qn/sketch/QNxMoves.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/PickList.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Geometry.h"

namespace FollowedGeometry {
UloRef<QNxGeometry3> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const UloRef<QNxBody> body = part->GetBody(entity);
  if (zox::is_PlanarFace(entity)) {
    const auto plane = QNx::Make<QNxPlane>(fragment, WrgPlane());
    QNx::Make<QNxFacePlaneId>(fragment, body, entity, true, plane, NamingVersion_LATEST());
    return plane;
  }
  // AxisOf may know an axis for such an edge too, but here it is to give its middle. A caller who
  // wants the axis asks AxisOf itself, as PointOn does.
  if (!zox::is_EllipticalEdge(entity)) {
    if (const UloRef<QNxGeometry3> axis = AxisOf(part, entity); axis) return axis;
  }
  if (const ZOxVERTEX vertex(entity); vertex) {
    const auto corner = QNx::Make<QNxPoint3>(fragment, WrgPoint3d());
    QNx::Make<QNxVertexPointId>(fragment, body, vertex, corner, NamingVersion_LATEST());
    return corner;
  }
  // A face that has got this far is no edge, so the conversion gives null and MiddleOf returns
  // null as well.
  return MiddleOf(part, ZOxEDGE(entity));
}

UloRef<QNxGeometry3> MiddleOf(const UloRef<QNxPart>& part, const ZOxEDGE& edge) {
  if (!edge) return {};
  const auto middle = QNx::Make<QNxPoint3>(part->GetFragment(), WrgPoint3d());
  QNx::Make<QNxEdgePointId>(part->GetFragment(), part->GetBody(edge), edge, middle, NamingVersion_LATEST());
  return middle;
}

UloRef<QNxGeometry3> AxisOf(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  WrgPoint3d point;
  WrgVector3d direction;
  // A straight edge is settled without the other two tests. Point and direction are needed only
  // for the calls and are not used afterwards.
  const bool hasAxis = zox::is_LinearEdge(entity) || zox::get_face_axis(ZOxFACE(entity), point, direction) ||
                       zox::get_edge_axis(ZOxEDGE(entity), point, direction);
  if (!hasAxis) return {};
  const auto axis = QNx::Make<QNxLine3>(part->GetFragment(), nullptr);
  QNx::Make<QNxAxisId>(part->GetFragment(), part->GetBody(entity), entity, axis, NamingVersion_LATEST());
  return axis;
}

UloRef<QNxGeometry3> PointOn(const UloRef<QNxPart>& part, const ZOxENTITY& entity, const WrgPoint3d& picked) {
  if (const ZOxFACE face(entity); face) {
    const auto point = QNx::Make<QNxPoint3>(part->GetFragment(), picked);
    QNx::Make<QNxFacePointId>(part->GetFragment(), part->GetBody(face), face, picked, point, NamingVersion_LATEST());
    return point;
  }
  const ZOxEDGE edge(entity);
  if (!edge) return {};
  const ZOxVERTEX start = zox::get_start_vertex(edge), end = zox::get_end_vertex(edge);
  const auto distance = [&](const WrgPoint3d& to) { return (to - picked).length(); };
  const double toStart = distance(zox::get_position(start)), toEnd = distance(zox::get_position(end)),
               toMiddle = distance(zox::edge_mid_position(edge));
  WrgPoint3d centre;
  WrgVector3d direction;
  // The centre has to be nearer than all three others. On a full circle of radius 5, a pick a
  // quarter turn from the start is 5 from the centre and about 7.07 from both start and middle, so
  // the centre wins, and it is returned as the axis.
  if (zox::get_edge_axis(edge, centre, direction) && distance(centre) < std::min({toStart, toMiddle, toEnd})) {
    return AxisOf(part, edge);
  }
  // At equal distance the middle is preferred to an end.
  if (toMiddle <= std::min(toStart, toEnd)) return MiddleOf(part, edge);
  return Of(part, toStart < toEnd ? start : end);
}

SmartPtr<GZxSelection> PickFor(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry) {
  // Empty when the geometry has no inputs or its first one is not such an id, as with work
  // geometry that stands for itself.
  const UloRef<QNxBrepId> id(geometry->Inputs().empty() ? nullptr : geometry->Inputs().front());
  if (id) {
    const SmartPtr<GZxSelection> pick = id->GetEntity() ? Picks::Of(part, id->GetEntity()) : nullptr;
    // An id for the middle of an edge finds the whole edge. The pick has to be turned into one of
    // the midpoint, or the point would come back as an edge.
    const auto* edge = UloRef<QNxEdgePointId>(id) ? dynamic_cast<const KVxEdgeSelection*>(pick.Get()) : nullptr;
    if (!edge) return pick;
    return new KVxEdgeMidpointSelection(edge->GetBodyNode(), edge->Edge(), edge->GetPath(),
                                        zox::edge_mid_position(edge->Edge()), {});
  }
  // Without a scene node the path stays empty, but the selection is still made.
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(geometry);
  const TQxScenePath path = node ? TQxScenePath::To(node) : TQxScenePath();
  if (const UloRef<QNxLine3> axis(geometry); axis) return new YLxWorkaxisSelection(axis, path);
  if (const UloRef<QNxPoint3> point(geometry); point) return new YLxWorkpointSelection(point, path, point->GetPoint());
  const UloRef<QNxPlane> plane(geometry);
  return plane ? new YLxWorkplaneSelection(plane, path, plane->GetPlane().pointOnPlane()) : nullptr;
}
}  // namespace FollowedGeometry
