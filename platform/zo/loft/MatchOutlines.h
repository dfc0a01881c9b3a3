#pragma once

#include <gp_Ax3.hxx>
#include <span>

#include "hwx/HWxResult.h"
#include "zo/loft/Outline.h"

namespace zox {

// Points that belong together, one on each outline
using MappedPoints = std::vector<gp_Pnt>;

// Makes the outlines run the same way from starts that belong together, and gives them equally many stretches: each
// corner finds its like on the others. The frames tell how each lies: its way through the loft, and the side that
// stays where it is; without them they follow from the outlines. With `isClosed` the last meets the first.
HWxResult MatchOutlines(std::vector<Outline>& outlines, std::span<const gp_Ax3> frames,
                        std::span<const MappedPoints> mapping, bool isClosed);

}  // namespace zox
