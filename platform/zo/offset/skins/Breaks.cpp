/*
 * Keeps the knots of a spline as two lists of equal length, rising places and how often each
 * counts. Both ends count kDegree + 1 times, and Flat writes every knot out that often.
 */
#include "zo/offset/skins/Breaks.h"

#include <algorithm>

namespace zox {

Breaks::Breaks(double from, double to, int degree, const TColStd_Array1OfReal& knots,
               const TColStd_Array1OfInteger& multiplicities)
    : Breaks(from, to) {
  for (int i = knots.Lower(); i <= knots.Upper(); ++i) {
    // One derivative less than before stays continuous: a simple knot of a cubic has two, so here
    // it counts 5 + 1 - 3 + 1 = 4 times, which leaves one.
    if (knots(i) > from && knots(i) < to)
      Add(knots(i), std::clamp(kDegree + 1 - degree + multiplicities(i), 1, kDegree));
  }
}

void Breaks::Add(double place, int repeats) {
  const double least = 1e-6 * (at.back() - at.front());
  const auto next = std::ranges::lower_bound(at, place);
  if (next == at.begin() || next == at.end() || *next - place < least || place - *(next - 1) < least) return;
  // This goes first, for inserting into at makes next invalid.
  times.insert(times.begin() + (next - at.begin()), repeats);
  at.insert(next, place);
}

Breaks Breaks::Finer(int steps) const {
  Breaks finer = *this;
  finer.at.clear(), finer.times.clear();
  const double least = 1e-4 * (at.back() - at.front());  // shorter ones are fine enough
  for (std::size_t i = 0; i + 1 < at.size(); ++i) {
    const int count = at[i + 1] - at[i] < least ? 1 : steps;
    for (int step = 0; step < count; ++step) {
      finer.at.push_back(at[i] + step * (at[i + 1] - at[i]) / count);
      // Only the old knot keeps its count; those put between are simple.
      finer.times.push_back(step ? 1 : times[i]);
    }
  }
  finer.at.push_back(at.back()), finer.times.push_back(times.back());
  return finer;
}

std::vector<double> Breaks::Flat() const {
  std::vector<double> flat;
  for (std::size_t i = 0; i < at.size(); ++i) flat.insert(flat.end(), static_cast<std::size_t>(times[i]), at[i]);
  return flat;
}

}  // namespace zox
