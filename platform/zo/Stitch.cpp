/*
 * Sews sheets into one body and keeps track of their faces. The sewn shape is taken apart into
 * connected shells, which are gathered in a compound, closed ones as solids if wanted. Naming then
 * follows the input faces to their sewn images before the result is published.
 */
#include "zo/Stitch.h"

#include <BRepBuilderAPI_Sewing.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>

#include "zo/Kernel.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Stitch"};
}  // namespace

HWxResult Stitch(FeatureId feature, std::span<const TopologyPtr> sheets, double tolerance, bool staysSheet,
                 TopologyPtr& stitched) {
  // Closed bodies side by side would become one shell with a volume below zero.
  const auto isSheet = [](const TopologyPtr& sheet) { return sheet && !sheet->Faces().empty() && !sheet->IsSolid(); };
  // The negated comparison also turns down a tolerance that is not a number.
  if (sheets.empty() || !std::ranges::all_of(sheets, isSheet) || !(tolerance > 0)) return Fail(E_BadInput, 27);
  return KernelCall([&]() -> HWxResult {
    // Holds the sheets after the first, which is sewn and followed separately. Sewing and
    // FollowImages must get the same sheets, as images are looked up by shape.
    const std::vector<TopologyPtr> bodies = WithDistinctIds(feature, *sheets.front(), sheets.subspan(1));
    BRepBuilderAPI_Sewing sewing(tolerance);
    sewing.Add(sheets.front()->Kernel().shape);
    for (const TopologyPtr& sheet : bodies) sewing.Add(sheet->Kernel().shape);
    sewing.Perform();
    if (sewing.SewedShape().IsNull()) return Fail(E_KernelFailed, 34);

    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    for (const TopoDS_Shell& shell : ShellsOf(sewing.SewedShape())) {
      TopoDS_Shape part = shell;
      if (BRep_Tool::IsClosed(shell) && !staysSheet) {
        TopoDS_Solid solid;
        builder.MakeSolid(solid);
        builder.Add(solid, shell);
        part = solid;
      }
      builder.Add(all, part);
    }
    Naming naming(feature);
    const auto image = [&](const TopoDS_Shape& face) {
      // A face that sewing left alone is its own image.
      return sewing.IsModifiedSubShape(face) ? sewing.ModifiedSubShape(face) : face;
    };
    naming.FollowImages(*sheets.front(), image);
    for (const TopologyPtr& sheet : bodies) naming.FollowImages(*sheet, image);
    return naming.Publish(all, stitched);
  });
}

}  // namespace zox
