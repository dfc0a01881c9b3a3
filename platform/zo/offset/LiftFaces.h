#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

// Moves faces of a sheet along their normals. Upright faces close the gaps to the faces that stay. All old faces keep
// their names.
HWxResult LiftFaces(FeatureName feature, const Topology& sheet, std::span<const FaceDistance> faces,
                    TopologyPtr& lifted);

}  // namespace zox
