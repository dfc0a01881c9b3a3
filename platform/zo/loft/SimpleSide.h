#pragma once

#include "zo/loft/Lofting.h"
#include "zo/loft/Skin.h"

namespace zox {

// Finds the cylinder, cone or torus that a side between arcs is. Whatever is done with the body later is quicker and
// more exact on it than on a spline.
LoftSide::Simple FindSimple(const Lofting& lofting, std::size_t side, const Handle(Geom_BSplineSurface) & spline);

}  // namespace zox
