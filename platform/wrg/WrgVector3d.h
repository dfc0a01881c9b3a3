#pragma once

#include <algorithm>
#include <cmath>

#include "wrg/WrgTol.h"

class WrgMatrix3d;

struct WrgVector3d {
  double x = 0;
  double y = 0;
  double z = 0;

  static const WrgVector3d kXAxis;
  static const WrgVector3d kYAxis;
  static const WrgVector3d kZAxis;

  constexpr WrgVector3d() = default;
  constexpr WrgVector3d(double vx, double vy, double vz) : x(vx), y(vy), z(vz) {}

  constexpr WrgVector3d operator-() const { return {-x, -y, -z}; }
  constexpr WrgVector3d operator+(const WrgVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr WrgVector3d operator-(const WrgVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr WrgVector3d operator*(double f) const { return {x * f, y * f, z * f}; }
  constexpr WrgVector3d operator/(double f) const { return {x / f, y / f, z / f}; }
  friend constexpr WrgVector3d operator*(double f, const WrgVector3d& v) { return v * f; }

  constexpr double dot(const WrgVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
  constexpr WrgVector3d cross(const WrgVector3d& v) const {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }
  double length() const { return std::hypot(x, y, z); }

  // Unit vector; zero when this one is shorter than the tolerance.
  WrgVector3d normal(const WrgTol& tol = WrgContext::gTol) const {
    const double size = length();
    return size > tol.equalVector ? *this / size : WrgVector3d();
  }
  // A unit vector at a right angle, always the same for the same direction; the X axis for the Z axis.
  WrgVector3d perpendicular() const;

  bool isEqualTo(const WrgVector3d& v, const WrgTol& tol = WrgContext::gTol) const {
    return (*this - v).length() <= tol.equalVector;
  }
  bool operator==(const WrgVector3d& v) const { return isEqualTo(v); }
  // Either direction counts; nothing is parallel to a zero vector.
  bool isParallelTo(const WrgVector3d& v, const WrgTol& tol = WrgContext::gTol) const {
    const WrgVector3d a = normal(tol);
    const WrgVector3d b = v.normal(tol);
    return a.dot(a) > 0 && b.dot(b) > 0 && a.cross(b).length() <= tol.equalVector;
  }

  // The angle between two vectors, in [0, pi].
  double angleTo(const WrgVector3d& v) const { return std::atan2(cross(v).length(), dot(v)); }
  // The angle from this vector to v in [0, 2 pi), counter-clockwise about the second vector.
  double angleTo(const WrgVector3d& v, const WrgVector3d& about) const;
  // Turns this direction onto the other.
  WrgMatrix3d rotateTo(const WrgVector3d& v) const;
};

inline constexpr WrgVector3d WrgVector3d::kXAxis{1, 0, 0};
inline constexpr WrgVector3d WrgVector3d::kYAxis{0, 1, 0};
inline constexpr WrgVector3d WrgVector3d::kZAxis{0, 0, 1};

inline WrgVector3d WrgVector3d::perpendicular() const {
  const WrgVector3d unit = normal();
  const bool nearZ = std::abs(unit.x) < 1.0 / 64 && std::abs(unit.y) < 1.0 / 64;
  const WrgVector3d side = (nearZ ? kYAxis : kZAxis).cross(unit).normal();
  return side.dot(side) > 0 ? side : kXAxis;
}

inline double WrgVector3d::angleTo(const WrgVector3d& v, const WrgVector3d& about) const {
  constexpr double fullTurn = 6.283185307179586476925286766559;
  const double angle = angleTo(v);
  if (cross(v).dot(about) >= 0) return angle;
  return angle > 0 ? std::min(fullTurn - angle, std::nextafter(fullTurn, 0.0)) : 0;
}
