/*
 * Looks through the wires of the loop's face for the one that holds the loop's first edge and has
 * as many edges as the loop.
 */
#include "zo/body/WireOfLoop.h"

#include <TopoDS_Iterator.hxx>

#include "zo/body/Kernel.h"

namespace zox {

TopoDS_Shape WireOfLoop(const Topology& body, const Loop& loop) {
  const TopoDS_Edge& edge = body.Kernel().edges[body.Coedges()[loop.coedges.first].edge];
  for (TopoDS_Iterator wire(body.Kernel().faces[loop.face]); wire.More(); wire.Next()) {
    bool isIn = false;
    for (TopoDS_Iterator at(wire.Value()); at.More(); at.Next()) isIn = isIn || at.Value().IsSame(edge);
    // A seam counts in the wire but not in the loop: the wall of a cylinder has one wire of four,
    // two circles and the seam twice, against loops of one.
    if (isIn && static_cast<std::uint32_t>(wire.Value().NbChildren()) == loop.coedges.count) return wire.Value();
  }
  return {};
}

}  // namespace zox
