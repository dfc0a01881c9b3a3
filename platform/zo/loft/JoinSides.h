#pragma once

#include <vector>

#include "zo/loft/Skin.h"

namespace zox {

// Joins neighbouring sides into one where they go on smoothly over the whole of their border.
void JoinSmoothSides(std::vector<LoftSide>& sides);

}  // namespace zox
