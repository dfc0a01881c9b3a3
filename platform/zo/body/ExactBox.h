#pragma once

#include "wrg/BBox.h"

class TopoDS_Shape;

namespace zox {

// Touches the shape on all six sides, within 1e-7.
BBox BoxOf(const TopoDS_Shape& shape);

}  // namespace zox
