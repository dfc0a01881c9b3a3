/*
 * Builds a loft as a named sheet or solid. Loft matches the sections, spans the bands, and has
 * Publish turn them into side faces and caps, gather these in a shell and name them. Holes are
 * lofted by the same function and then subtracted from the outer solid. MakeLoftSection prepares
 * the input by telling the outline of a section from its holes. Names come from the edges of one
 * chosen section, so the order of sides and stretches must be kept all the way.
 */
#include "zo/loft/Loft.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/loft/CrossesItself.h"
#include "zo/loft/JoinSides.h"
#include "zo/loft/Lofting.h"
#include "zo/loft/PairHoles.h"
#include "zo/loft/SimpleSide.h"
#include "zo/loft/Skin.h"
#include "zo/names/Naming.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Loft"};

// Fills a border that lies in no plane. The face meets its edges in position only, without any
// condition on tangents.
TopoDS_Face BentFace(const TopoDS_Wire& border) {
  BRepOffsetAPI_MakeFilling filling;
  for (TopExp_Explorer edge(border, TopAbs_EDGE); edge.More(); edge.Next()) {
    filling.Add(TopoDS::Edge(edge.Current()), GeomAbs_C0);
  }
  filling.Build();
  return TopoDS::Face(filling.Shape());
}

// The section that names the sides: the first one, so that they keep their names when others change. A circle knows
// nothing of the corners at which they begin.
const Lofting::Section& NamingSection(const std::vector<Lofting::Section>& sections) {
  // At least one section must have an outline, since the result of the search is used unchecked; a
  // loft between two points has nothing to name its sides.
  const auto hasOutline = [](const Lofting::Section& section) { return section.outline != nullptr; };
  const Lofting::Section& first = *std::ranges::find_if(sections, hasOutline);
  const Lofting::Section& last = *std::ranges::find_if(sections.rbegin(), sections.rend(), hasOutline);
  return first.isRound && !last.isRound ? last : first;
}

// A face of the loft, and what names it
struct Part {
  TopoDS_Face face;
  EntityName from;
  EntityKind kind;
  bool hasOwnEdges = false;  // that lie on those of the others
};

std::vector<Part> MakeParts(const LoftForm& form, const Lofting& lofting) {
  const std::vector<Lofting::Section>& sections = lofting.Sections();
  std::vector<LoftSide> sides;
  for (std::size_t k = 0; k < lofting.Bands().size(); ++k) {
    const Handle(Geom_BSplineSurface) spline = lofting.Bands()[k].Surface();
    sides.push_back({spline, {0, 1}, FindSimple(lofting, k, spline)});
  }
  if (form.mergesFaces) JoinSmoothSides(sides);
  const auto endAt = [&](const Lofting::Section& section) {
    // The section has to be an element of the vector itself, as its index comes from its address.
    const auto index = &section - &sections.front();
    const auto isThere = [&](const LoftArea& area) { return area.at.section == index; };
    // An outline that was widened or narrowed no longer coincides with the section's own, so the
    // skin gets no end to follow.
    if (std::ranges::any_of(form.areas, isThere)) return SkinEnd{};  // it has another size
    return section.outline ? SkinEnd{section.outline} : SkinEnd{nullptr, section.point};
  };
  const Skin skin(sides, {endAt(sections.front()), endAt(sections.back())}, lofting.IsRing(), form.isClosed);

  std::vector<Part> parts;
  const Lofting::Section& named = NamingSection(sections);
  std::size_t corner = 0;
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const std::uint32_t edge = named.outline->Stretches()[corner].edge;
    parts.push_back({skin.Sides()[i], named.wire->Edges()[edge].name, EntityKind::Edge});
    // A merged side covers several stretches and takes the name of its first. With corners 0, 1
    // and 4 it stands for two sides, so the next one starts two stretches on.
    corner += sides[i].corners.size() - 1;
  }
  for (const int end : {0, 1}) {
    if (form.isSheet || form.isClosed || !(end ? sections.back() : sections.front()).outline) continue;
    const TopoDS_Wire border = skin.BorderAt(end);
    // With true, only a plane is accepted, so a border that is not flat leaves this undone and
    // gets a filled face.
    const BRepBuilderAPI_MakeFace flat(border, true);
    const TopoDS_Face cap = flat.IsDone() ? flat.Face() : BentFace(border);
    // Caps are named by their end, 0 or 1, and not by an edge.
    parts.push_back({cap, static_cast<EntityName>(end), EntityKind::None, !flat.IsDone()});
  }
  return parts;
}

TopoDS_Shell Together(std::vector<Part>& parts) {
  const BRep_Builder builder;
  TopoDS_Shell shell;
  if (std::ranges::any_of(parts, &Part::hasOwnEdges)) {
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const Part& part : parts) sewing.Add(part.face);
    sewing.Perform();
    for (auto& [face, from, kind, hasOwnEdges] : parts) {
      // Sewing replaces faces to let them share edges. The parts have to take the new ones,
      // because Publish names the faces through them and these must be the ones in the shell.
      if (sewing.IsModified(face)) face = TopoDS::Face(sewing.Modified(face));
    }
  }
  builder.MakeShell(shell);
  for (const Part& part : parts) builder.Add(shell, part.face);
  BOPTools_AlgoTools::OrientFacesOnShell(shell);
  return shell;
}

HWxResult Publish(FeatureName feature, const LoftForm& form, const Lofting& lofting, TopologyPtr& made) {
  const bool isClosed = form.isClosed && lofting.IsRing();
  if (CrossesItself(form, lofting)) return Fail(E_LoftCrossesItself, 141);
  std::vector<Part> parts = MakeParts(form, lofting);
  TopoDS_Shell shell = Together(parts);
  Naming naming(feature);
  const Topology& wire = *NamingSection(lofting.Sections()).wire;
  for (const auto& [face, from, kind, hasOwnEdges] : parts) {
    kind == EntityKind::Edge ? naming.DeriveFrom(wire, kind, from, face) : naming.Derive(face, from, kind);
  }
  // A sheet has open borders unless it closes both along the loft and round its sections. Only an
  // open one skips the volume.
  if (form.isSheet && !isClosed) return naming.Publish(shell, made);
  const double volume = VolumeIn(shell);
  if (std::abs(volume) < kNearest * kNearest) return Fail(E_LoftSections, 150);
  // A negative volume means that the faces look inwards.
  if (volume < 0) shell.Reverse();
  shell.Closed(true);
  if (form.isSheet) return naming.Publish(shell, made);
  // Sections that hardly fit together give sides whose borders cross in one plane.
  const auto publish = [&] { return naming.Publish(BRepBuilderAPI_MakeSolid(shell).Solid(), made); };
  if (!Attempt(publish)) return Fail(E_LoftCrossesItself, 157);
  return made->IsSolid() ? HWxResult() : Fail(E_LoftSections, 158);
}

}  // namespace

HWxResult MakeLoftSection(std::span<const TopologyPtr> wires, LoftSection& section) {
  if (wires.empty()) return Fail(E_BadInput, 174);
  std::size_t outline = 0;
  if (wires.size() > 1) {
    std::vector<Area> areas;
    HWX_TRY(KernelCall([&]() -> HWxResult {
      std::vector<TopologyPtr> own(wires.size());
      // The search works on copies, leaving the given wires alone. They keep the order of the
      // wires, so the index found below is valid for both.
      for (std::size_t i = 0; i < wires.size(); ++i) HWX_TRY(WritableCopy(*wires[i], own[i]));
      gp_Pln plane;
      HWX_TRY(FindPlane(*own.front(), plane));
      return FindAreas(own, plane, areas);
    }));
    // Wires side by side would make several areas, and a section can have only one outline.
    if (areas.size() != 1) return Fail(E_LoftSections, 183);
    outline = areas.front().wire;
  }
  section.holes.assign(wires.begin(), wires.end());
  section.holes.erase(section.holes.begin() + static_cast<std::ptrdiff_t>(outline));
  section.wire = wires[outline];
  return {};
}

HWxResult Loft(FeatureName feature, const LoftForm& form, TopologyPtr& made) {
  return KernelCall([&]() -> HWxResult {
    Lofting lofting(form);
    HWX_TRY(lofting.Match());
    HWX_TRY(lofting.Span());
    std::vector<LoftForm> holes;
    // Needs the matched and spanned outer loft, and therefore follows Match and Span.
    HWX_TRY(PairHoles(form, lofting, holes));
    TopologyPtr solid;
    HWX_TRY(Publish(feature, form, lofting, solid));
    std::vector<TopologyPtr> bores;
    // Each hole becomes a loft of its own under the same feature name, and the first failure ends
    // the whole.
    for (const LoftForm& hole : holes) HWX_TRY(Loft(feature, hole, bores.emplace_back()));
    if (!bores.empty()) HWX_TRY(Combine(feature, EBoolean::Subtract, *solid, bores, solid));
    // Set last, so that a failure on the way leaves the caller's topology as it was.
    made = solid;
    return {};
  });
}

}  // namespace zox
