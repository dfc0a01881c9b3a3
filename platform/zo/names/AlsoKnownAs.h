#pragma once

#include "zo/body/Topology.h"

namespace zox {

// The same body, whose faces are also found by the names of those of another one that lie on them or, within it, face
// them.
TopologyPtr AlsoKnownAs(const Topology& body, const Topology& other);

}  // namespace zox
