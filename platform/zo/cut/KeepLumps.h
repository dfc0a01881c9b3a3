#pragma once

#include <functional>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

using FaceTest = std::function<bool(std::uint32_t face)>;  // asked with the index of a face

// Keeps the lumps of a body with a face that `in` accepts and none that `out` does. So a feature chooses what its tool
// was cut into.
HWxResult KeepLumps(FeatureName feature, const Topology& body, const FaceTest& in, const FaceTest& out,
                    TopologyPtr& kept);

}  // namespace zox
