#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {

// Removes faces, and their neighbours close the gap: holes and bosses end, notches and fillets heal. Fails when the
// neighbours don't meet, when a boss goes but not the cavity that reaches into it from below, and when a cavity beside
// them would be filled.
enum ERemoveFacesError : std::uint32_t { E_CavityBehind = 0xE00C0070, E_FillsCavity = 0xE00C0071 };
HWxResult RemoveFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                      TopologyPtr& healed);

// Removes faces in place, also of several bodies. Without faces nothing happens; after a failure all bodies are as they
// were.
HWxResult remove_faces(const std::vector<ZOxFACE>& faces);

}  // namespace zox
