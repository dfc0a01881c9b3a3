#pragma once

#include "hwx/HWxResult.h"
#include "wrg/BBox.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Topology.h"

namespace zox {

// The whole surface of a single face, as far as it matters for what lies in the box; a spline is made longer by the
// size of the box. Its seam is on the far side from the point, or what is cut there would come out in two.
HWxResult WholeSurface(FeatureName feature, const Topology& sheet, const BBox& around, const WrgPoint3d& seenFrom,
                       TopologyPtr& whole);
// Whether a single face stays in its surface when it is moved: a plane one anywhere in its plane, a round one about its
// axis.
bool StaysInSurface(const Topology& sheet, const WrgMatrix3d& move);

}  // namespace zox
