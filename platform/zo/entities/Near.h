#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {

// The faces, edges or vertices of a body, in their order, but those that a point can't lie on: boxes tell it of nearly
// all. A body may have thousands, and a line as many picks.
std::vector<ZOxENTITY> EntitiesNear(const ZOxBODY& body, EntityKind kind, const WrgPoint3d& point);

}  // namespace zox
