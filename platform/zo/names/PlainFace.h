#pragma once

#include <cstdint>

#include "zo/body/Topology.h"

namespace zox {

// Whether a flat face within straight edges and whole circles is sound: its loops are closed, keep clear of themselves
// and of each other, and run the right way round. The kernel's own check takes fifty times as long; it has to judge
// what is not found sound here.
bool IsSoundPlainFace(const TopologyLinks& links, const KernelBody& kernel, std::uint32_t face);

}  // namespace zox
