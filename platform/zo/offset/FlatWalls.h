#pragma once

#include <functional>
#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

bool AreFlat(const Topology& body, std::span<const FaceDistance> faces);

// Whether the thicker face would touch the wall of another one where their edge ends: the second face goes on there.
bool WallsTouch(const Topology& body, std::span<const FaceDistance> faces);

// Makes one wall of those on flat faces, each of which stands square on its own, and fills the gaps over the edges at
// which they part. `wall` makes a single one.
HWxResult JoinFlatWalls(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                        const std::function<HWxResult(const FaceDistance& face, TopologyPtr& made)>& wall,
                        TopologyPtr& made);

}  // namespace zox
