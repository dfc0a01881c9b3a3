#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

// Moves faces of a solid along their normals, outwards by positive distances; their neighbours grow or shrink with
// them. A hole grows by a negative distance. A face may run into others and go past them. `numbersFaces` is for
// features of earlier releases: where faces have to move one after the other, their number is in the names of their new
// walls.
HWxResult OffsetFaces(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                      TopologyPtr& moved, bool numbersFaces = false);

// Moves a flat face alone: between its neighbours where they stand upright, and away from those in which it goes on
// smoothly, from which a step then parts it.
HWxResult LiftFlatFace(FeatureName feature, const Topology& body, const FaceDistance& face, TopologyPtr& lifted);

// Whether a face has gone out at the far end and taken all between with it, so that only what stood on that is left. A
// pocket or boss that goes through a plate leaves a hole in the far side instead.
bool LeaveOthersAlone(const Topology& before, std::span<const FaceDistance> faces, const Topology& moved);

}  // namespace zox
