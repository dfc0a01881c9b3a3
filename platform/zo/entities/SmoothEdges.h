#pragma once

#include <vector>

#include "wrg/WrgPlane.h"
#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

// Questions about how edges run, and where faces go on smoothly over them. A null or vanished entity gives false, zero
// or nothing.
namespace zox {

bool is_blend_smooth(const ZOxEDGE& edge);  // its faces meet without a bend
bool is_no_merge_entity(const ZOxENTITY& entity);
// Appends the faces that are reached over smooth edges, each once, and answers how many there are with the first one.
int find_tangent_faces(const ZOxFACE& face, std::vector<ZOxFACE>& faces, bool = true);
// The edge and those in which it goes on without a bend; none for a smooth edge.
std::vector<ZOxEDGE> find_face_taper_smooth_edge_seq(const ZOxEDGE& edge);

// A coedge for each edge, all on the same side of the chains that these form: that of the first edge's first coedge,
// or of its second. Null where nothing is on that side.
std::vector<ZOxCOEDGE> coedges_on_one_side(const std::vector<ZOxEDGE>& edges, bool second);

WrgVector3d edge_start_direction(const ZOxEDGE& edge);
// The middle of an edge as its face runs along it: the face is on the left for one who has its normal pointing up.
WrgPoint3d coedge_mid_position(const ZOxCOEDGE& coedge);
WrgVector3d coedge_mid_direction(const ZOxCOEDGE& coedge);
WrgVector3d coedge_mid_normal(const ZOxCOEDGE& coedge);

// The distance to the line, circle or other curve of the edge, also beyond its ends
double curve_point_distance(const ZOxEDGE& edge, const WrgPoint3d& point);
// The middle of the first edge in which the face meets a plane; false when it doesn't.
bool find_plane_section(const ZOxFACE& face, const WrgPlane& plane, WrgPoint3d& middle);

}  // namespace zox
