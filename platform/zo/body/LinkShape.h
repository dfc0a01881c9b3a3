#pragma once

#include "zo/body/Kernel.h"

namespace zox {

// Sets a shape in order and finds out how its entities hang together; their names are still missing.
void LinkShape(const TopoDS_Shape& shape, TopologyLinks& links, KernelBody& kernel);

}  // namespace zox
