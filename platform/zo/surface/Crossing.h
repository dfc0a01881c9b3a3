#pragma once

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Refuses a sheet whose faces touch or cross each other anywhere but at the edges and corners that they share. The
// kernel takes it for sound.
HWxResult RefuseCrossing(const Topology& sheet);

}  // namespace zox
