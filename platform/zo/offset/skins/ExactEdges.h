#pragma once

class TopoDS_Shape;

namespace zox {

// Has edges that are only known by and large run where their two faces meet. The kernel leaves such where a fillet ends
// at a wall that is nearly upright to a round edge. Inside a KernelCall.
void MakeEdgesExact(const TopoDS_Shape& shape);

}  // namespace zox
