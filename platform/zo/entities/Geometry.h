#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Reach.h"
#include "zo/handles/ZOxENTITY.h"

// Questions about the geometry of entities. A null or vanished entity gives false, zero or the origin.
namespace zox {

// Points closer than this are one for the modeler; the tolerance of fitted curves.
constexpr double get_resabs() { return kNearest; }
constexpr double get_resfit() { return 1e-3; }

bool is_PlanarFace(const ZOxENTITY& face);
bool is_CylindricalFace(const ZOxENTITY& face);
bool is_ConicalFace(const ZOxENTITY& face);
bool is_SphericalFace(const ZOxENTITY& face);
bool is_ToroidalFace(const ZOxENTITY& face);
bool is_SplineFace(const ZOxENTITY& face);  // all others

bool is_LinearEdge(const ZOxENTITY& edge);
bool is_CircularEdge(const ZOxENTITY& edge);
bool is_EllipticalEdge(const ZOxENTITY& edge);  // circles too
bool is_IntcurveEdge(const ZOxENTITY& edge);    // all others
bool is_ClosedCurveEdge(const ZOxENTITY& edge);

double edge_length(const ZOxEDGE& edge);
double face_area(const ZOxFACE& face);
WrgPoint3d edge_start_position(const ZOxEDGE& edge);
WrgPoint3d edge_end_position(const ZOxEDGE& edge);
WrgPoint3d edge_mid_position(const ZOxEDGE& edge);

// The normal, outwards, at the point of the face that is next to the given one
WrgVector3d face_normal(const ZOxFACE& face, const WrgPoint3d& point);
WrgPoint3d plane_point(const ZOxFACE& face);
WrgVector3d plane_normal(const ZOxFACE& face);
// The axis of a cylinder, cone, torus or any other face of revolution; false for the rest, whose axis stays as it was.
bool get_face_axis(const ZOxFACE& face, WrgPoint3d& point, WrgVector3d& direction);
// The axis of a circle or an ellipse: through its centre, upright on it
bool get_edge_axis(const ZOxEDGE& edge, WrgPoint3d& centre, WrgVector3d& direction);

// A point on the entity by which it can be picked: inside a face also when it has holes.
WrgPoint3d average_point(const ZOxENTITY& entity);
inline WrgPoint3d average_point_on_face(const ZOxFACE& face) { return average_point(face); }

HWxResult entity_point_distance(const ZOxENTITY& entity, const WrgPoint3d& point, WrgPoint3d& closest,
                                double& distance);

// The face, edge or vertex of that kind at a point, as people write points; null when there is none. A loop is told by
// a point of its face, and one of several by a point on it.
ZOxENTITY entity_at(const std::vector<ZOxBODY>& bodies, EntityKind kind, const WrgPoint3d& point);

WrgPoint3d get_centroid_box(const ZOxENTITY& entity);  // the centre of its box
WrgPoint3d get_centroid_box(const std::vector<ZOxENTITY>& entities);

}  // namespace zox
