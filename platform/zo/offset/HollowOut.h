#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

enum class EWallSide { Inside, Outside, Both };

// Leaves the walls of a solid body. It is open where faces are removed; without any the walls enclose a void. `own` are
// the thicknesses of single faces. The outer side of the walls keeps the names of the faces, the rim has the name of
// the removed face. `offset` makes the other side of the walls.
HWxResult HollowOut(FeatureName feature, const Topology& body, std::span<const EntityName> removed, double thickness,
                    std::span<const FaceDistance> own, EWallSide side, TopologyPtr& walls,
                    decltype(&OffsetBody) offset = &OffsetBody);

}  // namespace zox
