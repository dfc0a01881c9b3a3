#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/wires/Wires.h"

// Threads are laid on cylinders and cones without changing their shape.
namespace zox {

// The place where a thread begins that does not cover whole faces: beyond an edge, and from there into the faces, or
// away from them when it is flipped.
struct ThreadStart {
  EdgeOf edge;
  double offset = 0;
  double length = 0;
  bool flipped = false;
};

// The stretch of a face that has the thread
struct ThreadedFace {
  std::uint32_t face = kNoIndex;
  double from = 0, to = 0;  // along the axis of its surface, from the origin of that
  WrgVector3d direction;    // in which the thread runs
  double diameter = 0;      // of the face in the middle
  bool isInternal = false;  // the face looks to its axis
};

// Finds the stretches that a thread covers. Leaves those faces out that it does not reach. Fails for faces that are not
// round, and when none is left.
HWxResult LayThread(const Topology& body, std::span<const std::uint32_t> faces, const ThreadStart* start,
                    std::vector<ThreadedFace>& threaded);

}  // namespace zox
