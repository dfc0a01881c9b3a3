#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Makes what a solid has round another one that lies within it and reaches the flat `open` faces, but touches nothing
// else. A cut would give the same, but takes the kernel from seconds to minutes where splines run beside each other.
// Refuses open faces with holes, and those that the inner solid leaves.
HWxResult WallsBetween(FeatureName feature, const Topology& outer, const Topology& inner,
                       std::span<const EntityName> open, TopologyPtr& walls);

}  // namespace zox
