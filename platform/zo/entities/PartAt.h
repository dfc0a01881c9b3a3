#pragma once

#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {

// What is meant by a click on a face, or on an edge beside it: where faces lie flush, the one that is there (Parts.h).
ZOxENTITY part_at(const ZOxENTITY& entity, const WrgPoint3d& point);

}  // namespace zox
