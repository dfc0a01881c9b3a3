#pragma once

#include <span>
#include <vector>

#include "zo/loft/Loft.h"

// Answers for the dialog of a loft, while its form grows.
namespace zox {

// Finds where the sides would meet: the points on each section that belong together, in the order in which they go
// round it.
HWxResult FindLoftCorners(const LoftForm& form, std::vector<std::vector<WrgPoint3d>>& corners);

// A place of the centre line, with what the loft is like there
struct LoftStation {
  WrgPoint3d point;
  double distance = 0;     // along the line, from the first section
  double share = 0;        // of the way to the last one
  double naturalArea = 0;  // that the outline has by itself
  double area = 0;         // with what the form tells
  TopologyPtr outline;
};
HWxResult FindLoftStations(const LoftForm& form, std::span<const LoftPlace> places, std::vector<LoftStation>& stations);

}  // namespace zox
