#pragma once

#include <span>

#include "zo/OffsetBody.h"

namespace zox {

// The sides go round between two flat ends, and have sharp edges between splines, as those of a loft from a polygon to
// a circle. The kernel takes seconds to move such faces, or never comes back when the edges run out into the circle.
bool IsTube(const Topology& body, std::span<const double> distances);

// The same as OffsetBody for such a body. Its sides are computed point by point, and become splines.
HWxResult OffsetTube(FeatureId feature, const Topology& body, std::span<const double> distances, EOffset ids,
                     TopologyPtr& offset);

}  // namespace zox
