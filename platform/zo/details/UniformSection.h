#pragma once

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

// Makes a body longer or shorter at a plane. What lies in front of it, where the normal points, moves by the distance:
// away, and the section of the body fills the gap, or nearer, and a slice of that thickness is gone.
HWxResult UniformSection(FeatureName feature, const Topology& body, const WrgPoint3d& point, const WrgVector3d& normal,
                         double distance, TopologyPtr& made);

}  // namespace zox
