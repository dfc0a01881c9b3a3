#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Meeting.h"
#include "zo/body/Topology.h"

// What the faces of a solid are part of: holes, pockets and bosses.
namespace zox {

// The pocket or boss that a face belongs to: a pocket has a convex rim and is concave within, a boss has it the other
// way round. Nothing when it reaches a face that stays; there is a place for each face.
std::vector<std::uint32_t> PartWithin(const Topology& body, std::uint32_t face, EMeeting rim,
                                      const std::vector<bool>& stays);

// Pockets and bosses by themselves; either may have no faces.
struct SetAside {
  TopologyPtr pockets, bosses;
  FeatureName skin = 0;  // names what they have of the healed body: its face x is Mix(skin, x) there
};
// Takes pockets and bosses aside: what a body has and lacks beside one from which they were healed away. PutBack gives
// them back to that.
HWxResult TakeAside(FeatureName feature, const Topology& body, const Topology& healed, SetAside& parts);
HWxResult PutBack(FeatureName feature, const Topology& healed, const SetAside& parts, TopologyPtr& whole);

}  // namespace zox
