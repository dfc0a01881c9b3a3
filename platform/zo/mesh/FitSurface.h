#pragma once

#include <Geom_Surface.hxx>
#include <array>
#include <gp_Ax3.hxx>
#include <vector>

#include "zo/body/Kernel.h"

namespace zox {

// Triangles of a mesh that are to lie on one surface. Points that are equal are one.
struct Facets {
  std::vector<gp_Pnt> points;
  std::vector<std::array<std::uint32_t, 3>> corners;  // counter-clockwise seen from outside

  gp_Vec AreaAndNormal(std::size_t facet) const {  // its length is the area
    const auto& [a, b, c] = corners[facet];
    return gp_Vec(points[a], points[b]).Crossed(gp_Vec(points[a], points[c])) / 2;
  }
  gp_Pnt MiddleOf(std::size_t facet) const {
    const auto& [a, b, c] = corners[facet];
    return gp_Pnt((points[a].XYZ() + points[b].XYZ() + points[c].XYZ()) / 3);
  }
};

// A plane, cylinder, cone, sphere or torus about an axis.
struct FittedSurface {
  SurfaceKind kind = SurfaceKind::Plane;
  gp_Ax3 axes;        // a cone has its apex at their origin and opens along the axis
  double radius = 0;  // of a torus the large one
  double second = 0;  // the small radius of a torus, half the angle of a cone

  double Distance(const gp_Pnt& point) const;  // below zero inside
  gp_Vec Normal(const gp_Pnt& point) const;    // outwards, of length 1
  gp_Pnt2d Parameters(const gp_Pnt& point) const;
  Handle(Geom_Surface) Geometry() const;
};

// Finds the first of the kinds on which all points lie and whose normals the facets have; false when there is none.
// Kinds are those of ZOxSurfaceFromMesh.
bool FitSurface(const Facets& facets, std::uint32_t kinds, double tolerance, FittedSurface& surface);

}  // namespace zox
