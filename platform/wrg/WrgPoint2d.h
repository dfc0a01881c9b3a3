#pragma once

#include <cmath>

#include "wrg/WrgTol.h"

struct WrgVector2d {
  double x = 0;
  double y = 0;

  double length() const { return std::hypot(x, y); }
};

struct WrgPoint2d {
  double x = 0;
  double y = 0;

  constexpr WrgVector2d operator-(const WrgPoint2d& p) const { return {x - p.x, y - p.y}; }
  constexpr WrgPoint2d operator+(const WrgVector2d& v) const { return {x + v.x, y + v.y}; }
  bool operator==(const WrgPoint2d& p) const { return (*this - p).length() <= WrgContext::gTol.equalPoint; }
};

// Transform of the plane: the images of both axes and of the origin.
struct WrgMatrix2d {
  WrgVector2d xAxis{1, 0};
  WrgVector2d yAxis{0, 1};
  WrgVector2d translation{0, 0};

  constexpr WrgVector2d operator*(const WrgVector2d& v) const {
    return {xAxis.x * v.x + yAxis.x * v.y, xAxis.y * v.x + yAxis.y * v.y};
  }
  constexpr WrgPoint2d operator*(const WrgPoint2d& p) const {
    return WrgPoint2d{translation.x, translation.y} + *this * WrgVector2d{p.x, p.y};
  }
  constexpr WrgMatrix2d operator*(const WrgMatrix2d& m) const {
    const WrgPoint2d moved = *this * WrgPoint2d{m.translation.x, m.translation.y};
    return {*this * m.xAxis, *this * m.yAxis, {moved.x, moved.y}};
  }
  // The identity when there is none.
  constexpr WrgMatrix2d inverse() const {
    const double area = xAxis.x * yAxis.y - xAxis.y * yAxis.x;
    if (area == 0) return {};
    WrgMatrix2d back{{yAxis.y / area, -xAxis.y / area}, {-yAxis.x / area, xAxis.x / area}, {}};
    back.translation = back * WrgVector2d{-translation.x, -translation.y};
    return back;
  }
};
