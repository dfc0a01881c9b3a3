#pragma once

#include <cstddef>
#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {

// At equal steps along an edge, with both of its ends; those of a closed edge are one point. None of an edge that is
// gone.
std::vector<WrgPoint3d> points_along_edge(const ZOxEDGE& edge, std::size_t count);

// At a share of the range of its parameter, from its start to its end.
WrgPoint3d PointOnEdge(const Topology& body, std::uint32_t edge, double share);
WrgPoint3d PointAtVertex(const Topology& body, std::uint32_t vertex);
// The same for an edge that is gone: the origin. Back from a point: that of the edge next to it.
WrgPoint3d edge_rel_param_position(const ZOxEDGE& edge, double share);
double edge_rel_param(const ZOxEDGE& edge, const WrgPoint3d& point);

}  // namespace zox
