#pragma once

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Subtracts a solid that lies in another one and at most reaches its faces. Combine would look for faces to unite:
// there are none, and the kernel doesn't come back from some round ones.
HWxResult TakeOut(FeatureName feature, const Topology& blank, const TopologyPtr& tool, TopologyPtr& left);

}  // namespace zox
