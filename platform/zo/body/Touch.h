#pragma once

#include <cstdint>

class Bnd_Box;
class TopExp_Explorer;
class TopoDS_Edge;
class TopoDS_Face;
class TopoDS_Shape;

namespace zox {
class Topology;

// Widens a box so that the edge fits in. Most edges are lines and circles, for which the kernel need not be asked.
void AddAround(const TopoDS_Edge& edge, Bnd_Box& box);
void AddAround(const Topology& body, std::uint32_t face, Bnd_Box& box);  // the same for a face

bool BoxesTouch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within);
// Whether two shapes come this near to each other. The boxes tell it of most that don't.
bool Touch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within = 1e-6);
// What a face has in common with another one on the same surface, or with an edge.
TopExp_Explorer Common(const TopoDS_Face& a, const TopoDS_Shape& b);

}  // namespace zox
