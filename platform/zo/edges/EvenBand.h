#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

enum EEvenBandError : std::uint32_t { E_CannotBeEven = 0xE00C004A };

// Gives a fillet of one radius another surface. It keeps the width, but has the curvature of the faces beside it where
// it meets them. Its faces go on smoothly in each other, and end at flat faces square to them, or go round.
HWxResult MakeBandEven(FeatureName feature, const std::vector<EntityName>& band, double radius, TopologyPtr& body);

}  // namespace zox
