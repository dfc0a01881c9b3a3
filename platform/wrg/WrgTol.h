#pragma once

// How far two points, or two vectors, may differ and still count as equal.
struct WrgTol {
  double equalPoint = 1e-10;
  double equalVector = 1e-10;

  constexpr WrgTol() = default;
  constexpr explicit WrgTol(double both) : WrgTol(both, both) {}
  constexpr WrgTol(double point, double vector) : equalPoint(point), equalVector(vector) {}
};

// The tolerance of every comparison that names none. It stays far below the resolution of the modeler, which tells
// ends apart that differ here.
struct WrgContext {
  static inline WrgTol gTol;
};
