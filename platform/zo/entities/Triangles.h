#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

struct Triangle {
  std::array<WrgPoint3d, 3> corners;  // counterclockwise for one who sees the face from outside
  std::uint32_t face;                 // its place among the body's
};

// Divides the faces of a body into triangles, for whoever draws or prints it. Their corners lie on the body, and in
// between they are no farther from it than the distance; neighbours turn by no more than the angle, in radians. Fails
// when a face can't be divided, with those of all others.
HWxResult Triangulate(const Topology& body, double distance, double angle, std::vector<Triangle>& triangles);

}  // namespace zox
