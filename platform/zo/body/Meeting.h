#pragma once

#include <vector>

#include "zo/body/Topology.h"

namespace zox {

enum class EMeeting : std::uint8_t { Smooth, Convex, Concave };
struct Meeting {
  EMeeting kind = EMeeting::Smooth;
  double angle = 0;  // between the normals of the two faces, where it is greatest
};
// How the two faces beside an edge meet, those of a sheet, too. Inside a KernelCall.
Meeting MeetingAt(const Topology& body, std::uint32_t edge);

// An edge of a face, and the face behind it
struct Border {
  std::uint32_t edge, face;
};
std::vector<Border> BordersOf(const Topology& body, std::uint32_t face);

}  // namespace zox
