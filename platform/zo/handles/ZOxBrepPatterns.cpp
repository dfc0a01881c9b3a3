/*
 * Converts between the three ways to address an occurrence of a rectangular pattern: its number,
 * its place along both directions, and its steps from the original. The conversion to steps and
 * back goes through the place.
 */
#include "zo/handles/ZOxBrepPatterns.h"

#include <algorithm>

ULO_REGISTER(ZOxBrepRectangularPattern)
ULO_REGISTER(ZOxBrepPolarPattern)
ULO_REGISTER(ZOxBrepMirrorPattern)
ULO_REGISTER(ZOxBrepDerivedComponent)

bool ZOxPatternData::IsSuppressed(std::uint32_t occurrence) const {
  return std::ranges::find(suppressed, occurrence) != suppressed.end();
}

WrgMatrix3d ZOxPatternData::OccurrenceTransform(std::uint32_t occurrence) const {
  return occurrence < transforms.size() ? transforms[occurrence] : WrgMatrix3d();
}

std::uint32_t ZOxRectangularPatternData::ConvertTo1DIndex(const Place& place) const {
  if (place.first >= Count(0) || place.second >= Count(1)) return 0xFFFFFFFF;
  // With counts 3 and 4, place {2, 1} is number 2 * 4 + 1 = 9; back, 9 / 4 = 2 and 9 % 4 = 1.
  return place.first * Count(1) + place.second;
}

ZOxRectangularPatternData::Place ZOxRectangularPatternData::ConvertTo2DIndex(std::uint32_t occurrence) const {
  // A count of 0 would otherwise divide by zero.
  const std::uint32_t row = std::max(Count(1), 1u);
  return {occurrence / row, occurrence % row};
}

ZOxRectangularPatternData::Steps ZOxRectangularPatternData::Original() const {
  // Of 5 the original is number 2, with two on either side; of 4 it is number 1, with one before
  // it and two after.
  const auto middle = [](const Direction& way) { return way.midPlane ? static_cast<int>((way.count - 1) / 2) : 0; };
  return {middle(directions[0]), middle(directions[1])};
}

ZOxRectangularPatternData::Steps ZOxRectangularPatternData::ConvertOccurrenceIndexToNMIndex(
    std::uint32_t occurrence) const {
  const Place place = ConvertTo2DIndex(occurrence);
  const Steps original = Original();
  return {static_cast<int>(place.first) - original.first, static_cast<int>(place.second) - original.second};
}

std::uint32_t ZOxRectangularPatternData::ConvertNMIndexToOccurrenceIndex(const Steps& steps) const {
  const Steps original = Original();
  // A step to before the first place gives a negative sum, which the cast turns into a huge
  // number, so ConvertTo1DIndex rejects it like one past the end.
  return ConvertTo1DIndex({static_cast<std::uint32_t>(steps.first + original.first),
                           static_cast<std::uint32_t>(steps.second + original.second)});
}
