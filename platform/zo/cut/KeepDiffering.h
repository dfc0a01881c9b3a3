#pragma once

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Leaves of two solids what lies in a box around all edges that only one of them has; null where that is nothing. To
// compare bodies that are nearly alike takes the kernel as long as they are large.
HWxResult KeepDiffering(FeatureName feature, TopologyPtr& one, TopologyPtr& other);

}  // namespace zox
