#pragma once

#include <gp_Pln.hxx>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/wires/Outlines.h"

namespace zox {

// An area within outlines, with the number that names it
struct Area {
  TopoDS_Face face;
  std::size_t wire = 0;  // its outline, by the place among all
  std::uint32_t number = 0;
};

// Finds the areas that the outlines enclose. Only for use inside a KernelCall.
HWxResult FindAreas(const Outlines& outlines, const gp_Pln& plane, std::vector<Area>& areas);
// Whether each outline of an area keeps clear of itself. That takes long where there are thousands of edges: who makes
// a body with flat ends looks only when that isn't sound.
HWxResult CheckCrossings(const TopoDS_Face& area);

// The plane in which a wire lies, if there is one.
HWxResult FindPlane(const Topology& wire, gp_Pln& plane);
// The plane with its normal towards this side.
gp_Pln Facing(const gp_Pln& plane, const gp_Vec& side);

}  // namespace zox
