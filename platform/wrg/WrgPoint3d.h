#pragma once

#include "wrg/WrgVector3d.h"

struct WrgPoint3d {
  double x = 0;
  double y = 0;
  double z = 0;

  static const WrgPoint3d kOrigin;

  constexpr WrgPoint3d() = default;
  constexpr WrgPoint3d(double px, double py, double pz) : x(px), y(py), z(pz) {}

  constexpr WrgVector3d operator-(const WrgPoint3d& p) const { return {x - p.x, y - p.y, z - p.z}; }
  constexpr WrgPoint3d operator+(const WrgVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr WrgPoint3d operator-(const WrgVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr WrgVector3d asVector() const { return {x, y, z}; }

  double distanceTo(const WrgPoint3d& p) const { return (*this - p).length(); }
  bool isEqualTo(const WrgPoint3d& p, const WrgTol& tol = WrgContext::gTol) const {
    return distanceTo(p) <= tol.equalPoint;
  }
  bool operator==(const WrgPoint3d& p) const { return isEqualTo(p); }
};

inline constexpr WrgPoint3d WrgPoint3d::kOrigin{};
