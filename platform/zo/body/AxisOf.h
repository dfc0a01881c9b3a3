#pragma once

#include <gp_Ax1.hxx>
#include <optional>

class TopoDS_Face;

namespace zox {

// The axis of a round face; none for a ball, which has many.
std::optional<gp_Ax1> AxisOf(const TopoDS_Face& face);

}  // namespace zox
