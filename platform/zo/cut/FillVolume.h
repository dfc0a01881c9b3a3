#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

enum class ELimitSide { Any, Front, Back };

// A body that bounds a volume
struct VolumeLimit {
  TopologyPtr body;                   // a sheet or a solid
  ELimitSide side = ELimitSide::Any;  // where the volume lies; of a solid any side means the outside
};

// The volume that the limits enclose, as one body: unite it with a body to fill, subtract it to drain. Fails with
// E_NoEffect when the region is open.
HWxResult FillVolume(FeatureName feature, std::span<const VolumeLimit> limits, TopologyPtr& volume);

}  // namespace zox
