#pragma once

#include <span>
#include <vector>

#include "zo/wires/Wires.h"

namespace zox {

// Makes wires as JoinEdges does, of edges that were picked by these names: one for each. What is made of the wires
// comes from what people know the edges by, see zo/body/Parts.h.
HWxResult JoinPicked(FeatureName feature, std::span<const EdgeOf> edges, std::span<const EntityName> names,
                     std::vector<TopologyPtr>& wires);

}  // namespace zox
