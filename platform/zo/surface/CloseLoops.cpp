/*
 * Takes the wires of accepted hole loops out of a sheet's shape in one reshaping pass, then names
 * the new faces after those they replace.
 */
#include "zo/surface/CloseLoops.h"

#include <BRepTools_ReShape.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/WireOfLoop.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

// With a partner on even one coedge, another face also uses the loop, and that face would lose its
// border if the wire went.
bool IsHole(const Topology& sheet, const Loop& loop) {
  const auto first = sheet.Coedges().begin() + loop.coedges.first;
  return !loop.external &&
         std::all_of(first, first + loop.coedges.count, [](const Coedge& use) { return use.partner == kNoIndex; });
}

}  // namespace

HWxResult CloseLoops(FeatureName feature, const Topology& sheet, const std::function<bool(std::uint32_t)>& test,
                     TopologyPtr& closed) {
  return KernelCall([&]() -> HWxResult {
    const Handle(BRepTools_ReShape) change = new BRepTools_ReShape;
    for (std::uint32_t i = 0; i < sheet.Loops().size(); ++i) {
      const Loop& loop = sheet.Loops()[i];
      // The test runs for holes only, so the caller's function never sees the index of another
      // loop.
      if (!IsHole(sheet, loop) || !test(i)) continue;
      if (const TopoDS_Shape wire = WireOfLoop(sheet, loop); !wire.IsNull()) change->Remove(wire);
    }
    Naming naming(feature);
    const TopoDS_Shape grown = change->Apply(sheet.Kernel().shape);
    naming.FollowImages(sheet, [&](const TopoDS_Shape& face) { return change->Value(face); });
    return naming.Publish(grown, closed);
  });
}

}  // namespace zox
