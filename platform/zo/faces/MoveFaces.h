#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

class WrgMatrix3d;

namespace zox {

enum EMoveError : std::uint32_t {
  E_CannotMoveFace = 0xE00C0049,
  E_FaceLeftBehind = 0xE00C0054  // one beside it would have to go along
};

// Moves or turns faces of a solid, and their neighbours grow or shrink up to them. Whole holes, pockets and bosses go
// any way, and take their chamfers along; any other face goes where its neighbours lead it. Fillets beside the faces
// are made again.
HWxResult MoveFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                    const WrgMatrix3d& move, TopologyPtr& moved);

}  // namespace zox
