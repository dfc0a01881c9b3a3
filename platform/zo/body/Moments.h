#pragma once

#include <TopoDS_Face.hxx>
#include <array>
#include <gp_Pnt.hxx>

namespace zox {

// The integrals of 1, x, y, z, xx, yy, zz, xy, yz and zx
using Integrals = std::array<double, 10>;

struct Moments {
  Integrals area{}, space{};
};

// Adds the integrals over a face and over the space between it and a point, from which x, y and z count. The spaces of the
// faces around a solid are together the solid, and below zero when the faces look into it.
void AddMoments(const TopoDS_Face& face, const gp_Pnt& about, Moments& moments);

// The area of all faces of the shape
double AreaOf(const TopoDS_Shape& shape);
double VolumeIn(const TopoDS_Shape& shape);

}  // namespace zox
