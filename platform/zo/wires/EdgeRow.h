#pragma once

#include <TopoDS_Edge.hxx>
#include <span>
#include <vector>

#include "zo/body/Kernel.h"

namespace zox {

// Makes a wire of edges that follow each other, of which some may run backwards. They are named after their sources.
HWxResult JoinRow(FeatureName feature, const std::vector<TopoDS_Edge>& edges, std::span<const std::uint64_t> sources,
                  TopologyPtr& wire);

}  // namespace zox
