#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Joins sheets along edges that are no farther apart than the tolerance. What encloses a volume becomes a solid, unless
// the result is to stay a sheet. All faces keep their names.
HWxResult Stitch(FeatureName feature, std::span<const TopologyPtr> sheets, double tolerance, bool staysSheet,
                 TopologyPtr& stitched);

// Whether the sheets enclose a volume without a gap.
bool CloseToSolid(std::span<const TopologyPtr> sheets, double tolerance);

// Two edges that run side by side, but too far apart to be joined.
struct OpenPair {
  EntityName first = 0;
  EntityName second = 0;
  double gap = 0;
};
// Finds the open pairs among the free edges of a stitched body, each edge once; the smallest gaps come first.
HWxResult FindOpenPairs(const Topology& stitched, std::vector<OpenPair>& pairs);

}  // namespace zox
