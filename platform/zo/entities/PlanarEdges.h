#pragma once

#include <vector>

#include "wrg/WrgPlane.h"
#include "zo/handles/ZOxENTITY.h"

// Questions about edges in one plane, as the border of a flat surface consists of them.
namespace zox {

bool is_planar(const ZOxEDGE& edge);  // also a straight one
// The plane in which all edges lie; false when they lie on one line, or in no plane.
bool edges_to_plane(const std::vector<ZOxEDGE>& edges, WrgPlane& plane);
bool is_edge_on_plane(const ZOxEDGE& edge, const WrgPlane& plane);
bool are_collinear(const ZOxEDGE& a, const ZOxEDGE& b);  // compares their middles

// Puts the edges one behind the other, and adds those that follow as long as just one edge of the body goes on in their
// plane. True when they come back to where they began.
bool GetChainedEdgesOnSamePlane(const std::vector<ZOxEDGE>& edges, std::vector<ZOxEDGE>& chain);

}  // namespace zox
