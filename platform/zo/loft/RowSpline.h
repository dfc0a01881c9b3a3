#pragma once

#include <array>
#include <functional>
#include <vector>

namespace zox {

// Numbers that are computed alike, such as the poles of a section, each as x·w, y·w, z·w and w
using Row = std::vector<double>;

// A curve through rows. A knot stands in the list as often as it counts.
struct RowSpline {
  int degree = 1;
  std::vector<double> knots;
  std::vector<Row> poles;

  Row At(double place, int derivative = 0) const;
  double Start() const { return knots.front(); }
  double End() const { return knots.back(); }
};

// The derivatives at the first and at the last place. One gives degree 3, two give degree 5.
using RowEnds = std::array<std::vector<Row>, 2>;

// The curve through one row at each place, as smooth as can be. An end without derivatives is free: it goes on as the
// rows beside it do. Two rows with free ends are joined by a line.
RowSpline Through(const std::vector<double>& places, const std::vector<Row>& rows, RowEnds ends = {});
// Through one number at each place, never beyond two neighbours between them, and level where they go up and down. With
// isRound, it goes on from the last place as it began at the first.
RowSpline EvenlyThrough(const std::vector<double>& places, const std::vector<double>& numbers,
                        const std::array<bool, 2>& isLevel, bool isRound);
// Goes on from the last place as it began at the first, where it has the same row.
RowSpline RoundThrough(const std::vector<double>& places, const std::vector<Row>& rows);

// The poles of a spline of this form that follows a function, with these slopes at its ends when they are given.
std::vector<Row> PolesFor(int degree, const std::vector<double>& knots, const std::function<Row(double)>& valueAt,
                          const std::vector<Row>& slopes = {});

// The places, with so many steps from each to the next
std::vector<double> WithSteps(const std::vector<double>& places, int steps);
// The first two derivatives at 0 of a function that is known on one side of it. The step may be below zero.
std::array<Row, 2> SlopesOf(const std::function<Row(double)>& rowAt, double step);

// a + factor·b
Row Sum(Row a, const Row& b, double factor = 1);

}  // namespace zox
