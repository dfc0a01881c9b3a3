#pragma once

#include <gp_Ax1.hxx>
#include <optional>

namespace zox {
class Topology;

// The axis round which all faces of a body go, as of a turned part without holes beside it. That of a
// ball doesn't go through its poles.
std::optional<gp_Ax1> AxisRound(const Topology& body);

}  // namespace zox
