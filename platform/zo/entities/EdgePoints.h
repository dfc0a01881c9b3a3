#pragma once

#include <cstddef>
#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {

// Points at equal steps along an edge, with both of its ends; those of a closed edge are one point. None of an edge
// that is gone.
std::vector<WrgPoint3d> points_along_edge(const ZOxEDGE& edge, std::size_t count);

// The point at a share of the range of the edge's parameter, from its start to its end
WrgPoint3d PointOnEdge(const Topology& body, std::uint32_t edge, double share);
WrgPoint3d PointAtVertex(const Topology& body, std::uint32_t vertex);
// PointOnEdge by a handle; the origin for an edge that is gone. edge_rel_param goes back: it answers the share at the
// point of the edge next to the given one.
WrgPoint3d edge_rel_param_position(const ZOxEDGE& edge, double share);
double edge_rel_param(const ZOxEDGE& edge, const WrgPoint3d& point);

}  // namespace zox
