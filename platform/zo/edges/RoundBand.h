#pragma once

#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS_Face.hxx>

namespace zox {

// Gives a new face that goes all round an axis, between two plain ones about the same axis, the surface that it stands
// for: a ring of this radius, or a cone when it is 0. The kernel leaves a spline there, which shells and offsets can't
// move as they move plain faces. The face and its edges are written into; `faces` are those of the body by their edges.
// Other faces stay as they are.
void MakeBandRound(const TopoDS_Face& band, const TopTools_IndexedDataMapOfShapeListOfShape& faces, double radius);

}  // namespace zox
