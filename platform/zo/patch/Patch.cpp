/*
 * Sorts the boundaries of a patch into rings, makes faces from these and publishes them as one
 * named sheet. Patch drives this: FindRings collects the rings of all boundaries, then MakeFaces
 * tries flat areas with holes for several rings and otherwise fills each on its own. Every face
 * carries the index of a ring, by which Patch finds the edges to name it after.
 */
#include "zo/patch/Patch.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

#include "zo/names/Naming.h"
#include "zo/patch/PatchFilling.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Patch"};

// The name of a ring, after one of its edges: the same one in whatever order they are, and another one for each ring.
EntityName NameOf(const PatchRing& ring, std::vector<EntityName>& taken) {
  // With the names 7, 3 and 5, of which 3 is taken, the ring gets 5. Lines that close a gap have
  // the name 0 and don't count; when nothing else is left, the result is 0.
  EntityName least = 0;
  for (const PatchPiece& piece : ring) {
    const bool isFree = piece.name != 0 && std::ranges::find(taken, piece.name) == taken.end();
    if (isFree && (least == 0 || piece.name < least)) least = piece.name;
  }
  taken.push_back(least);
  return least;
}

// Makes areas of flat borders. Those that lie in others are holes of these.
HWxResult FlatAreas(FeatureName feature, const std::vector<PatchRing>& rings, std::vector<Area>& areas) {
  std::vector<TopologyPtr> wires;
  for (const PatchRing& ring : rings) {
    Naming naming(feature);
    for (const PatchPiece& piece : ring) naming.Keep(piece.edge, piece.name);
    HWX_TRY(naming.Publish(WireOf(ring), wires.emplace_back()));
  }
  gp_Pln plane;
  HWX_TRY(FindPlane(*wires.front(), plane));
  const auto isFlat = [&](const PatchRing& ring) { return GoesOnIn(plane, ring); };
  if (!std::ranges::all_of(rings, isFlat)) return Fail(E_NoEffect, 44);
  return FindAreas(wires, plane, areas);
}

// Whether a ring is the rim of a sheet over which the patch would lie: it was meant as a hole, which only flat patches
// have.
bool IsCovered(const PatchRing& ring, const TopoDS_Face& patch) {
  gp_XYZ sum;
  for (const PatchPiece& piece : ring) {
    for (const double share : {0.0, 0.25, 0.5, 0.75})
      sum += piece.At(share).XYZ() / (4. * static_cast<double>(ring.size()));
  }
  return std::ranges::all_of(ring, [&](const PatchPiece& piece) {
    const gp_Vec away(gp_Pnt(sum), piece.At(0.5));
    // Where a sheet lies inside the ring, `out` points away from the centre. At a hole in a face
    // it points inward, and without a lone face it is zero; either ends the test.
    if (piece.out.Dot(away) < 0.7 * away.Magnitude()) return false;
    const BRepExtrema_DistShapeShape nearest(BRepBuilderAPI_MakeVertex(piece.At(0.5)), patch);
    // The patch has to pass the piece nearer than the centre does, and with its inside rather than
    // its border.
    return nearest.Value() < away.Magnitude() && nearest.SupportTypeShape2(1) == BRepExtrema_IsInFace;
  });
}

HWxResult MakeFaces(FeatureName feature, const std::vector<PatchRing>& rings, const PatchForm& form,
                    std::vector<Area>& faces) {
  const bool isGuided = !form.rails.empty() || !form.points.empty();
  // Rails and points have no say in flat areas, so with them each ring is filled.
  if (!isGuided && rings.size() > 1 && Attempt([&] { return FlatAreas(feature, rings, faces); })) return {};
  faces.clear();
  for (std::size_t i = 0; i < rings.size(); ++i) {
    TopoDS_Face face;
    HWX_TRY(FillRing(rings[i], form, face));
    faces.push_back({face, i});
  }
  for (const Area& patch : faces) {
    for (std::size_t i = 0; i < rings.size(); ++i) {
      if (i != patch.wire && IsCovered(rings[i], patch.face)) return Fail(E_PatchShape, 66);
    }
  }
  return {};
}

}  // namespace

HWxResult Patch(FeatureName feature, std::span<const PatchBoundary> boundaries, const PatchForm& form,
                TopologyPtr& sheet) {
  if (std::ranges::all_of(boundaries, &PatchBoundary::empty)) return Fail(E_PatchOpen, 70);
  return KernelCall([&]() -> HWxResult {
    std::vector<PatchRing> rings;
    // Gaps are closed within one boundary; open chains of different boundaries are not joined.
    for (const PatchBoundary& boundary : boundaries) HWX_TRY(FindRings(boundary, form.closesGaps, rings));
    std::vector<Area> faces;
    HWX_TRY(MakeFaces(feature, rings, form, faces));
    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    Naming naming(feature);
    std::vector<EntityName> taken;
    for (const Area& area : faces) {
      builder.Add(all, area.face);
      naming.Derive(area.face, NameOf(rings[area.wire], taken), EntityKind::Edge);
    }
    return naming.Publish(all, sheet);
  });
}

}  // namespace zox
