#pragma once

#include <array>
#include <vector>

#include "zo/surface/Strips.h"

namespace zox {

// A strip that lies on the surface of the face beside its edge
struct NaturalStrip {
  StripEdge edge;
  TopoDS_Face face;
  std::array<gp_Pnt, 3> far;  // on its far edge
};

// Makes strips as the surfaces go on past edges that lie on their parameter lines: the rims of a tube, the borders of a
// spline patch. Where two strips of a face meet, one of them fills the corner. Other edges, those of flat faces, and
// those that would leave a corner open are left to MakeStrips. Fails where a surface has no room for its strip.
HWxResult MakeNaturalStrips(const Topology& sheet, std::span<const StripEdge> edges, double width,
                            std::vector<NaturalStrip>& strips, std::vector<StripEdge>& left);

}  // namespace zox
