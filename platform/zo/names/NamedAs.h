#pragma once

#include "zo/body/Topology.h"

namespace zox {

// The body with its faces named as in another one, which has the same ones, and of each as much or more. One that is in
// pieces here leaves them their own names. Null when it can't be told which of several faces one is.
TopologyPtr NamedAs(const Topology& other, const TopologyPtr& body);

}  // namespace zox
