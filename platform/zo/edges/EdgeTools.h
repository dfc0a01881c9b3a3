#pragma once

#include <span>

#include "zo/edges/BreakEdges.h"

namespace zox {

// Breaks straight edges between planes, and round ones between faces about one axis, by tools: takes one off a convex
// edge, and fills a concave one. It can do more than the kernel's own operation where a face beside them goes
// altogether, at their ends, and between faces that hardly bend. Refuses what is not that simple.
HWxResult BreakByTools(FeatureName feature, const Topology& body, std::span<const EdgePlaces> edges,
                       const EdgeBreaker& breaker, TopologyPtr& broken);

}  // namespace zox
