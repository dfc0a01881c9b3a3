#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// A round or chamfer by the names of its faces, which stay while others go.
struct SmallBlend {
  EntityName face = 0;
  EntityName sides[2] = {};
  bool isCut = true;
  double size = 0;
};
using SmallBlends = std::vector<SmallBlend>;

// The faces between blends on nearly all sides, which go with them. None is a side of a blend: that is the top of a
// boss.
std::vector<std::uint32_t> CornersBetween(const Topology& body, const SmallBlends& blends);

// Removes blends by growing their sides, flat faces and cylinders on one axis with them, until these meet. That needs
// no healing by the kernel, which takes a hundred times as long. The caller looks whether it came out soundly.
HWxResult GrowSides(FeatureName feature, const TopologyPtr& body, const SmallBlends& blends, TopologyPtr& made);

}  // namespace zox
