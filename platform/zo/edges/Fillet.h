#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// The radius at a place of an edge, for a fillet that changes along it
struct RadiusAt {
  double share = 0;  // of the way along the edge, from its start
  double radius = 0;
};

// Edges rounded alike, by their places in the body. Those in which they go on smoothly are rounded, too.
struct FilletEdges {
  std::vector<std::uint32_t> edges;
  double radius = 0;
  // In place of one radius: one that changes along a single edge, evenly between the places given. The first and the
  // last one count as far as the ends of the edge, and for what follows it smoothly.
  std::vector<RadiusAt> radii{};
  bool isEven = false;              // with one radius: the curvature doesn't jump beside the fillet
  std::vector<EntityName> names{};  // by which the edges were picked, if they were
};

// Rounds edges of a solid, or between faces of a sheet, also past holes, pockets and bosses. An edge may be named again
// in a later set: that has the radius that counts for it.
HWxResult Fillet(FeatureName feature, const Topology& body, std::span<const FilletEdges> sets, TopologyPtr& rounded);

}  // namespace zox
