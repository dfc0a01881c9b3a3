#pragma once

#include <optional>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

struct ZOxRayTestBody {
  // How far along a ray it first meets the body.
  static std::optional<double> test(const WrgPoint3d& start, const WrgVector3d& direction, const zox::Topology& body);
};
