#pragma once

#include <array>
#include <vector>

#include "zo/loft/Band.h"
#include "zo/loft/RailWay.h"

namespace zox {

// A line through all sections that leads the sides of a loft
struct Rail {
  RailWay way;
  std::size_t corner = 0;  // the corner of the sections through which it runs
  std::size_t index = 0;   // among the rails as they were given
};

// The sides as they are without rails, as far as FollowRails needs to know
struct Unled {
  std::vector<double> places;    // of the sections
  std::size_t known = 0;         // a section that is no point
  bool isRing = false;           // the sides go round each section and meet again
  bool isClosed = false;         // they go on from the last section to the first
  std::array<bool, 2> isHeld{};  // whether they set out from the first, and arrive at the last section as they have to
};

// Moves the sides so that they pass the rails, which come in the order of their corners. What lies between two goes
// with both, the more with the nearer one; what has no rail on one side goes with the next. The sections stay.
HWxResult FollowRails(const std::vector<Rail>& rails, const Unled& unled, std::vector<Band>& bands);

}  // namespace zox
