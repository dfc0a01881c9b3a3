/*
 * Maps places of a loft to points on a line, by way of a rising cubic from place to length.
 * PassThrough has to succeed first, since it may turn the line and fills the lists that LengthAt
 * reads. Both the point and the slope at a place are then taken through LengthAt.
 */
#include "zo/loft/RailWay.h"

#include <algorithm>
#include <cmath>

#include "zo/loft/Loft.h"
#include "zo/loft/PlacesInOrder.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\RailWay"};
constexpr double kMiss = 1e-4;

}  // namespace

HWxResult RailWay::PassThrough(const std::vector<gp_Pnt>& points, const std::vector<double>& places, bool isClosed) {
  const auto find = [&](const Outline& line) {
    std::vector<double> lengths;
    for (const gp_Pnt& point : points) {
      double gap;
      lengths.push_back(line.NearestTo(point, gap));
      // PlacesInOrder takes an empty list as out of order, so one point farther off than kMiss
      // rules the line out.
      if (gap > kMiss) return std::vector<double>();
    }
    return lengths;
  };
  lengths_ = PlacesInOrder(line_, isClosed, find);
  if (lengths_.empty()) return Fail(E_LoftRails, 33);

  // The slopes of a curve through the lengths that never runs back
  places_ = places;
  const std::size_t last = places.size() - 1;
  std::vector<double> steep;
  for (std::size_t i = 0; i < last; ++i) steep.push_back((lengths_[i + 1] - lengths_[i]) / (places[i + 1] - places[i]));
  // Rises of 1 and 3 give 1.5. The result stays below twice the smaller rise, which keeps the
  // cubic from turning back.
  const auto between = [](double a, double b) { return 2 * a * b / (a + b); };
  slopes_ = {isClosed ? between(steep.back(), steep.front()) : steep.front()};
  for (std::size_t i = 1; i < last; ++i) slopes_.push_back(between(steep[i - 1], steep[i]));
  slopes_.push_back(isClosed ? slopes_.front() : steep.back());
  return {};
}

RailWay::Length RailWay::LengthAt(double place) const {
  // Both end places are left out of the search, so the last place, or one beyond it, still uses
  // the last span.
  const auto next = std::upper_bound(places_.begin() + 1, places_.end() - 1, place);
  const auto i = static_cast<std::size_t>(next - places_.begin()) - 1;
  const double span = places_[i + 1] - places_[i], x = (place - places_[i]) / span, y = 1 - x;
  const double from = lengths_[i], to = lengths_[i + 1], start = slopes_[i] * span, end = slopes_[i + 1] * span;
  return {from * y * y * (1 + 2 * x) + to * x * x * (1 + 2 * y) + x * y * (start * y - end * x),
          (6 * x * y * (to - from) + start * y * (1 - 3 * x) + end * x * (1 - 3 * y)) / span};
}

gp_Vec RailWay::SlopeAt(double place) const {
  const auto [length, slope] = LengthAt(place);
  return line_.WayAt(length) * slope;
}

}  // namespace zox
