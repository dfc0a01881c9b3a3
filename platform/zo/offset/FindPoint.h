#pragma once

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

class TopoDS_Face;

namespace zox {

// Finds a point well within a face, past its holes, and the way out of the body there.
bool FindPoint(const TopoDS_Face& face, gp_Pnt& point, gp_Vec& out);

}  // namespace zox
