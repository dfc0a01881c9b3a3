#pragma once

#include <TopoDS_Shape.hxx>

#include "zo/body/Topology.h"

namespace zox {

// The wire of the face that is this loop and nothing else; null for a loop that a seam joins to another one.
TopoDS_Shape WireOfLoop(const Topology& body, const Loop& loop);

}  // namespace zox
