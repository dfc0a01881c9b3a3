#pragma once

#include "zo/body/Topology.h"

namespace zox {

// The body with its faces named as in another one, which has the same ones, and of each as much or more. Null when one
// of them is several faces here.
TopologyPtr NamedAs(const Topology& other, const TopologyPtr& body);

}  // namespace zox
