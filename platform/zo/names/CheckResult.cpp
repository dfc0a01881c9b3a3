#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/body/Settle.h"
#include "zo/body/Touch.h"
#include "zo/names/Naming.h"
#include "zo/names/PlainFace.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\CheckResult"};

// Whether a cone crosses itself at its apex, as a draft past that makes it. The kernel's own check finds no fault with
// it.
bool IsPastApex(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_Cone) return false;
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  const gp_Cone cone = surface.Cone();
  const auto radius = [&](double v) { return cone.RefRadius() + v * std::sin(cone.SemiAngle()); };
  return std::min(radius(v0), radius(v1)) < -1e-6 && std::max(radius(v0), radius(v1)) > 1e-6;
}

// The face without most of its old holes, to be checked: the kernel compares every wire of a face with every other,
// which takes long in a plate with hundreds of holes. Those that something new may have reached stay.
TopoDS_Shape WithoutOldHoles(const TopologyLinks& links, const KernelBody& kernel, std::uint32_t place,
                             const TopTools_MapOfShape& old) {
  const TopoDS_Face& face = kernel.faces[place];
  if (old.IsEmpty() || face.NbChildren() < 4) return face;
  TopTools_MapOfShape around;  // an edge of each loop that is no hole
  const IndexRange loops = links.faces[place].loops;
  for (std::uint32_t i = loops.first; i < loops.End(); ++i) {
    const Loop& loop = links.loops[i];
    if (loop.external) around.Add(kernel.edges[links.coedges[loop.coedges.first].edge]);
  }
  if (around.IsEmpty()) return face;
  struct Hole {
    TopoDS_Shape wire;
    Bnd_Box box;
  };
  std::vector<Hole> oldHoles;
  std::vector<Bnd_Box> fresh;
  TopoDS_Shape reduced = face.EmptyCopied();
  reduced.Orientation(TopAbs_FORWARD);
  BRep_Builder builder;
  for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next()) {
    bool isOld = true;
    for (TopoDS_Iterator edge(wire.Value()); edge.More(); edge.Next()) {
      if (around.Contains(edge.Value())) isOld = false;
      if (old.Contains(edge.Value())) continue;
      isOld = false;
      BRepBndLib::Add(edge.Value(), fresh.emplace_back());
    }
    if (isOld) {
      oldHoles.push_back({wire.Value(), {}});
    } else {
      builder.Add(reduced, wire.Value());
    }
  }
  for (Hole& hole : oldHoles) {
    for (TopoDS_Iterator edge(hole.wire); edge.More(); edge.Next()) AddAround(TopoDS::Edge(edge.Value()), hole.box);
    const auto isNear = [&](const Bnd_Box& box) { return !box.IsOut(hole.box); };
    if (std::ranges::any_of(fresh, isNear)) builder.Add(reduced, hole.wire);
  }
  return reduced.Oriented(face.Orientation());
}

}  // namespace

HWxResult Naming::Check(const TopologyLinks& links, const KernelBody& kernel) const {
  // These are not checked again: what the sources had was checked when it was made.
  TopTools_MapOfShape old;
  for (const Topology* source : sources_) {
    for (const TopoDS_Face& face : source->Kernel().faces) old.Add(face);
    for (const TopoDS_Edge& edge : source->Kernel().edges) {
      if (!edge.IsNull()) old.Add(edge);
    }
  }
  for (const TopoDS_Shape& copy : checked_) old.Add(copy);
  BRep_Builder builder;
  TopoDS_Compound changed;
  builder.MakeCompound(changed);
  for (std::uint32_t i = 0; i < kernel.faces.size(); ++i) {
    const TopoDS_Face& face = kernel.faces[i];
    if (old.Contains(face)) continue;
    if (IsPastApex(face)) return Fail(E_InvalidResult, 207);
    if (!IsSoundPlainFace(links, kernel, i)) builder.Add(changed, WithoutOldHoles(links, kernel, i, old));
    Settle(face);
  }
  if (changed.NbChildren() > 0 && !BRepCheck_Analyzer(changed).IsValid()) return Fail(E_InvalidResult, 210);
  // The faces of a solid lie on the same side: they run along their common edge in opposite directions.
  std::vector<int> balance(links.edges.size());
  for (const Coedge& coedge : links.coedges) balance[coedge.edge] += coedge.reversed ? -1 : 1;
  for (const Coedge& coedge : links.coedges) {
    const std::uint32_t face = links.FaceOf(coedge);
    if (face == kNoIndex || !links.lumps[links.shells[links.faces[face].shell].lump].closed) continue;
    if (balance[coedge.edge] != 0) return Fail(E_InvalidResult, 217);
  }
  return {};
}

}  // namespace zox
