#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Edges bevelled alike, by their places in the body. Those in which they go on smoothly are bevelled, too.
struct ChamferEdges {
  std::vector<std::uint32_t> edges;
  double distance = 0;              // from the edge, on both faces or on the one named
  double other = 0;                 // on the other face; 0: the same
  double angle = 0;                 // in place of `other`: between the named face and the new one
  EntityName face = 0;              // beside all edges; needed where the sides differ
  std::vector<EntityName> names{};  // by which the edges were picked, if they were
};

HWxResult Chamfer(FeatureName feature, const Topology& body, std::span<const ChamferEdges> sets, TopologyPtr& bevelled);

}  // namespace zox
