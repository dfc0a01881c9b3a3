#pragma once

#include <algorithm>
#include <cfloat>

#include "wrg/WrgMatrix3d.h"

// Box along the axes; empty by default.
class BBox {
 public:
  constexpr BBox() = default;
  // The box between two opposite corners, in any order.
  constexpr BBox(const WrgPoint3d& a, const WrgPoint3d& b) {
    AddPoint(a);
    AddPoint(b);
  }

  constexpr const WrgPoint3d& Min() const { return min_; }
  constexpr const WrgPoint3d& Max() const { return max_; }
  constexpr bool IsEmpty() const { return min_.x > max_.x; }

  constexpr void AddPoint(const WrgPoint3d& p) {
    min_ = {std::min(min_.x, p.x), std::min(min_.y, p.y), std::min(min_.z, p.z)};
    max_ = {std::max(max_.x, p.x), std::max(max_.y, p.y), std::max(max_.z, p.z)};
  }
  constexpr void AddBox(const BBox& box) {
    if (box.IsEmpty()) return;
    AddPoint(box.min_);
    AddPoint(box.max_);
  }

  // Box of the eight moved corners.
  constexpr BBox TransformedBy(const WrgMatrix3d& m) const {
    BBox moved;
    for (int corner = 0; !IsEmpty() && corner < 8; ++corner) {
      moved.AddPoint(
          m * WrgPoint3d(corner & 1 ? max_.x : min_.x, corner & 2 ? max_.y : min_.y, corner & 4 ? max_.z : min_.z));
    }
    return moved;
  }
  constexpr BBox GrownBy(double by) const {
    return IsEmpty() ? *this : BBox(min_ - WrgVector3d(by, by, by), max_ + WrgVector3d(by, by, by));
  }
  constexpr bool Contains(const WrgPoint3d& p) const {
    return min_.x <= p.x && p.x <= max_.x && min_.y <= p.y && p.y <= max_.y && min_.z <= p.z && p.z <= max_.z;
  }

  constexpr bool Overlaps(const BBox& other) const {  // not when they only touch
    return min_.x < other.max_.x && other.min_.x < max_.x && min_.y < other.max_.y && other.min_.y < max_.y &&
           min_.z < other.max_.z && other.min_.z < max_.z;
  }

  bool operator==(const BBox&) const = default;

 private:
  WrgPoint3d min_{DBL_MAX, DBL_MAX, DBL_MAX};
  WrgPoint3d max_{-DBL_MAX, -DBL_MAX, -DBL_MAX};
};
