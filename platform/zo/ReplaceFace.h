#pragma once

#include "hwx/HWxResult.h"
#include "zo/Topology.h"

namespace zox {

// Puts a surface in the place of a flat face of a solid; the neighbours grow or shrink up to it. A sheet of one flat or
// round face counts without its bounds, any other must reach across. The face keeps its id.
HWxResult ReplaceFace(FeatureId feature, const Topology& body, EntityId face, const Topology& surface,
                      TopologyPtr& replaced);

}  // namespace zox
