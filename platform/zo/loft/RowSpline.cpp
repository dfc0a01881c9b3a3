/*
 * Builds splines whose poles are rows of numbers, with one knot list for all columns. Through and
 * PolesFor collect Demands, one for each pole, and solve them as a linear system; EvenlyThrough
 * writes its poles down directly from slopes that it picks. RoundThrough builds trial curves with
 * Through, measures with At how their ends disagree, and corrects the slope. At skips degree + 1
 * knots at each end when it looks for a span, so the lists have to repeat their end knots that
 * often.
 */
#include "zo/loft/RowSpline.h"

#include <BSplCLib.hxx>
#include <Standard_ConstructionError.hxx>
#include <algorithm>
#include <numeric>

namespace zox {
namespace {

// Collects the values and derivatives that a spline is to take.
class Demands {
 public:
  void Add(double place, int derivative, const Row& row) {
    places_.push_back(place);
    orders_.push_back(derivative);
    values_.insert(values_.end(), row.begin(), row.end());
  }

  // The solver works in place: values_ goes in as demands and comes out as poles, so this can run
  // only once. There have to be as many demands as poles, which is knots.size() - degree - 1.
  std::vector<Row> Solve(int degree, const std::vector<double>& knots) {
    const auto count = static_cast<int>(places_.size()), dimension = static_cast<int>(values_.size()) / count;
    int problem = 0;
    BSplCLib::Interpolate(degree, TColStd_Array1OfReal(knots.front(), 1, static_cast<int>(knots.size())),
                          TColStd_Array1OfReal(places_.front(), 1, count),
                          TColStd_Array1OfInteger(orders_.front(), 1, count), dimension, values_.front(), problem);
    if (problem) throw Standard_ConstructionError("no spline takes these values");
    std::vector<Row> poles;
    for (auto at = values_.begin(); at != values_.end(); at += dimension) poles.emplace_back(at, at + dimension);
    return poles;
  }

 private:
  std::vector<double> places_, values_;
  std::vector<int> orders_;
};

// The slope at a free end: that of the parabola through the three rows next to it, or of a line when there are two.
Row FreeSlope(const std::vector<double>& places, const std::vector<Row>& rows, bool atEnd) {
  const auto at = [&](std::size_t i) { return atEnd ? rows.size() - 1 - i : i; };
  const auto slope = [&](std::size_t i) {
    const double apart = places[at(i + 1)] - places[at(i)];
    return Sum(Row(rows[0].size()), Sum(rows[at(i + 1)], rows[at(i)], -1), 1 / apart);
  };
  const Row first = slope(0);
  if (rows.size() == 2) return first;
  // For places 0, 1, 2 with rows 0, 1, 4 the slopes are 1 and 3 and the share is 0.5, so the start
  // gets 1 - 0.5 * 2 = 0, as a square has there. At the far end numerator and denominator both
  // change sign, so the same formula serves.
  const double share = (places[at(1)] - places[at(0)]) / (places[at(2)] - places[at(0)]);
  return Sum(first, Sum(slope(1), first, -1), -share);
}

}  // namespace

Row Sum(Row a, const Row& b, double factor) {
  for (std::size_t i = 0; i < a.size(); ++i) a[i] += factor * b[i];
  return a;
}

Row RowSpline::At(double place, int derivative) const {
  const std::size_t order = static_cast<std::size_t>(degree), taken = static_cast<std::size_t>(derivative);
  if (taken > order) return Row(poles.front().size());
  // A place outside the knots falls into the first or last span, whose polynomial simply goes on.
  // The end place itself also belongs to the last span.
  const auto inside = knots.end() - degree - 1;
  const auto next = std::upper_bound(knots.begin() + degree + 1, inside, place);
  const std::size_t span = static_cast<std::size_t>(next - knots.begin()) - 1;
  std::vector<Row> rows(poles.begin() + static_cast<std::ptrdiff_t>(span - order),
                        poles.begin() + static_cast<std::ptrdiff_t>(span + 1));
  // Each step leaves one row less, first of differences, then of means.
  for (std::size_t step = 1; step <= order; ++step) {
    for (std::size_t i = 0; i + step <= order; ++i) {
      const double from = knots[span - order + step + i], to = knots[span + 1 + i];
      if (step <= taken) {
        const double factor = static_cast<double>(order - step + 1) / (to - from);
        // The rows are overwritten in rising order, since row i needs row i + 1 as the step before
        // left it.
        for (std::size_t n = 0; n < rows[i].size(); ++n) rows[i][n] = (rows[i + 1][n] - rows[i][n]) * factor;
      } else {
        const double share = (place - from) / (to - from);
        for (std::size_t n = 0; n < rows[i].size(); ++n) rows[i][n] += (rows[i + 1][n] - rows[i][n]) * share;
      }
    }
  }
  return rows.front();
}

RowSpline Through(const std::vector<double>& places, const std::vector<Row>& rows, RowEnds ends) {
  if (rows.size() > 2 || !ends[0].empty() || !ends[1].empty()) {
    const std::size_t most = std::max({ends[0].size(), ends[1].size(), std::size_t{1}});
    for (const bool isLast : {false, true}) {
      if (ends[isLast].empty()) ends[isLast] = {FreeSlope(places, rows, isLast)};
      // The degree follows from one count for both ends, so the shorter list is filled up with
      // zeros: a free end opposite one with two derivatives gets a second derivative of 0.
      ends[isLast].resize(most, Row(rows[0].size()));
    }
  }
  const auto derivatives = static_cast<int>(ends[0].size());
  // Five places with a slope at each end give degree 3 and 4 + 3 + 4 = 11 knots, hence 7 poles for
  // 5 rows and 2 slopes.
  const std::size_t atEnd = 2 + 2 * ends[0].size();
  RowSpline spline{1 + 2 * derivatives, std::vector<double>(atEnd, places.front()), {}};
  spline.knots.insert(spline.knots.end(), places.begin() + 1, places.end() - 1);
  spline.knots.insert(spline.knots.end(), atEnd, places.back());
  Demands demands;
  demands.Add(places.front(), 0, rows.front());
  for (int i = 0; i < derivatives; ++i) demands.Add(places.front(), i + 1, ends[0][static_cast<std::size_t>(i)]);
  for (std::size_t i = 1; i + 1 < rows.size(); ++i) demands.Add(places[i], 0, rows[i]);
  // The highest derivative comes first here, so that each demand stands at the number of a pole it
  // depends on and the diagonal of the matrix stays filled.
  for (int i = derivatives; i-- > 0;) demands.Add(places.back(), i + 1, ends[1][static_cast<std::size_t>(i)]);
  demands.Add(places.back(), 0, rows.back());
  spline.poles = demands.Solve(spline.degree, spline.knots);
  return spline;
}

RowSpline EvenlyThrough(const std::vector<double>& places, const std::vector<double>& numbers,
                        const std::array<bool, 2>& isLevel, bool isRound) {
  const std::size_t spans = places.size() - 1;
  const auto length = [&](std::size_t span) { return places[span + 1] - places[span]; };
  const auto rise = [&](std::size_t span) { return (numbers[span + 1] - numbers[span]) / length(span); };
  // The mean that is nearer to the smaller rise, weighted by the lengths: no cubic with it overshoots.
  const auto between = [&](std::size_t before, std::size_t after) {
    const double a = rise(before), b = rise(after);
    if (a * b <= 0) return 0.0;
    // Equal lengths of 1 with rises of 1 and 3 give 6 / (3 / 1 + 3 / 3) = 1.5. A rise of 0 has
    // already returned above, so neither division meets a zero.
    const double near = 2 * length(after) + length(before), far = length(after) + 2 * length(before);
    return (near + far) / (near / a + far / b);
  };
  const auto atEnd = [&](std::size_t end, std::size_t next) {
    const double a = rise(end), b = rise(next);
    // With equal lengths, rises of 1 and 4 give 1 - 1.5 = -0.5, which becomes 0 because it runs
    // against the first rise. Rises of 1 and -5 give 4, which is cut to 3, the steepest slope at
    // which a cubic surely doesn't turn back.
    const double free = a + (a - b) * length(end) / (length(end) + length(next));
    if (free * a <= 0) return 0.0;
    return a * b <= 0 && std::abs(free) > 3 * std::abs(a) ? 3 * a : free;
  };
  std::vector<double> slopes(spans + 1);
  for (std::size_t i = 1; i < spans; ++i) slopes[i] = between(i - 1, i);
  if (isRound) {
    slopes.front() = slopes.back() = between(spans - 1, 0);
  } else {
    slopes.front() = isLevel[0] ? 0 : spans == 1 ? rise(0) : atEnd(0, 1);
    slopes.back() = isLevel[1] ? 0 : spans == 1 ? rise(0) : atEnd(spans - 1, spans - 2);
  }
  RowSpline spline{3, std::vector<double>(4, places.front()), {{numbers.front()}}};
  for (std::size_t span = 0; span < spans; ++span) {
    // Each span is a cubic whose inner poles lie a third of its length from its ends, along the
    // slopes. The number between two spans needs no pole of its own: at a double knot it lies on
    // the line between the poles beside it.
    const double third = length(span) / 3;
    spline.poles.push_back({numbers[span] + slopes[span] * third});
    spline.poles.push_back({numbers[span + 1] - slopes[span + 1] * third});
    spline.knots.insert(spline.knots.end(), 2, places[span + 1]);
  }
  spline.poles.push_back({numbers.back()});
  spline.knots.insert(spline.knots.end(), 2, places.back());
  return spline;
}

// The second derivatives at both ends agree for one slope, for they depend on it evenly.
RowSpline RoundThrough(const std::vector<double>& places, const std::vector<Row>& rows) {
  const auto step = [&](const RowSpline& spline) {
    return Sum(spline.At(places.back(), 2), spline.At(places.front(), 2), -1);
  };
  const Row none(rows.front().size());
  const Row flat = step(Through(places, rows, {{{none}, {none}}}));
  // Rows of zero leave only the effect of a slope of 1, which is the same for all columns, so one
  // column is enough. Over a single span of length 1 it is 12, so a disagreement of 6 is undone by
  // a slope of -0.5.
  const double steep = step(Through(places, std::vector<Row>(rows.size(), Row{0}), {{{Row{1}}, {Row{1}}}})).front();
  const Row slope = Sum(none, flat, -1 / steep);
  return Through(places, rows, {{{slope}, {slope}}});
}

std::vector<double> WithSteps(const std::vector<double>& places, int steps) {
  std::vector<double> all;
  for (std::size_t i = 0; i + 1 < places.size(); ++i) {
    for (int step = 0; step < steps; ++step) all.push_back(places[i] + step * (places[i + 1] - places[i]) / steps);
  }
  all.push_back(places.back());
  return all;
}

std::array<Row, 2> SlopesOf(const std::function<Row(double)>& rowAt, double step) {
  const std::array<Row, 4> rows = {rowAt(0), rowAt(step), rowAt(2 * step), rowAt(3 * step)};
  const auto sum = [&](const std::array<double, 4>& factors, double by) {
    Row total(rows[0].size());
    for (std::size_t i = 0; i < 4; ++i) total = Sum(total, rows[i], factors[i] / by);
    return total;
  };
  // Both formulas are exact for cubics: rows 0, 1, 4, 9 at a step of 1 give 0 and 2, the
  // derivatives of a square at 0. A step below zero turns the sign of the first divisor only, as
  // it should for rows on the other side.
  return {sum({-11, 18, -9, 2}, 6 * step), sum({2, -5, 4, -1}, step * step)};
}

std::vector<Row> PolesFor(int degree, const std::vector<double>& knots, const std::function<Row(double)>& valueAt,
                          const std::vector<Row>& slopes) {
  const auto last = knots.end() - degree;
  Demands demands;
  for (auto first = knots.begin() + 1; first != last; ++first) {
    const double place = std::accumulate(first, first + degree, 0.0) / degree;  // where the pole counts most
    const bool isSecond = first == knots.begin() + 2, isLastButOne = first + 2 == last;
    // Degree 3 from 0 to 1 without inner knots has its poles at 0, 1/3, 2/3 and 1. The slopes take
    // the turns of the values at 1/3 and 2/3 instead of being added, so the number of demands
    // still equals that of the poles.
    if (!slopes.empty() && (isSecond || isLastButOne)) {
      demands.Add(isSecond ? knots.front() : knots.back(), 1, slopes[isSecond ? 0 : 1]);
    } else {
      demands.Add(std::clamp(place, knots.front(), knots.back()), 0, valueAt(place));
    }
  }
  return demands.Solve(degree, knots);
}

}  // namespace zox
