#pragma once

#include <functional>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

using FaceTest = std::function<bool(std::uint32_t face)>;  // asked with the index of a face

// The lumps of a body with a face that `in` accepts and none that `out` does. What a tool was cut into is chosen so.
HWxResult KeepLumps(FeatureName feature, const Topology& body, const FaceTest& in, const FaceTest& out,
                    TopologyPtr& kept);

}  // namespace zox
