#pragma once

#include <cstdint>
#include <vector>

#include "zo/body/Topology.h"
#include "zo/names/BlockMove.h"

namespace zox {

// A face by what tells it from others, for bodies whose names say nothing about each other.
struct FaceLook {
  SurfaceKind kind = SurfaceKind::Spline;
  gp_XYZ direction;               // the normal in its middle, or the axis of a round one
  gp_XYZ at;                      // a point of the plane or axis
  std::array<double, 2> radii{};  // and other lengths
  double angle = 0;               // of a cone
  bool isHollow = false;          // a round one that looks to its axis
  Sides box{};
  std::uint32_t lump = 0;
  std::vector<std::uint32_t> next;  // faces that it has an edge with

  bool IsRound() const;
  bool CanBe(const FaceLook& other) const;  // of one kind, and looks the same way
  bool HasSurfaceOf(const FaceLook& other) const;
  FaceLook Moved(const BlockMove& move) const;
};

std::vector<FaceLook> LooksOf(const Topology& body);

}  // namespace zox
