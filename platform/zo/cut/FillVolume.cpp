/*
 * Lets the kernel divide space by all limits at once into solid cells, then keeps those that lie
 * on the wanted side of the limits. The cells are collected in one compound, which naming
 * publishes as the volume. Names and sides are taken from the finished maker, so Perform has to
 * come first.
 */
#include "zo/cut/FillVolume.h"

#include <BOPAlgo_MakerVolume.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <vector>

#include "zo/cut/Sides.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\FillVolume"};
}  // namespace

HWxResult FillVolume(FeatureName feature, std::span<const VolumeLimit> limits, TopologyPtr& volume) {
  const auto hasFaces = [](const VolumeLimit& limit) { return limit.body && !limit.body->Faces().empty(); };
  if (limits.empty() || !std::ranges::all_of(limits, hasFaces)) return Fail(E_BadInput, 21);
  return KernelCall([&]() -> HWxResult {
    BOPAlgo_MakerVolume maker;
    for (const VolumeLimit& limit : limits) maker.AddArgument(limit.body->Kernel().shape);
    maker.SetNonDestructive(true);
    maker.SetAvoidInternalShapes(true);
    maker.Perform();
    if (maker.HasErrors()) return Fail(E_KernelFailed, 28);

    struct Bound {
      Sides sides;
      ELimitSide side;
    };
    std::vector<Bound> bounds;
    Naming naming(feature);
    for (const VolumeLimit& limit : limits) {
      NameCutFaces(*limit.body, maker, naming);
      const bool anySide = limit.side == ELimitSide::Any;
      // A sheet without a side only helps to divide space; if all limits are such sheets, bounds
      // is empty and every cell is kept.
      if (anySide && !limit.body->IsSolid()) continue;
      bounds.push_back({Sides(*limit.body, maker), anySide ? ELimitSide::Front : limit.side});
    }
    BRep_Builder builder;
    TopoDS_Compound cells;
    builder.MakeCompound(cells);
    for (TopExp_Explorer cell(maker.Shape(), TopAbs_SOLID); cell.More(); cell.Next()) {
      const auto isWithin = [&](const Bound& bound) {
        // With one limit at Front and another at Back, a cell must be in front of the first and
        // not in front of the second.
        return bound.sides.IsInFront(cell.Current()) == (bound.side == ELimitSide::Front);
      };
      if (std::ranges::all_of(bounds, isWithin)) builder.Add(cells, cell.Current());
    }
    if (cells.NbChildren() == 0) return Fail(E_NoEffect, 51);
    return naming.PublishCut(cells, volume);
  });
}

}  // namespace zox
