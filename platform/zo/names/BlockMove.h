#pragma once

#include <array>
#include <gp_XYZ.hxx>
#include <vector>

namespace zox {

// Lowest x, y and z, then the highest
using Sides = std::array<double, 6>;
double SizeOf(const Sides& box, int axis);
double Diagonal(const Sides& box);
bool AreEqual(const Sides& a, const Sides& b);
// What two boxes have in common, as a share of both together: 0 when they are apart, 1 when they are equal. Directions
// in which both are flat don't count.
double Common(const Sides& a, const Sides& b);

// A turn by right angles or a mirroring, then a scaling, then a shift
struct BlockMove {
  std::array<int, 3> axes{0, 1, 2};  // from which each coordinate comes
  gp_XYZ signs{1, 1, 1}, shift{0, 0, 0};
  double scale = 1;

  gp_XYZ Turned(const gp_XYZ& way) const;
  gp_XYZ operator()(const gp_XYZ& point) const { return Turned(point) * scale + shift; }
  gp_XYZ Back(const gp_XYZ& point) const;
  Sides operator()(const Sides& box) const;
  bool IsMirroring() const;
};

// All that bring one box to a corner of the other, or to all corners.
std::vector<BlockMove> MovesBetween(const Sides& from, const Sides& to);

}  // namespace zox
