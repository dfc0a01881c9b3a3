#pragma once

#include <algorithm>
#include <gp_Pln.hxx>
#include <span>

#include "zo/offset/skins/MovedSurface.h"

namespace zox {

// How far moved faces may miss each other beside an edge or at a corner: no less than they did before.
inline double SkinPrecision(double tolerance) { return std::clamp(tolerance, 5e-6, 2e-5); }

// A place on a surface that moves step by step towards a point
struct Foot {
  Foot(const MovedSurface& surface, const gp_Pnt2d& at) : surface(&surface), at(at), place(surface.At(at)) {}

  gp_Vec Normal() const { return place.Normal().Normalized(); }
  void StepTo(const gp_Pnt& point, double share = 1);
  bool IsBelow(const gp_Pnt& point, double precision);  // goes there, too, and answers whether it lies on the point

  const MovedSurface* surface;
  gp_Pnt2d at;
  MovedSurface::Place place;
};

// Finds where three surfaces meet, or two and a plane; the first one when they are on a share of their way.
bool MeetAt(double share, std::span<Foot> feet, const gp_Pln* across, gp_Pnt& point);
bool Meet(std::span<Foot> feet, const gp_Pln* across, gp_Pnt& point);

}  // namespace zox
