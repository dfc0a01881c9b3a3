/*
 * Turns a picked edge, face, line or plane into a direction of length 1, reversed on request. Work
 * geometry is tried before the entity.
 */
#include "qn/sketch/QNxDirection.h"

#include "zo/entities/Geometry.h"

static WrgVector3d AlongEntity(const ZOxENTITY& entity) {
  // The straight way between the ends counts, even when the edge is curved.
  if (const ZOxEDGE edge(entity); edge) return zox::edge_end_position(edge) - zox::edge_start_position(edge);
  const ZOxFACE face(entity);
  if (zox::is_PlanarFace(face)) return zox::plane_normal(face);
  WrgPoint3d point;
  WrgVector3d axis;
  zox::get_face_axis(face, point, axis);
  return axis;
}

WrgVector3d QNxDirection::GetDirection(bool flip) const {
  WrgVector3d along;
  if (const UloRef<QNxLine3> line(geometry_); line) {
    along = line->GetDirection();
  } else if (const UloRef<QNxPlane> plane(geometry_); plane) {
    along = plane->GetPlane().normal();
  } else if (entity_) {
    along = AlongEntity(entity_);
  }
  return along.normal() * (flip ? -1 : 1);
}
