#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/Topology.h"

namespace zox {

// Joins sheets along edges that are no farther apart than the tolerance. What encloses a volume becomes a solid, unless
// the result is to stay a sheet. All faces keep their ids.
HWxResult Stitch(FeatureId feature, std::span<const TopologyPtr> sheets, double tolerance, bool staysSheet,
                 TopologyPtr& stitched);

}  // namespace zox
