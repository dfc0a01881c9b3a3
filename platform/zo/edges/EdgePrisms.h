#pragma once

#include <span>

#include "zo/edges/BreakEdges.h"

namespace zox {

// Breaks straight edges between planes where a face beside them goes altogether, which is more than the kernel's own
// operation can do: takes a prism off a convex edge, and fills a concave one. Refuses what is not that simple.
HWxResult BreakByPrisms(FeatureName feature, const Topology& body, std::span<const EdgePlaces> edges,
                        const EdgeBreaker& breaker, TopologyPtr& broken);

}  // namespace zox
