#pragma once

#include "zo/mesh/FitSurface.h"

namespace zox {

// Adds the edges of a closed border, whose points follow each other, on the surface on which they lie: lines and arcs
// where they are such, else splines. Only for use inside a KernelCall.
bool DrawBorder(const std::vector<gp_Pnt>& border, const FittedSurface& surface, double tolerance,
                TopTools_ListOfShape& edges);

}  // namespace zox
