#pragma once

#include "wrg/WrgMatrix3d.h"

// A plane with an origin and two axes; the XY plane by default.
class WrgPlane {
 public:
  WrgPlane() = default;
  WrgPlane(const WrgPoint3d& origin, const WrgVector3d& normal) { set(origin, normal); }
  WrgPlane(const WrgPoint3d& origin, const WrgVector3d& x, const WrgVector3d& y) : origin_(origin), x_(x), y_(y) {}

  // The axes follow from the normal alone.
  WrgPlane& set(const WrgPoint3d& origin, const WrgVector3d& normal) {
    origin_ = origin;
    x_ = normal.perpendicular();
    y_ = normal.normal().cross(x_);
    if (y_.dot(y_) == 0) y_ = WrgVector3d::kYAxis;
    return *this;
  }

  void getCoordSystem(WrgPoint3d& origin, WrgVector3d& x, WrgVector3d& y) const {
    origin = origin_;
    x = x_;
    y = y_;
  }
  WrgVector3d normal() const { return x_.cross(y_).normal(); }
  const WrgPoint3d& pointOnPlane() const { return origin_; }

  WrgPoint3d closestPointTo(const WrgPoint3d& p) const { return p - normal() * (p - origin_).dot(normal()); }
  // Exactly, to the last digit.
  bool operator==(const WrgPlane& p) const {
    const auto isSame = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
    return isSame(origin_, p.origin_) && isSame(x_, p.x_) && isSame(y_, p.y_);
  }
  double distanceTo(const WrgPoint3d& p) const { return std::abs((p - origin_).dot(normal())); }

  WrgPlane& transformBy(const WrgMatrix3d& m) { return *this = WrgPlane(m * origin_, m * x_, m * y_); }

 private:
  WrgPoint3d origin_;
  WrgVector3d x_ = WrgVector3d::kXAxis;
  WrgVector3d y_ = WrgVector3d::kYAxis;
};
