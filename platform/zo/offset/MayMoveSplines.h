#pragma once

#include <span>

#include "zo/body/Topology.h"

namespace zox {

// Whether the kernel may be able to move these faces by their distances along their normals. It would fail with splines
// that vanish, that move away from a neighbour among them in which they go on smoothly, or that move past the centre of
// their bends beside one that stays, but only after many seconds.
// Distances are those of all faces of the body.
bool MayMoveSplines(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances);

// Whether a sharp edge between two of the faces, splines that both move, becomes smooth somewhere, as in a loft from a
// corner to a circle. Nine times in ten the kernel fails then, after seconds, and some calls never come back.
enum EMoveSplinesError : std::uint32_t { E_EdgeRunsOut = 0xE00C0036 };
bool MovesEdgeThatRunsOut(const Topology& body, std::span<const std::uint32_t> faces,
                          std::span<const double> distances);

}  // namespace zox
