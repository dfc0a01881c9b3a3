#pragma once

#include <span>
#include <vector>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Topology.h"

namespace zox {

struct PlacedBody {
  TopologyPtr body;
  WrgMatrix3d place;
};

// How much of each face is seen from outside all of the bodies, where it is seen best: 0 for one that others hide, 1
// for one that nothing stands before. It is found in pictures with this many pixels a side.
std::vector<std::vector<double>> FindSeenFaces(std::span<const PlacedBody> bodies, int pixels = 512);

}  // namespace zox
