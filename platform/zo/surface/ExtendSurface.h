#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// The length by which a sheet grows, and the way in which the new part ends
struct Extension {
  double distance = 0;
  TopologyPtr goal = nullptr;  // in place of a distance: a sheet or body where the surface ends
  bool followsEdges = true;    // at its ends the new part goes on with the edges that are there; else it ends square
};

// Lets a sheet grow over some of its free edges, as the surface goes on there; where that is not known, straight on.
// Faces that stay on one flat or round surface keep their names. Fails with E_NoEffect when the surface doesn't reach
// the goal, and with E_BadInput for an edge between two faces.
HWxResult ExtendSurface(FeatureName feature, const Topology& sheet, std::span<const EntityName> edges,
                        const Extension& extension, TopologyPtr& extended);

}  // namespace zox
