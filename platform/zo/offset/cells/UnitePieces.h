#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "zo/offset/cells/MovedFaces.h"

namespace zox {

// Pieces of one moved face that lie side by side in the border of a solid become one again. Edges that only run into a
// face go.
HWxResult UnitePieces(std::vector<MovedFace>& border);

}  // namespace zox
