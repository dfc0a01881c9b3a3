#pragma once

#include <span>

#include "zo/cut/Operations.h"

namespace zox {

// Whether a tool that the kernel took for one beside the solid runs through it. That happens where an edge would pass a
// pole of a ball.
bool MissesTool(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made);

// Whether points in the space that two solids share tell that the kernel has erred in any way. It does where round
// faces meet, and of two solids that are intersected any may be wrong.
bool IsContradicted(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                    const Topology& made);

}  // namespace zox
