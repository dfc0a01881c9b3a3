#pragma once

#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <vector>

namespace zox {

// The knots of a spline of degree 5 that follows what was made of another one. Where the other has a knot it bends, and
// the new one may do so one derivative earlier.
struct Breaks {
  static constexpr int kDegree = 5;

  std::vector<double> at;
  std::vector<int> times;

  Breaks(double from, double to) : at{from, to}, times{kDegree + 1, kDegree + 1} {}
  Breaks(double from, double to, int degree, const TColStd_Array1OfReal& knots,
         const TColStd_Array1OfInteger& multiplicities);

  void Add(double place, int repeats);  // unless it lies at one of the others
  Breaks Finer(int steps) const;        // with so many spans in place of each
  std::vector<double> Flat() const;
  TColStd_Array1OfReal Knots() const { return TColStd_Array1OfReal(at.front(), 1, static_cast<int>(at.size())); }
  TColStd_Array1OfInteger Multiplicities() const {
    return TColStd_Array1OfInteger(times.front(), 1, static_cast<int>(times.size()));
  }
};

}  // namespace zox
