/*
 * Measures where a line meets a row of sections, both as it runs and reversed, and keeps a
 * direction in which the places rise. AreInOrder first unwraps the places on a closed line, so the
 * corner search has to reckon with places beyond its length. The caller's line changes only when
 * the reversed one wins.
 */
#include "zo/loft/PlacesInOrder.h"

#include <algorithm>

#include "zo/body/Reach.h"

namespace zox {
namespace {

bool AreInOrder(const Outline& line, bool isClosed, std::vector<double>& places) {
  if (places.empty()) return false;
  for (std::size_t i = 1; i < places.size(); ++i) {
    // Past the start of a closed line the lengths begin again, so a round is added: with length
    // 10, the places 8, 1, 3 become 8, 11, 13.
    if (line.IsClosed() && places[i] < places[i - 1]) places[i] += line.Length();
    if (places[i] < places[i - 1] + kNearest) return false;
  }
  const double round = places.front() + line.Length();
  if (isClosed) places.push_back(round);
  // The last section must come before the first is met again, here 13 before 18; the copy just
  // appended is left out.
  return !line.IsClosed() || places[places.size() - (isClosed ? 2 : 1)] < round - kNearest;
}

bool HasCornerBetween(const Outline& line, double from, double to) {
  for (std::size_t i = 0; i < line.Stretches().size(); ++i) {
    for (const double round : {0.0, line.IsClosed() ? line.Length() : 0.0}) {
      const double place = line.PlaceOf(i) + round;
      const bool isBetween = place > from + kNearest && place < to - kNearest;
      if (isBetween && !line.IsSmoothAt(i)) return true;
    }
  }
  return false;
}

}  // namespace

std::vector<double> PlacesInOrder(Outline& line, bool isClosed,
                                  const std::function<std::vector<double>(const Outline&)>& find) {
  if (isClosed && !line.IsClosed()) return {};
  Outline turned = line;
  turned.Reverse();
  std::vector<double> places = find(line), placesTurned = find(turned);
  const bool isInOrder = AreInOrder(line, isClosed, places),
             isInOrderTurned = AreInOrder(turned, isClosed, placesTurned);
  if (!isInOrder && !isInOrderTurned) return {};
  // Two sections of a closed line lie in order both ways: the shorter one counts.
  const auto length = [](const std::vector<double>& all) { return all.back() - all.front(); };
  if (!isInOrder || (isInOrderTurned && length(placesTurned) < length(places) - kNearest)) {
    line = turned;
    places = placesTurned;
  }
  return HasCornerBetween(line, places.front(), places.back()) ? std::vector<double>() : places;
}

}  // namespace zox
