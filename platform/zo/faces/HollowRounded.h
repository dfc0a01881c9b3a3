#pragma once

#include "zo/offset/HollowOut.h"

namespace zox {

// Does as HollowOut, and also hollows solids with free-form corners between their fillets: the fillets are taken away,
// and come again on the other side of the walls with radii that fit. Behind one that is no wider than the wall is thick
// the edge stays sharp.
HWxResult HollowRounded(FeatureName feature, const Topology& body, std::span<const EntityName> removed,
                        double thickness, std::span<const FaceDistance> own, EWallSide side, TopologyPtr& walls);

}  // namespace zox
