#pragma once

#include <optional>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

struct ZOxRayTestBody {
  // The distance along a ray at which it first meets the body; none when it misses.
  static std::optional<double> test(const WrgPoint3d& start, const WrgVector3d& direction, const zox::Topology& body);
};
