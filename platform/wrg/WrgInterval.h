#pragma once

// Range of a curve parameter; the tolerance widens the test on both sides.
struct WrgInterval {
  double lower = 0;
  double upper = 0;
  double tolerance = 1e-12;

  constexpr double length() const { return upper - lower; }
  constexpr bool contains(double value) const { return lower - tolerance <= value && value <= upper + tolerance; }
};
