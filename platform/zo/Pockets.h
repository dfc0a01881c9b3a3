#pragma once

#include <vector>

#include "zo/Topology.h"

// How the faces of a solid meet, and what they are part of: holes, pockets and bosses.
namespace zox {

enum class EMeeting : std::uint8_t { Smooth, Convex, Concave };
struct Meeting {
  EMeeting kind = EMeeting::Smooth;
  double angle = 0;  // between the normals of the two faces, where it is greatest
};
// The two faces beside an edge of a solid. Inside a KernelCall.
Meeting MeetingAt(const Topology& body, std::uint32_t edge);

// The whole pocket or boss that a face belongs to: a pocket has a convex rim and is concave within, a boss has it the
// other way round. None when either would reach a face that stays; there is a place for each face.
std::vector<std::uint32_t> PocketOrBossAt(const Topology& body, std::uint32_t face, const std::vector<bool>& stays);

}  // namespace zox
