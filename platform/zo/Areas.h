#pragma once

#include <gp_Pln.hxx>
#include <span>
#include <vector>

#include "zo/Kernel.h"

namespace zox {

struct Area {
  TopoDS_Face face;
  std::size_t wire = 0;  // its outline, by the place among the wires
};

// The areas within closed wires of one plane. A wire inside another one is a hole in its area, one inside that an area
// again. Inside a KernelCall.
HWxResult FindAreas(std::span<const TopologyPtr> wires, const gp_Pln& plane, std::vector<Area>& areas);

// The plane in which a wire lies, if there is one.
HWxResult FindPlane(const Topology& wire, gp_Pln& plane);
// The plane with its normal towards this side.
gp_Pln Facing(const gp_Pln& plane, const gp_Vec& side);

}  // namespace zox
