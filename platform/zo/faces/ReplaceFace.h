#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// Puts surfaces in the place of a flat face of a solid; the neighbours grow or shrink up to them. Of several the body
// keeps what lies below all, and each must bound it somewhere. A sheet of one face counts without its bounds, any other
// must reach across. The face keeps its name: it is then the first surface.
HWxResult ReplaceFace(FeatureName feature, const Topology& body, EntityName face, std::span<const TopologyPtr> surfaces,
                      TopologyPtr& replaced);

// Puts one plane in the place of several faces that lie side by side. They become one, the first.
HWxResult ReplaceTogether(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                          const TopologyPtr& surface, TopologyPtr& replaced);

// How far a surface lies from a flat face, anywhere over it; below 0: it doesn't reach across.
double DistanceOver(const Topology& body, EntityName face, const Topology& surface);

}  // namespace zox
