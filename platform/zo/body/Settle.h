#pragma once

#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>

// Sets in order what the kernel leaves untidy in a new shape.
namespace zox {

// Equal bodies must have equal bytes. Storing or a later operation would lose some notes of the kernel about a new
// face, and the signs of zeros in its axes: they go at once.
void Settle(const TopoDS_Face& face);

// Offsets leave solids that are reversed as a whole. Beside another solid, cuts make such a one inside out: its shells
// must be reversed instead.
TopoDS_Shape Upright(const TopoDS_Shape& shape);

// Solids made of profiles may come out inside out.
TopoDS_Shape Outward(const TopoDS_Shape& shape);

}  // namespace zox
