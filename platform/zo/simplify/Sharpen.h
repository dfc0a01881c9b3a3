#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/simplify/SmallFeatures.h"

namespace zox {

// Makes the body without some of its small features, each removal checked. What can't be removed soundly stays, and is
// counted in `left`.
HWxResult WithoutFeatures(FeatureName feature, const TopologyPtr& body, std::span<const SmallFeature> features,
                          TopologyPtr& simplified, std::size_t& left);

}  // namespace zox
