#pragma once

#include "zo/Topology.h"

namespace zox {

// Whether nobody can tell the bodies apart: by an entity, its id and place, or a mark.
bool AreEqual(const TopologyPtr& a, const TopologyPtr& b);

}  // namespace zox
