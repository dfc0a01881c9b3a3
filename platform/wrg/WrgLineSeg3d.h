#pragma once

#include <algorithm>
#include <optional>

#include "wrg/WrgPlane.h"

// An unbounded line; a zero direction leaves only the point.
struct WrgLine3d {
  WrgPoint3d point;
  WrgVector3d direction;

  WrgPoint3d closestPointTo(const WrgPoint3d& p) const {
    const WrgVector3d unit = direction.normal();
    return point + unit * (p - point).dot(unit);
  }
};

class WrgLineSeg3d {
 public:
  WrgLineSeg3d(const WrgPoint3d& start, const WrgPoint3d& end) : start_(start), end_(end) {}

  const WrgPoint3d& startPoint() const { return start_; }
  const WrgPoint3d& endPoint() const { return end_; }
  WrgPoint3d midPoint() const { return start_ + (end_ - start_) / 2; }

  WrgPoint3d closestPointTo(const WrgPoint3d& p) const {
    const WrgVector3d whole = end_ - start_;
    const double square = whole.dot(whole);
    return square > 0 ? start_ + whole * std::clamp((p - start_).dot(whole) / square, 0.0, 1.0) : start_;
  }
  bool isOn(const WrgPoint3d& p, const WrgTol& tol = WrgContext::gTol) const {
    return closestPointTo(p).isEqualTo(p, tol);
  }

  // The point of this segment at which it meets the line; none when they stay further apart than the tolerance, nor
  // when they are parallel.
  std::optional<WrgPoint3d> intersectWith(const WrgLine3d& line, const WrgTol& tol = WrgContext::gTol) const {
    const WrgVector3d whole = end_ - start_;
    const WrgVector3d across = whole.cross(line.direction);
    if (whole.isParallelTo(line.direction) || across.dot(across) == 0) return std::nullopt;
    const double at = (line.point - start_).cross(line.direction).dot(across) / across.dot(across);
    const WrgPoint3d met = start_ + whole * std::clamp(at, 0.0, 1.0);
    if (!met.isEqualTo(line.closestPointTo(met), tol)) return std::nullopt;
    return met;
  }

 private:
  WrgPoint3d start_;
  WrgPoint3d end_;
};

// An arc that starts in the start direction and turns counter-clockwise about the normal of its plane, which two
// vectors span.
struct WrgCircArc3d {
  WrgPoint3d centre;
  WrgVector3d planeX;
  WrgVector3d planeY;
  double radius;
  WrgVector3d startDirection;
  double angle;

  WrgPoint3d startPoint() const { return centre + startDirection.normal() * radius; }
  WrgPoint3d endPoint() const { return WrgMatrix3d::rotation(angle, planeX.cross(planeY), centre) * startPoint(); }
};
