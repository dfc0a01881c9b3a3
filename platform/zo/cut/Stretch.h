#pragma once

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

class WrgMatrix3d;

namespace zox {

// Transforms a body like Transform, but may scale it by another factor along each axis. Names stay; flat faces stay
// flat, and what was round becomes a spline.
HWxResult Stretch(const Topology& body, const WrgMatrix3d& matrix, TopologyPtr& stretched);

}  // namespace zox
