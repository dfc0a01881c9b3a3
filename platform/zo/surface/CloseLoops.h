#pragma once

#include <cstdint>
#include <functional>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Closes holes in a sheet: its faces grow over those that the test accepts, by the index of the loop. Only holes that
// border on nothing else can be closed.
HWxResult CloseLoops(FeatureName feature, const Topology& sheet, const std::function<bool(std::uint32_t)>& test,
                     TopologyPtr& closed);

}  // namespace zox
