#pragma once

#include <Geom_BSplineSurface.hxx>
#include <vector>

#include "zo/loft/Outline.h"
#include "zo/loft/RowSpline.h"

namespace zox {

// A side of a loft between two corners. Across the loft it is a spline of the same form everywhere, from 0 to 1.
struct Band {
  int degree = 1;
  std::vector<double> knots;  // of that form
  std::vector<Row> rows;      // the poles on each section
  RowSpline along;            // the poles on the way

  std::size_t Poles() const { return rows.front().size() / 4; }
  // The curve across the loft: x·w, y·w, z·w and w from 0 to 1
  RowSpline CurveOf(const Row& row) const;
  // How much of a function from 0 to 1 with these slopes at its ends goes to each pole, so that what is added to the
  // row by these shares has exactly the slopes.
  std::vector<double> Shares(const Row& row, const std::function<double(double)>& valueAt,
                             const std::array<double, 2>& slopes) const;
  // The shares for a function that is 0 at both ends, with slopes of 0, and a second derivative of 1 at one of them.
  std::vector<double> BendShares(const Row& row, bool atEnd) const;
  // The surface of the side: its first parameter runs across the loft, the second along it.
  Handle(Geom_BSplineSurface) Surface() const;
};

// The point that a row of x·w, y·w, z·w and w stands for, and the way in which it goes on when the row does
gp_Pnt PointOf(const double* row);
gp_Vec SlopeOf(const double* row, const double* slope);

// The demands that bands have to meet
struct BandForm {
  bool isFine = false;   // can follow curves that the sections don't have
  bool isPlain = false;  // has no weights, where it goes on smoothly in the next band
  bool isFree = false;   // runs from section to section, nothing else leads it
};
// Makes the sides of a loft, one of each row of stretches that belong together. A null outline is a point.
std::vector<Band> MakeBands(const std::vector<const Outline*>& outlines, const BandForm& form);

}  // namespace zox
