#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/Loft.h"
#include "zo/loft/Band.h"

namespace zox {

// Turns a side along its border, so that it goes on smoothly with the faces beside the rail there. At the sections it
// stays as it is: refuses those that leave the faces with a bend. Places are those of the sections.
HWxResult HoldToRail(const LoftCondition& condition, const std::vector<double>& places, bool isLast, Band& band);

}  // namespace zox
