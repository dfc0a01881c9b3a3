#pragma once

#include <array>
#include <cmath>
#include <span>

#include "wrg/WrgPoint3d.h"

// 4 x 4 transform of column vectors: in A * B * p, B acts first. The translation is the last column.
class WrgMatrix3d {
 public:
  constexpr WrgMatrix3d() : rows_{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}} {}
  // Row by row.
  constexpr explicit WrgMatrix3d(std::span<const double, 16> values) {
    for (std::size_t i = 0; i < 16; ++i) rows_[i / 4][i % 4] = values[i];
  }
  // Takes the world's axes to these.
  constexpr WrgMatrix3d(const WrgPoint3d& origin, const WrgVector3d& x, const WrgVector3d& y, const WrgVector3d& z)
      : rows_{{{x.x, y.x, z.x, origin.x}, {x.y, y.y, z.y, origin.y}, {x.z, y.z, z.z, origin.z}, {0, 0, 0, 1}}} {}

  static constexpr WrgMatrix3d translation(const WrgVector3d& by) {
    return {WrgPoint3d() + by, WrgVector3d::kXAxis, WrgVector3d::kYAxis, WrgVector3d::kZAxis};
  }
  static constexpr WrgMatrix3d scaling(double factor, const WrgPoint3d& centre = {}) {
    return {centre - centre.asVector() * factor, WrgVector3d::kXAxis * factor, WrgVector3d::kYAxis * factor,
            WrgVector3d::kZAxis * factor};
  }
  static WrgMatrix3d rotation(double angle, const WrgVector3d& axis, const WrgPoint3d& centre = {});

  constexpr double operator()(std::size_t row, std::size_t column) const { return rows_[row][column]; }
  constexpr double& operator()(std::size_t row, std::size_t column) { return rows_[row][column]; }

  constexpr WrgMatrix3d operator*(const WrgMatrix3d& m) const;
  constexpr WrgVector3d operator*(const WrgVector3d& v) const {
    return column(0) * v.x + column(1) * v.y + column(2) * v.z;
  }
  constexpr WrgPoint3d operator*(const WrgPoint3d& p) const {
    return WrgPoint3d() + (*this * p.asVector() + column(3));
  }
  // The identity when there is none.
  constexpr WrgMatrix3d inverse() const;

  constexpr void getCoordSystem(WrgPoint3d& origin, WrgVector3d& x, WrgVector3d& y, WrgVector3d& z) const {
    origin = WrgPoint3d() + column(3);
    x = column(0);
    y = column(1);
    z = column(2);
  }
  // Afterwards m acts last.
  constexpr WrgMatrix3d& preMultBy(const WrgMatrix3d& m) { return *this = m * *this; }
  WrgMatrix3d& setToRotation(double angle, const WrgVector3d& axis, const WrgPoint3d& centre = {}) {
    return *this = rotation(angle, axis, centre);
  }

  bool isEqualTo(const WrgMatrix3d& m, const WrgTol& tol = WrgContext::gTol) const;
  bool operator==(const WrgMatrix3d& m) const { return isEqualTo(m); }

 private:
  constexpr WrgVector3d column(std::size_t i) const { return {rows_[0][i], rows_[1][i], rows_[2][i]}; }

  std::array<std::array<double, 4>, 4> rows_{};
};

constexpr WrgMatrix3d WrgMatrix3d::operator*(const WrgMatrix3d& m) const {
  WrgMatrix3d product;
  for (std::size_t row = 0; row < 4; ++row) {
    for (std::size_t column = 0; column < 4; ++column) {
      double sum = 0;
      for (std::size_t i = 0; i < 4; ++i) sum += rows_[row][i] * m.rows_[i][column];
      product.rows_[row][column] = sum;
    }
  }
  return product;
}

constexpr WrgMatrix3d WrgMatrix3d::inverse() const {
  const WrgVector3d x = column(0), y = column(1), z = column(2);
  const double volume = x.dot(y.cross(z));
  if (volume == 0) return {};
  // The rows of the inverse are at right angles to the two other columns.
  const WrgVector3d a = y.cross(z) / volume, b = z.cross(x) / volume, c = x.cross(y) / volume;
  const WrgVector3d back = -column(3);
  return {WrgPoint3d(a.dot(back), b.dot(back), c.dot(back)), {a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}};
}

inline WrgMatrix3d WrgMatrix3d::rotation(double angle, const WrgVector3d& axis, const WrgPoint3d& centre) {
  const WrgVector3d u = axis.normal();
  if (u.dot(u) == 0) return {};
  const double c = std::cos(angle), s = std::sin(angle);
  const auto turned = [&](const WrgVector3d& v) { return v * c + u.cross(v) * s + u * (u.dot(v) * (1 - c)); };
  return {centre - turned(centre.asVector()), turned(WrgVector3d::kXAxis), turned(WrgVector3d::kYAxis),
          turned(WrgVector3d::kZAxis)};
}

inline bool WrgMatrix3d::isEqualTo(const WrgMatrix3d& m, const WrgTol& tol) const {
  for (std::size_t i = 0; i < 4; ++i) {
    const double allowed = i == 3 ? tol.equalPoint : tol.equalVector;
    if (!((column(i) - m.column(i)).length() <= allowed)) return false;
  }
  return true;
}

inline WrgMatrix3d WrgVector3d::rotateTo(const WrgVector3d& v) const {
  const WrgVector3d axis = cross(v);
  return WrgMatrix3d::rotation(angleTo(v), axis.length() > 1e-12 * length() * v.length() ? axis : perpendicular());
}
