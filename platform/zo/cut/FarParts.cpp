/*
 * Splits a solid into what a cut can reach and the parts on inner loops of plane faces that it
 * cannot, and later joins both again. The constructor lets Parting group the faces, choose what
 * stays and number what goes; MakeRest then builds a smaller solid with the rims in holes_ closed.
 * PutBack looks up what the cut made of the closed faces, gives them their rims again and adds the
 * parts. holes_ keeps the order of the face indices, since MakeRest and Fill walk it in one pass.
 * A step that refuses leaves rest_ null.
 */
#include "zo/cut/FarParts.h"

#include <BRepBndLib.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <gp_Lin.hxx>
#include <numeric>

#include "zo/body/Moments.h"
#include "zo/body/Touch.h"
#include "zo/cut/Rims.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr std::size_t kFewest = 12;  // faces that have to go, or it is not worth it
constexpr double kReach = 1e-3;      // of the tools beyond themselves

// Sorts members into groups that hang together.
class Groups {
 public:
  explicit Groups(std::size_t count) : next_(count) { std::iota(next_.begin(), next_.end(), 0); }
  // Shortens the chain while walking it, so even a query writes to next_; that is why
  // Parting::IsStaying is not const. A later Join may change the answer.
  std::uint32_t Of(std::uint32_t member) {
    while (next_[member] != member) member = next_[member] = next_[next_[member]];
    return member;
  }
  void Join(std::uint32_t a, std::uint32_t b) { next_[Of(a)] = Of(b); }

 private:
  std::vector<std::uint32_t> next_;
};

bool IsPlane(const TopoDS_Face& face) {
  TopLoc_Location location;
  return !Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face, location)).IsNull();
}

// Whether two neighbours may lie in one surface.
bool MayBeOne(const Topology& body, std::uint32_t a, std::uint32_t b) {
  if (body.Faces()[a].kind != body.Faces()[b].kind) return false;
  const auto axisOf = [&](std::uint32_t face, gp_Ax1& axis) {
    TopLoc_Location location;
    const auto surface =
        Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(body.Kernel().faces[face], location));
    if (!surface.IsNull()) axis = surface->Axis().Transformed(location.Transformation());
    return !surface.IsNull();
  };
  gp_Ax1 first, second;
  if (!axisOf(a, first) || !axisOf(b, second)) return true;
  if (!first.IsParallel(second, kReach)) return false;
  // Neighbours share an edge, so parallel planes are enough; for other kinds the axes must also
  // lie within 0.001 of each other. Parallel cylinders 5 apart are two surfaces, but radii are not
  // compared, so coaxial ones of different size still count.
  return body.Faces()[a].kind == SurfaceKind::Plane || gp_Lin(first).Distance(second.Location()) < kReach;
}

// Finds how a solid falls into parts. Its faces hang together over their edges, but not over the rim of a hole in a
// plane face: what stands on one rim is one part.
class Parting {
 public:
  struct Rim {
    std::uint32_t face, loop;
    std::uint32_t beyond = kNoIndex;  // the first face on its other side
  };

  explicit Parting(const Topology& solid)
      : solid_(solid), links_(*solid.Links()), groups_(links_.faces.size()), stays_(links_.faces.size(), true) {}

  const std::vector<Rim>& Rims() const { return rims_; }
  bool IsStaying(std::uint32_t face) { return stays_[groups_.Of(face)]; }

  // Prepare the parting; both are false for a solid that is unusual.
  bool FindRims();
  bool FindGroups();
  void Choose(std::span<const TopologyPtr> tools);  // what stays
  bool MayUnite();                                  // whether the kernel would unite faces or edges of what goes
  // Numbers the parts that go: those that stand on each other go and come back together. False when few go, or the rest
  // falls apart.
  bool Number(std::vector<std::uint32_t>& parts);
  bool TouchRest(const std::vector<char>& isGone);  // in a point, but for the rims that go

 private:
  std::pair<std::uint32_t, std::uint32_t> Beside(const Edge& edge) const {
    const Coedge& one = links_.coedges[edge.coedge];
    return {links_.FaceOf(one), links_.FaceOf(links_.coedges[one.partner])};
  }

  const Topology& solid_;
  const TopologyLinks& links_;
  std::vector<std::uint32_t> rimOf_;  // by loop
  std::vector<Rim> rims_;
  Groups groups_;
  // Only the entry at the index that Groups::Of returns counts, so nothing may be joined once
  // Choose has written here.
  std::vector<char> stays_;  // by group
};

bool Parting::FindRims() {
  if (links_.faces.size() < 2 * kFewest || !solid_.IsSolid() || links_.shells.size() != 1) return false;
  if (solid_.GetMarks().Has(Mark::NoMerge)) return false;
  rimOf_.assign(links_.loops.size(), kNoIndex);
  for (std::uint32_t f = 0; f < links_.faces.size(); ++f) {
    const IndexRange loops = links_.faces[f].loops;
    const TopoDS_Face& shape = solid_.Kernel().faces[f];
    // As many children as loops lets FindParts take a wire by the offset of its loop.
    const bool isPlain = links_.faces[f].kind == SurfaceKind::Plane && loops.count > 1 &&
                         shape.NbChildren() == static_cast<int>(loops.count) && IsPlane(shape);
    for (std::uint32_t l = loops.first; isPlain && l < loops.End(); ++l) {
      if (links_.loops[l].external) continue;
      rimOf_[l] = static_cast<std::uint32_t>(rims_.size());
      rims_.push_back({f, l});
    }
  }
  return !rims_.empty();
}

bool Parting::FindGroups() {
  for (const Edge& edge : links_.edges) {
    const Coedge& one = links_.coedges[edge.coedge];
    // The two sides of an edge must name each other; an open edge has no face beyond it.
    if (one.partner == kNoIndex || links_.coedges[one.partner].partner != edge.coedge) return false;
    const Coedge& other = links_.coedges[one.partner];
    if (one.loop == kNoIndex || other.loop == kNoIndex) return false;
    const auto [a, b] = Beside(edge);
    const std::uint32_t rimA = rimOf_[one.loop], rimB = rimOf_[other.loop];
    // An edge that is a rim on neither side, or on both, ties its faces together. With a rim on
    // one side, the face with the hole stays separate, and the face opposite joins those already
    // met over that rim: of a square pocket the first wall becomes beyond and the other three join
    // its group.
    if ((rimA == kNoIndex) == (rimB == kNoIndex)) {
      groups_.Join(a, b);
      continue;
    }
    std::uint32_t& beyond = rims_[rimA == kNoIndex ? rimB : rimA].beyond;
    const std::uint32_t face = rimA == kNoIndex ? a : b;
    beyond == kNoIndex ? void(beyond = face) : groups_.Join(beyond, face);
  }
  return std::ranges::none_of(rims_, [](const Rim& rim) { return rim.beyond == kNoIndex; });
}

// Chooses the parts that stay: those that a tool comes near, that stand on no rim or on their own, and those on which
// something stands that stays.
void Parting::Choose(std::span<const TopologyPtr> tools) {
  std::vector<Bnd_Box> reaches(tools.size()), boxes(links_.faces.size());
  for (std::size_t i = 0; i < tools.size(); ++i) {
    BRepBndLib::Add(tools[i]->Kernel().shape, reaches[i], false);
    reaches[i].Enlarge(kReach);
  }
  // Boxes collect at the index that stands for the group; the other entries stay void and are
  // skipped below.
  for (std::uint32_t f = 0; f < boxes.size(); ++f) AddAround(solid_, f, boxes[groups_.Of(f)]);
  for (const Rim& rim : rims_) stays_[groups_.Of(rim.beyond)] = false;
  for (std::uint32_t f = 0; f < boxes.size(); ++f) {
    const auto isNear = [&](const Bnd_Box& reach) { return !reach.IsOut(boxes[f]); };
    if (groups_.Of(f) == f && !stays_[f]) stays_[f] = std::ranges::any_of(reaches, isNear);
  }
  // What carries a staying part has to stay as well, and this can pass down a stack: a tool near
  // the top boss keeps the one below it, then the face under that. A rim that leads back into its
  // own group keeps it too, as there is no separate part to take off. Another pass follows only
  // when a group has just turned to staying, so the loop ends.
  for (bool changes = true; changes;) {
    changes = false;
    for (const Rim& rim : rims_) {
      const bool holds = IsStaying(rim.beyond) || groups_.Of(rim.beyond) == groups_.Of(rim.face);
      if (!holds || IsStaying(rim.face)) continue;
      stays_[groups_.Of(rim.face)] = changes = true;
    }
  }
}

bool Parting::MayUnite() {
  std::vector<std::uint32_t> uses(links_.vertices.size());
  for (const Edge& edge : links_.edges) {
    if (edge.start != kNoIndex) ++uses[edge.start], ++uses[edge.end];
  }
  return std::ranges::any_of(links_.edges, [&](const Edge& edge) {
    const auto [a, b] = Beside(edge);
    if (IsStaying(a) && IsStaying(b)) return false;
    // A vertex with two uses joins just two edge ends, so the kernel might drop it and run a
    // straight edge on into the next. Whether the other edge really is in line is not looked at.
    const bool isInLine = edge.kind == CurveKind::Line && (uses[edge.start] == 2 || uses[edge.end] == 2);
    return isInLine || MayBeOne(solid_, a, b);
  });
}

bool Parting::Number(std::vector<std::uint32_t>& parts) {
  Groups joined(links_.faces.size());
  for (const Edge& edge : links_.edges) {
    const auto [a, b] = Beside(edge);
    // Rims do not divide here: going faces join even over one, so a pocket within a pocket gets a
    // single number. The numbers are face indices and may have gaps.
    if (IsStaying(a) == IsStaying(b)) joined.Join(a, b);
  }
  parts.assign(links_.faces.size(), kNoIndex);
  std::uint32_t rest = kNoIndex;
  std::size_t gone = 0;
  for (std::uint32_t f = 0; f < parts.size(); ++f) {
    if (!IsStaying(f)) {
      parts[f] = joined.Of(f);
      ++gone;
    } else if (rest == kNoIndex) {
      rest = joined.Of(f);
    } else if (rest != joined.Of(f)) {
      return false;
    }
  }
  return gone >= kFewest && rest != kNoIndex;
}

bool Parting::TouchRest(const std::vector<char>& isGone) {
  // A vertex is far when a going face or a closed rim uses it, and near when anything else does. A
  // pocket whose rim has a corner on the outer loop of its face marks that vertex both ways, so
  // the rest would still touch the part there.
  std::vector<char> isFar(links_.vertices.size(), false), isNear = isFar;
  for (const Coedge& coedge : links_.coedges) {
    const std::uint32_t start = links_.StartOf(coedge);
    if (start == kNoIndex) continue;
    (isGone[coedge.loop] || !IsStaying(links_.FaceOf(coedge)) ? isFar : isNear)[start] = true;
  }
  return !std::ranges::equal(isFar, isNear, [](char far, char near) { return !(far && near); });
}

// One vertex stands for the whole rim, as no tool comes near it and the cut cannot have divided
// it. A point on the border does not count as enclosed.
bool Encloses(const TopoDS_Face& face, const TopoDS_Shape& rim) {
  const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(rim, TopAbs_VERTEX).Current()));
  return BRepClass_FaceClassifier(face, point, kReach / 10).State() == TopAbs_IN;
}

}  // namespace

FarParts::FarParts(const Topology& solid, std::span<const TopologyPtr> tools) : solid_(solid) {
  if (!FindParts(tools) || !MakeRest()) rest_.Nullify();
}

bool FarParts::FindParts(std::span<const TopologyPtr> tools) {
  Parting parting(solid_);
  if (!parting.FindRims() || !parting.FindGroups()) return false;
  parting.Choose(tools);
  if (parting.MayUnite() || !parting.Number(parts_)) return false;

  const TopologyLinks& links = *solid_.Links();
  std::vector<char> isGone(links.loops.size(), false);
  std::vector<TopoDS_Shape> wires;
  std::uint32_t last = kNoIndex;
  for (const auto& [face, loop, beyond] : parting.Rims()) {
    // Rims on going faces come back with their part; only those between a staying face and a going
    // part are closed.
    if (!parting.IsStaying(face) || parting.IsStaying(beyond)) continue;
    if (face != last) wires = WiresOf(solid_.Kernel().faces[face]);
    last = face;
    // The wires are fetched once for a run of rims in one face. Loop 42 of a face whose loops
    // begin at 40 takes wire 2.
    holes_.push_back({face, parts_[beyond], wires[loop - links.faces[face].loops.first]});
    isGone[loop] = true;
  }
  return !parting.TouchRest(isGone);
}

bool FarParts::MakeRest() {
  BRep_Builder builder;
  TopoDS_Shell shell;
  builder.MakeShell(shell);
  auto hole = holes_.begin();
  for (std::uint32_t f = 0; f < parts_.size(); ++f) {
    if (parts_[f] != kNoIndex) continue;
    const TopoDS_Face& face = solid_.Kernel().faces[f];
    if (hole == holes_.end() || hole->face != f) {
      builder.Add(shell, face);
      continue;
    }
    TopTools_MapOfShape rims;
    for (; hole != holes_.end() && hole->face == f; ++hole) rims.Add(hole->rim);
    std::vector<TopoDS_Shape> wires = WiresOf(face);
    std::erase_if(wires, [&](const TopoDS_Shape& wire) { return rims.Contains(wire); });
    closed_.Bind(face, WithWires(face, wires));
    builder.Add(shell, closed_(face));
  }
  // The builder does not derive this flag, so it is set by hand; the rims towards the missing
  // parts are gone by now.
  shell.Closed(true);
  TopoDS_Solid rest;
  builder.MakeSolid(rest);
  builder.Add(rest, shell);
  rest_ = rest;
  return VolumeIn(rest_) > 0;
}

// Without a closed face the argument itself comes back by reference, so it has to outlive the use
// of the result.
const TopoDS_Shape& FarParts::OfRest(const TopoDS_Shape& face) const {
  const TopoDS_Shape* closed = closed_.Seek(face);
  return closed ? *closed : face;
}

// Puts the rims into the faces that the cut has left there.
bool FarParts::Fill(const Images& images, const TopoDS_Shape& result, PartsOnRims& parts) const {
  TopTools_IndexedMapOfShape faces;  // as they are turned there
  TopExp::MapShapes(result, TopAbs_FACE, faces);
  for (std::size_t first = 0, end = 0; first < holes_.size(); first = end) {
    const TopoDS_Face& face = solid_.Kernel().faces[holes_[first].face];
    while (end < holes_.size() && holes_[end].face == holes_[first].face) ++end;
    const TopTools_ListOfShape left = images(closed_(face));
    std::size_t filled = first;
    for (const TopoDS_Shape& image : left) {
      if (!faces.Contains(image)) return false;
      const TopoDS_Shape& one = faces(faces.FindIndex(image));
      std::vector<TopoDS_Shape> wires = WiresOf(one);
      const std::size_t before = wires.size();
      for (std::size_t i = first; i < end; ++i) {
        // A single image takes all rims unasked; only when the cut has split the face does each
        // rim look for the image around it.
        if (left.Extent() > 1 && !Encloses(TopoDS::Face(one), holes_[i].rim)) continue;
        wires.push_back(holes_[i].rim);
        parts.rims.emplace_back(one, holes_[i].part);
        ++filled;
      }
      if (wires.size() == before) continue;
      // An image that is still the closed face gives way to the original, which has its rims
      // already.
      const bool isAsBefore = one.IsSame(closed_(face));
      // Two closed faces may have become one face of the result; the map has one entry for it, so
      // this refuses.
      if (parts.filled.Contains(one)) return false;
      parts.filled.Add(one, isAsBefore ? TopoDS_Shape(face) : WithWires(one, wires));
    }
    // Holes 3 to 5 give first = 3 and end = 6; if one rim finds no image, filled stops at 5. A
    // face that the cut removed fails here too, as it has no image.
    if (filled != end) return false;
  }
  return true;
}

bool FarParts::PutBack(const Images& images, TopoDS_Shape& result, Naming& naming) const {
  PartsOnRims parts;
  // Fill comes first because it changes neither result nor naming: when it refuses, both are as
  // they were.
  if (!Fill(images, result, parts)) return false;
  for (std::uint32_t f = 0; f < parts_.size(); ++f) {
    if (parts_[f] == kNoIndex) continue;
    parts.faces.emplace_back(solid_.Kernel().faces[f], parts_[f]);
    // These faces did not go through the cut, so naming has to be given their names directly.
    naming.Keep(solid_.Kernel().faces[f], solid_.Faces()[f].name);
  }
  for (int i = 1; i <= parts.filled.Extent(); ++i) naming.KeepNameOf(parts.filled.FindKey(i), parts.filled(i));
  return parts.PutInto(result);
}

}  // namespace zox
