#pragma once

#include "hwx/HWxResult.h"
#include "zo/loft/Band.h"
#include "zo/loft/Loft.h"

namespace zox {

// The first or the last section, and what the sides have to hold to there
struct TakeoffPlace {
  const LoftCondition& condition;
  const std::vector<Band>& bands;
  std::size_t section;  // its number among the rows of the bands
  bool isLast;
  const Outline* outline;  // null at a point
  gp_Vec normal;           // of the section, along the loft
};

// The derivatives with which the sides set out from a section, or arrive there: a list for each band, with the
// direction and, when the sides are to be smooth, how that bends.
using Takeoff = std::vector<std::vector<Row>>;
HWxResult FindTakeoff(const TakeoffPlace& place, Takeoff& takeoff);

}  // namespace zox
