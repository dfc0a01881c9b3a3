#pragma once

#include <algorithm>
#include <array>
#include <gp_XYZ.hxx>
#include <span>
#include <vector>

#include "zo/loft/Band.h"

namespace zox {

struct Range {
  double from = 1e100, to = -1e100;

  void Add(const Range& other) { from = std::min(from, other.from), to = std::max(to, other.to); }
  bool Meets(const Range& other, double gap = 0) const { return from <= other.to + gap && other.from <= to + gap; }
  double Length() const { return to - from; }
};

// A box along the axes
class Extent {
 public:
  Extent() = default;
  explicit Extent(std::span<const gp_XYZ> points);

  void Add(const Extent& other);
  bool Meets(const Extent& other) const;
  double Size() const;

 private:
  std::array<Range, 3> ranges_;
};

// A cone of directions: all up to an angle from its axis
struct Cone {
  gp_XYZ axis;
  double angle;

  static Cone Around(std::vector<gp_XYZ> ways);  // the directions may have any length
  Cone With(const Cone& other) const;
  double AngleWith(const Cone& other) const;  // the angle of a cone around both
};

// A part of the sides of a loft, for the search where they cross: a spline, or several of them. What is said of it
// holds between its poles, too.
class SidePiece {
 public:
  static SidePiece Whole(const Band& band, std::size_t place);  // `place`: the number of the band round the section
  SidePiece(const SidePiece& one, const SidePiece& other);      // both together, without poles

  // The two halves of a spline, cut across the way in which it bends more, or else is longer: a sharp bend becomes few
  // long pieces.
  std::array<SidePiece, 2> Halves() const;

  const Range& Across() const { return across_; }
  const Range& Along() const { return along_; }
  const Extent& Box() const { return box_; }
  const Cone& Ways() const { return ways_; }  // of the curves along the loft
  const Cone& Normals() const { return normals_; }
  const std::vector<gp_XYZ>& Points() const { return points_; }  // the poles; none for several splines
  // How far the spline is at most from the two triangles between its corners
  double Bend() const { return bend_; }
  std::array<gp_XYZ, 4> Corners() const;

 private:
  using Pole = std::array<double, 4>;  // x·w, y·w, z·w and w
  struct Knots {
    std::size_t degree;
    std::vector<double> values;  // each as often as it counts

    std::size_t Poles() const { return values.size() - degree - 1; }
    double PlaceOf(std::size_t pole) const;  // the parameter from 0 to 1 where the pole counts most
    Range All() const { return {values.front(), values.back()}; }
  };
  struct Cut;

  SidePiece(Knots across, Knots along, std::vector<Pole> poles);
  const gp_XYZ& At(std::size_t u, std::size_t v) const { return points_[v * width_ + u]; }
  void FindWays();
  void FindBend();

  Knots round_, on_;
  std::size_t width_ = 0, length_ = 0;  // in poles
  std::vector<Pole> poles_;
  Range across_, along_;
  std::vector<gp_XYZ> points_;
  Extent box_;
  Cone ways_{}, normals_{};
  double bend_ = 0;
};

}  // namespace zox
