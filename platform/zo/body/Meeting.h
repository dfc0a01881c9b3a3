#pragma once

#include "zo/body/Topology.h"

namespace zox {

enum class EMeeting : std::uint8_t { Smooth, Convex, Concave };
struct Meeting {
  EMeeting kind = EMeeting::Smooth;
  double angle = 0;  // between the normals of the two faces, where it is greatest
};
// How the two faces beside an edge meet, those of a sheet, too. Inside a KernelCall.
Meeting MeetingAt(const Topology& body, std::uint32_t edge);

}  // namespace zox
