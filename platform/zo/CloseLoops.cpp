/*
 * Closes holes in a sheet by taking their wires out of the faces, so that each surface goes on
 * across the gap. The holes that the caller's test accepts are gathered in one reshape, which is
 * applied once, and the new faces are named after the old ones.
 */
#include "zo/CloseLoops.h"

#include <BRepTools_ReShape.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

#include "zo/Kernel.h"

namespace zox {
namespace {

// No coedge may have a partner: a loop that another face adjoins is not a gap.
bool IsHole(const Topology& sheet, const Loop& loop) {
  const auto first = sheet.Coedges().begin() + loop.coedges.first;
  return !loop.external &&
         std::all_of(first, first + loop.coedges.count, [](const Coedge& use) { return use.partner == kNoIndex; });
}

// The wire of the face that is this loop and nothing else: one with a seam has two loops.
TopoDS_Shape WireOf(const Topology& sheet, const Loop& loop) {
  const TopoDS_Edge& edge = sheet.Kernel().edges[sheet.Coedges()[loop.coedges.first].edge];
  for (TopoDS_Iterator wire(sheet.Kernel().faces[loop.face]); wire.More(); wire.Next()) {
    bool isIn = false;
    for (TopoDS_Iterator at(wire.Value()); at.More(); at.Next()) isIn = isIn || at.Value().IsSame(edge);
    // The wall of a cylinder has one wire with four edges, the seam counted twice, but loops of
    // one coedge: 4 is not 1, so such a loop stays as it is.
    if (isIn && static_cast<std::uint32_t>(wire.Value().NbChildren()) == loop.coedges.count) return wire.Value();
  }
  return {};
}

}  // namespace

HWxResult CloseLoops(FeatureId feature, const Topology& sheet, const std::function<bool(std::uint32_t)>& test,
                     TopologyPtr& closed) {
  return KernelCall([&]() -> HWxResult {
    const Handle(BRepTools_ReShape) change = new BRepTools_ReShape;
    for (std::uint32_t i = 0; i < sheet.Loops().size(); ++i) {
      const Loop& loop = sheet.Loops()[i];
      if (!IsHole(sheet, loop) || !test(i)) continue;
      if (const TopoDS_Shape wire = WireOf(sheet, loop); !wire.IsNull()) change->Remove(wire);
    }
    Naming naming(feature);
    const TopoDS_Shape grown = change->Apply(sheet.Kernel().shape);
    naming.FollowImages(sheet, [&](const TopoDS_Shape& face) { return change->Value(face); });
    return naming.Publish(grown, closed);
  });
}

}  // namespace zox
