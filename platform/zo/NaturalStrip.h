#pragma once

#include <array>
#include <optional>

#include "zo/Kernel.h"

namespace zox {

// How a surface goes on past an edge that lies on one of its parameter lines: the rim of a tube, the border of a spline
// patch. Flat surfaces are left to MakeStrips.
struct NaturalStrip {
  TopoDS_Face face;
  std::array<gp_Pnt, 3> far;  // on its far edge

  // None when the edge lies otherwise. A null face: the surface has no room there.
  static std::optional<NaturalStrip> Make(const TopoDS_Edge& edge, const TopoDS_Face& face, double width);
};

}  // namespace zox
