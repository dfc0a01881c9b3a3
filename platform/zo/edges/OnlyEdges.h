#pragma once

#include <optional>
#include <span>

#include "zo/body/Meeting.h"
#include "zo/edges/BreakEdges.h"

namespace zox {

// An edge that was broken, by its place in a body
struct BrokenEdge {
  std::uint32_t edge;
  EMeeting kind;
  double reach;  // of the new face, from the edge
  std::optional<EdgeBreaker::Section> section{};
};

// Whether a solid differs from the one before only where edges were broken, and does so there: convex ones lose
// material, concave ones gain it, up to the faces beside them, and nothing farther away changes. The edges are those of
// a body that may lack what stood in their way.
bool HasOnlyBroken(const Topology& before, const Topology& cleared, std::span<const BrokenEdge> broken,
                   const Topology& after);

}  // namespace zox
