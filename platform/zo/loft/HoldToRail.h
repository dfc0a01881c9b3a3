#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/loft/Band.h"
#include "zo/loft/Loft.h"

namespace zox {

// The border of a side that runs along a rail, with the faces beside that
struct HeldBorder {
  const LoftCondition& condition;
  const std::vector<double>& places;  // of the sections
  bool isLast;                        // of the side: the border where its curves end
  bool bends;                         // it sets out as it should, and is to bend as the faces do
};
// Turns a side along its border, so that it goes on smoothly with the faces beside the rail there. At the sections it
// stays as it is: refuses those that leave the faces with a bend.
HWxResult HoldToRail(const HeldBorder& border, Band& band);

}  // namespace zox
