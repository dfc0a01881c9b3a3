#pragma once

#include <vector>

#include "zo/loft/Skin.h"

namespace zox {

// Makes one side of neighbours that go on smoothly over the whole of their border.
void JoinSmoothSides(std::vector<LoftSide>& sides);

}  // namespace zox
