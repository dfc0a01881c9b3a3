#include "zo/simplify/RemoveFaces.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <IntTools_Context.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <map>
#include <optional>

#include "zo/body/Inside.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/cut/WholeSurface.h"
#include "zo/handles/BodyRecord.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"
#include "zo/offset/PlainSurface.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\RemoveFaces"};
constexpr FeatureName kRemoved = 4;  // beside the other bodies made outside of features

// What a face gets back where a rim was
struct Lid {
  std::size_t face;
  TopoDS_Wire rim;
};

// Drops holes, pockets and bosses with their rims. These are whole inner loops of faces that stay, so that this is
// exact and quick. False when the faces border on others in another way.
bool DropWithLoops(const KernelBody& kernel, const std::vector<bool>& removed, BRepTools_ReShape& change,
                   std::vector<Lid>& lids) {
  TopTools_MapOfShape rim;
  for (std::size_t i = 0; i < removed.size(); ++i) {
    if (!removed[i]) continue;
    for (TopExp_Explorer edge(kernel.faces[i], TopAbs_EDGE); edge.More(); edge.Next()) rim.Add(edge.Current());
    change.Remove(kernel.faces[i]);
  }
  for (std::size_t i = 0; i < removed.size(); ++i) {
    if (removed[i]) continue;
    const TopoDS_Wire outer = BRepTools::OuterWire(kernel.faces[i]);
    for (TopoDS_Iterator wire(kernel.faces[i]); wire.More(); wire.Next()) {
      std::size_t onRim = 0, all = 0;
      for (TopExp_Explorer edge(wire.Value(), TopAbs_EDGE); edge.More(); edge.Next(), ++all) {
        onRim += rim.Contains(edge.Current());
      }
      if (onRim == 0) continue;
      if (onRim < all || wire.Value().IsSame(outer)) return false;
      change.Remove(wire.Value());
      lids.push_back({i, TopoDS::Wire(wire.Value())});
    }
  }
  return true;
}

// Whether other faces run through the lids: those of a cavity that reaches into a boss which goes. Only flat lids are
// looked at, for on a round face a rim over its seam bounds anything.
bool HasWallsThrough(const std::vector<Lid>& lids, const KernelBody& kernel, const std::vector<bool>& removed) {
  constexpr double kBeside = 1e-3;  // others may touch the lid at its rim
  std::vector<Bnd_Box> boxes(kernel.faces.size());
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (!removed[i]) BRepBndLib::Add(kernel.faces[i], boxes[i]);
  }
  return std::ranges::any_of(lids, [&](const Lid& lid) {
    if (BRepAdaptor_Surface(kernel.faces[lid.face], false).GetType() != GeomAbs_Plane) return false;
    const BRepBuilderAPI_MakeFace made(BRep_Tool::Surface(kernel.faces[lid.face]), lid.rim);
    if (!made.IsDone()) return false;
    Bnd_Box around;
    BRepBndLib::Add(made.Face(), around);
    for (std::size_t i = 0; i < boxes.size(); ++i) {
      if (i == lid.face || removed[i] || boxes[i].IsOut(around)) continue;
      const BRepExtrema_DistShapeShape nearest(made.Face(), kernel.faces[i]);
      for (int at = 1; nearest.Value() < kNearest && at <= nearest.NbSolution(); ++at) {
        const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(nearest.PointOnShape1(at));
        if (BRepExtrema_DistShapeShape(point, lid.rim).Value() > kBeside) return true;
      }
    }
    return false;
  });
}

// Adds the faces of voids that lay in what goes. False when there are none.
bool TakeVoids(const Topology& body, const TopoDS_Shape& rest, std::vector<bool>& removed) {
  std::optional<Inside> inside;
  bool isAny = false;
  for (const Lump& lump : body.Lumps()) {
    for (std::uint32_t s = lump.shells.first; lump.shells.count > 1 && s < lump.shells.End(); ++s) {
      const IndexRange faces = body.Shells()[s].faces;
      const auto from = removed.begin() + faces.first;
      if (std::find(from, from + faces.count, true) != from + faces.count) continue;
      const PointAndNormal at = MiddleOf(body.Kernel().faces[faces.first]);
      if (!inside) inside.emplace(rest);
      if ((*inside)(at.point.Translated(at.normal * -1e-4))) continue;
      std::fill(from, from + faces.count, true);
      isAny = true;
    }
  }
  return isAny;
}

// Makes parts of what only the removed faces held together: a room to which a hole led is a void, and two plates that
// stood on pillars are two solids.
TopoDS_Shape InParts(const TopoDS_Shape& rest) {
  std::size_t known = 0;
  for (TopExp_Explorer shell(rest, TopAbs_SHELL); shell.More(); shell.Next()) ++known;
  if (ShellsOf(rest).size() <= known) return rest;  // fewer: some touch each other
  BRep_Builder builder;
  TopoDS_Compound parts;
  builder.MakeCompound(parts);
  for (TopExp_Explorer whole(rest, TopAbs_SOLID); whole.More(); whole.Next()) {
    const TopoDS_Compound solids = SolidsWithin(ShellsOf(whole.Current()));
    for (TopoDS_Iterator solid(solids); solid.More(); solid.Next()) builder.Add(parts, solid.Value());
  }
  for (TopExp_Explorer sheet(rest, TopAbs_SHELL, TopAbs_SOLID); sheet.More(); sheet.Next()) {
    for (const TopoDS_Shell& shell : ShellsOf(sheet.Current())) builder.Add(parts, shell);
  }
  return parts;
}

// A small patch where blends of different widths meet.
bool IsCornerBetween(const Topology& body, std::uint32_t face, const std::vector<bool>& removed) {
  const Face& corner = body.Faces()[face];
  if (corner.kind != SurfaceKind::Spline || corner.loops.count != 1) return false;
  const IndexRange coedges = body.Loops()[corner.loops.first].coedges;
  const double area = AreaOf(body.Kernel().faces[face]);
  std::uint32_t beside = 0;
  for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
    const std::uint32_t partner = body.Coedges()[c].partner;
    if (partner == kNoIndex) return false;
    const std::uint32_t blend = body.Links()->FaceOf(body.Coedges()[partner]);
    if (!removed[blend]) continue;
    if (AreaOf(body.Kernel().faces[blend]) < area) return false;
    ++beside;
  }
  return beside > 1 && 2 * beside >= coedges.count;
}

// Has corners go with the blends round them. The kernel would extend them over the gap, and most times not come back.
void TakeCorners(const Topology& body, std::vector<bool>& removed) {
  for (std::uint32_t face = 0; face < removed.size(); ++face) {
    if (!removed[face] && IsCornerBetween(body, face, removed)) removed[face] = true;
  }
}

// Whether a face is a free-form surface that bends both ways, and that it uses up to its end: it has to grow to close a
// gap.
bool IsHardToExtend(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_BSplineSurface || surface.UDegree() == 1 || surface.VDegree() == 1) return false;
  double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  const auto reachesEnd = [](double from, double to, double first, double last) {
    const double near = 1e-6 * (last - first);
    return from - first < near || last - to < near;
  };
  return (!surface.IsUClosed() && reachesEnd(u0, u1, surface.FirstUParameter(), surface.LastUParameter())) ||
         (!surface.IsVClosed() && reachesEnd(v0, v1, surface.FirstVParameter(), surface.LastVParameter()));
}

// Whether two such surfaces would have to meet: there the kernel may never come back, and asks no progress indicator
// meanwhile.
bool MayNeverClose(const Topology& body, const std::vector<bool>& removed) {
  const auto goes = [&](EntityName face) { return removed[body.Find(EntityKind::Face, face)]; };
  int hard = 0;
  for (std::uint32_t i = 0; i < removed.size(); ++i) {
    const Face& face = body.Faces()[i];
    if (removed[i] || face.kind != SurfaceKind::Spline) continue;
    hard += std::ranges::any_of(Neighbours(*body.Links(), face), goes) && IsHardToExtend(body.Kernel().faces[i]);
  }
  return hard > 1;
}

// The flat and round faces that look the other way in the healed body: the step in a hole now closes it.
std::vector<EntityName> TurnedOver(const Topology& body, const Topology& healed) {
  std::vector<EntityName> turned;
  for (std::size_t i = 0; i < body.Faces().size(); ++i) {
    const std::uint32_t now = healed.Find(EntityKind::Face, body.Faces()[i].name);
    if (now == kNoIndex) continue;
    const auto surface = PlainSurface::Of(healed.Kernel().faces[now]);
    const PointAndNormal before = MiddleOf(body.Kernel().faces[i]);
    if (surface && surface->UpAt(before.point).Dot(before.normal) < 0) turned.push_back(body.Faces()[i].name);
  }
  return turned;
}

// A point just off a face, outside of the material
gp_Pnt AirAt(const Topology& body, std::uint32_t face) {
  gp_Pnt point;
  gp_Pnt2d at;
  BOPTools_AlgoTools3D::PointInFace(body.Kernel().faces[face], point, at, new IntTools_Context);
  return point.Translated(NormalAt(body.Kernel().faces[face], at.X(), at.Y()).normal * 1e-4);
}

// The cavities that opened only into what was removed and that the kernel has filled with it, each with its faces. A
// lone face is the bottom of what goes, and goes with it.
std::vector<std::vector<std::uint32_t>> FilledCavities(const Topology& body, const std::vector<bool>& removed,
                                                       const Topology& healed) {
  std::vector<std::vector<std::uint32_t>> cavities;
  std::vector<bool> seen = removed;
  std::optional<Inside> inside;
  for (std::uint32_t first = 0; first < removed.size(); ++first) {
    if (seen[first]) continue;
    std::vector<std::uint32_t> group{first};
    seen[first] = true;
    for (std::size_t at = 0; at < group.size(); ++at) {
      for (const EntityName name : Neighbours(*body.Links(), body.Faces()[group[at]])) {
        const std::uint32_t next = body.Find(EntityKind::Face, name);
        if (!seen[next]) group.push_back(next), seen[next] = true;
      }
    }
    const auto isFilled = [&](std::uint32_t face) {
      if (healed.Find(EntityKind::Face, body.Faces()[face].name) != kNoIndex) return false;
      if (!inside) inside.emplace(healed.Kernel().shape);
      return (*inside)(AirAt(body, face));
    };
    if (group.size() > 1 && std::ranges::all_of(group, isFilled)) cavities.push_back(std::move(group));
  }
  return cavities;
}

// Cuts such a cavity out again, to where its faces end when they go on. Fails when these don't bound it alone, or when
// others would have to go for them.
HWxResult CutAgain(FeatureName feature, const Topology& body, const std::vector<std::uint32_t>& cavity,
                   TopologyPtr& healed) {
  std::vector<TopologyPtr> walls;
  TopTools_ListOfShape blank, tools;
  blank.Append(healed->Kernel().shape);
  for (const std::uint32_t face : cavity) {
    TopologyPtr sheet;
    HWX_TRY(KeepFaces(
        body, [&](std::uint32_t i) { return i == face; }, sheet));
    const gp_Pnt middle = MiddleOf(body.Kernel().faces[face]).point;
    const WrgPoint3d at(middle.X(), middle.Y(), middle.Z());
    HWX_TRY(WholeSurface(feature, *sheet, BoxOf(*healed), at, walls.emplace_back()));
    tools.Append(walls.back()->Kernel().shape);
  }
  BRepAlgoAPI_Splitter splitter;
  splitter.SetArguments(blank);
  splitter.SetTools(tools);
  splitter.SetNonDestructive(true);
  splitter.Build();
  if (!splitter.IsDone() || splitter.HasErrors()) return Fail(E_KernelFailed, 78);
  for (TopExp_Explorer cell(splitter.Shape(), TopAbs_SOLID); cell.More(); cell.Next()) {
    Inside inside(cell.Current());
    if (!std::ranges::all_of(cavity, [&](std::uint32_t face) { return inside(AirAt(body, face)); })) continue;
    Naming naming(feature);
    for (const TopologyPtr& wall : walls) naming.Follow(*wall, splitter, false);
    TopologyPtr space, cut;
    HWX_TRY(naming.Publish(cell.Current(), space));
    HWX_TRY(Combine(feature, EBoolean::Subtract, *healed, {&space, 1}, cut));
    const auto isThere = [&](EntityName face) { return cut->Find(EntityKind::Face, face) != kNoIndex; };
    if (!std::ranges::all_of(healed->Faces(), isThere, &Face::name)) break;
    if (!std::ranges::all_of(cavity, [&](std::uint32_t face) { return isThere(body.Faces()[face].name); })) break;
    healed = std::move(cut);
    return {};
  }
  return Fail(E_NoEffect, 79);
}

}  // namespace

HWxResult RemoveFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                      TopologyPtr& healed) {
  std::vector<bool> removed(body.Faces().size());
  for (const EntityName face : faces) {
    const std::uint32_t index = body.Find(EntityKind::Face, face);
    if (index == kNoIndex) return Fail(E_BadInput, 57);
    removed[index] = true;
  }
  return KernelCall([&]() -> HWxResult {
    const KernelBody& kernel = body.Kernel();
    Naming naming(feature);
    std::vector<Lid> lids;
    if (Handle(BRepTools_ReShape) change = new BRepTools_ReShape; DropWithLoops(kernel, removed, *change, lids)) {
      TopoDS_Shape rest = change->Apply(kernel.shape);
      if (rest.IsNull()) return Fail(E_NoEffect, 65);
      if (HasWallsThrough(lids, kernel, removed)) return Fail(E_CavityBehind, 66);
      if (TakeVoids(body, rest, removed)) {
        change = new BRepTools_ReShape;
        DropWithLoops(kernel, removed, *change, lids);
        rest = change->Apply(kernel.shape);
        if (rest.IsNull()) return Fail(E_NoEffect, 67);
      }
      naming.FollowImages(body, [&](const TopoDS_Shape& face) { return change->Value(face); });
      return naming.Publish(InParts(rest), healed);
    }
    TakeCorners(body, removed);
    if (MayNeverClose(body, removed)) return Fail(E_KernelFailed, 72);
    TopologyPtr copy;
    HWX_TRY(WritableCopy(body, copy, true));
    BRepAlgoAPI_Defeaturing heal;
    heal.SetShape(copy->Kernel().shape);
    for (std::size_t i = 0; i < removed.size(); ++i) {
      if (removed[i]) heal.AddFaceToRemove(copy->Kernel().faces[i]);
    }
    heal.SetToFillHistory(true);
    heal.Build();
    // Faces that it can't remove stay, with a warning only.
    if (!heal.IsDone() || heal.HasErrors() || heal.HasWarnings()) return Fail(E_KernelFailed, 77);
    naming.Follow(*copy, heal, false);
    TopologyPtr made;
    HWX_TRY(naming.Publish(heal.Shape(), made));
    std::vector<EntityName> all = TurnedOver(body, *made);
    if (!all.empty()) {  // they belong to what was removed
      all.insert(all.end(), faces.begin(), faces.end());
      return RemoveFaces(feature, body, all, healed);
    }
    for (const std::vector<std::uint32_t>& cavity : FilledCavities(body, removed, *made)) {
      if (!CutAgain(feature, body, cavity, made).IsOk()) return Fail(E_FillsCavity, 80);
    }
    HWX_TRY(UniteMeetingLumps(feature, made));  // a part that stood over a hole now stands on what closes it
    healed = std::move(made);
    return {};
  });
}

HWxResult remove_faces(const std::vector<ZOxFACE>& faces) {
  std::map<ZOxBODY, std::vector<EntityName>> names;
  for (const ZOxFACE& face : faces) {
    if (!face) return Fail(E_BadInput, 86);
    names[ZOxBODY(ZOxENTITY(face.Record()))].push_back(face.Name());
  }
  std::vector<std::pair<ZOxBODY, TopologyPtr>> changed;
  for (const auto& [body, own] : names) {
    TopologyPtr healed;
    HWX_TRY(RemoveFaces(kRemoved, *body.Topology(), own, healed));
    changed.emplace_back(body, std::move(healed));
  }
  for (auto& [body, healed] : changed) body.Record()->Set(std::move(healed));
  return {};
}

}  // namespace zox
