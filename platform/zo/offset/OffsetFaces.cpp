#include "zo/offset/OffsetFaces.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <IntTools_Context.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>
#include <numeric>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Meeting.h"
#include "zo/body/Moments.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"
#include "zo/offset/cells/MoveByCells.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\OffsetFaces"};

// Whether all entities are still there. Else a face has run into another one, and the kernel's answer may be wrong.
bool HasAllOf(const Topology& body, const Topology& before) {
  const auto isIn = [&](EntityKind kind) {
    return [&body, kind](const auto& entity) { return body.Find(kind, entity.name) != kNoIndex; };
  };
  return body.Faces().size() == before.Faces().size() && body.Edges().size() == before.Edges().size() &&
         std::ranges::all_of(before.Faces(), isIn(EntityKind::Face)) &&
         std::ranges::all_of(before.Edges(), isIn(EntityKind::Edge));
}

// Whether only these faces are gone: they went into the body and out at the other side. A fillet that has passed its
// axis is gone, too, but leaves more than there was.
bool WentThrough(const Topology& body, const Topology& before, std::span<const FaceDistance> faces) {
  const auto isMoved = [&](const Face& face) {
    return std::ranges::find(faces, face.name, &FaceDistance::face) != faces.end();
  };
  return std::ranges::all_of(faces, [](const FaceDistance& face) { return face.distance < 0; }) &&
         body.Faces().size() + faces.size() == before.Faces().size() &&
         std::ranges::all_of(
             before.Faces(),
             [&](const Face& face) { return isMoved(face) != (body.Find(EntityKind::Face, face.name) != kNoIndex); }) &&
         VolumeIn(body.Kernel().shape) < VolumeIn(before.Kernel().shape);
}

// Whether the moved faces are still there, and no other face has come to look the other way: some may be gone.
bool TookOthersAway(const Topology& body, const Topology& before, std::span<const FaceDistance> faces) {
  const auto comesFromOne = [&](const Face& now) {
    return std::ranges::any_of(before.Faces(), [&](const Face& face) { return body.ComesFrom(now.name, face.name); });
  };
  return std::ranges::all_of(body.Faces(), comesFromOne) && std::ranges::all_of(faces, [&](const FaceDistance& moved) {
           return std::ranges::any_of(body.Faces(),
                                      [&](const Face& now) { return body.ComesFrom(now.name, moved.face); });
         });
}

// Whether a face that has risen closes a hole or a pocket in it, whose walls are gone. Such a one stays open, however
// high the face rises.
bool ClosesHole(const Topology& body, const Topology& before, std::span<const FaceDistance> faces) {
  const auto isGone = [&](EntityName face) {
    return std::ranges::none_of(body.Faces(), [&](const Face& now) { return body.ComesFrom(now.name, face); });
  };
  return std::ranges::any_of(faces, [&](const FaceDistance& face) {
    const std::uint32_t index = before.Find(EntityKind::Face, face.face);
    const IndexRange loops = before.Faces()[index].loops;
    for (std::uint32_t l = loops.first; face.distance > 0 && l < loops.End(); ++l) {
      const Loop& loop = before.Loops()[l];
      if (loop.external) continue;
      for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
        const Coedge& wall = before.Coedges()[before.Coedges()[c].partner];
        if (!isGone(before.Faces()[before.Links()->FaceOf(wall)].name)) continue;
        if (MeetingAt(before, wall.edge).kind == EMeeting::Convex) return true;
      }
    }
    return false;
  });
}

// Makes one of faces that have come to lie flush where those between them are gone.
HWxResult UniteNewNeighbours(FeatureName feature, const Topology& before, TopologyPtr& moved) {
  return KernelCall([&]() -> HWxResult {
    TopTools_ListOfShape old;
    for (std::size_t i = 0; i < moved->Edges().size(); ++i) {
      const bool isOld = before.Find(EntityKind::Edge, moved->Edges()[i].name) != kNoIndex;
      if (isOld) old.Append(moved->Kernel().edges[i]);
    }
    Naming naming(feature);
    naming.FollowImages(*moved, [](const TopoDS_Shape& face) { return face; });
    TopologyPtr united;
    HWX_TRY(naming.PublishCut(moved->Kernel().shape, united, old));
    moved = std::move(united);
    return {};
  });
}

bool StandsUpright(const TopoDS_Face& face, const gp_Dir& up) {
  const BRepAdaptor_Surface surface(face, false);
  switch (surface.GetType()) {
    case GeomAbs_Plane:
      return std::abs(surface.Plane().Axis().Direction().Dot(up)) < 1e-9;
    case GeomAbs_Cylinder:
      return surface.Cylinder().Axis().Direction().IsParallel(up, 1e-9);
    case GeomAbs_SurfaceOfExtrusion:
      return surface.Direction().IsParallel(up, 1e-9);
    default:
      return false;
  }
}

// Moves one face of a solid that can't simply go within its neighbours.
class SingleFace {
 public:
  SingleFace(FeatureName feature, const Topology& body, const FaceDistance& face)
      : feature_(feature), body_(body), face_(face), index_(body.Find(EntityKind::Face, face.face)) {}

  HWxResult Move(TopologyPtr& moved) const {
    const auto byItself = [&](TopologyPtr& made) {
      HWX_TRY(OffsetBody(feature_, body_, 0, {&face_, 1}, EOffset::Moved, made));
      return HasAllOf(*made, body_) ? HWxResult() : Fail(E_NoEffect, 73);
    };
    TopologyPtr made;
    if (Attempt([&] { return byItself(made); })) {
      moved = std::move(made);
      return {};
    }
    return MoveByTool(moved);
  }

  HWxResult MoveByTool(TopologyPtr& moved) const {
    return body_.Faces()[index_].kind == SurfaceKind::Plane ? MoveFlat(false, moved) : GrowRound(moved);
  }

  HWxResult MoveFlat(bool mayPart, TopologyPtr& moved) const {
    TopologyPtr copy, tool;
    HWX_TRY(WritableCopy(body_, copy));
    HWX_TRY(KernelCall([&]() -> HWxResult {
      const TopoDS_Face& face = copy->Kernel().faces[index_];
      const gp_Vec up = MiddleOf(face).normal;
      if (!IsFramedUpright(gp_Dir(up), mayPart)) return Fail(E_KernelFailed, 95);
      BRepPrimAPI_MakePrism prism(face_.distance > 0 ? WithoutBosses(face, up) : face, up * face_.distance);
      Naming naming(feature_);
      naming.Keep(prism.LastShape(), face_.face);
      naming.Number(prism.FirstShape(), 0);
      naming.Follow(*copy, prism);
      HWX_TRY(naming.Publish(prism.Shape(), tool));
      tool = WithOrigins(*tool, OriginsOfWalls());
      return {};
    }));
    return Apply(face_.distance > 0, tool, moved);
  }

 private:
  // Where a neighbour leads up to the face, a wall of the prism goes on from it: people know that by the neighbour, or
  // by the part of it that is there.
  Origins OriginsOfWalls() const {
    Origins origins;
    for (const auto& [edge, beside] : BordersOf(body_, index_)) {
      if (MeetingAt(body_, edge).kind != (face_.distance > 0 ? EMeeting::Convex : EMeeting::Concave)) continue;
      const gp_Pnt at = EdgeFrame(EdgeInFace(body_, edge, beside), body_.Kernel().faces[beside], 0.5).point;
      const EntityName there = NameAt(body_, EntityKind::Face, beside, {at.X(), at.Y(), at.Z()});
      const EntityName wall = Mix(feature_, body_.Edges()[edge].name, static_cast<std::uint64_t>(EntityKind::Edge));
      for (const EntityName known : KnownFaces(body_, EntityKind::Face, there)) origins.emplace_back(wall, known);
    }
    return origins;
  }

  // Adds a tool to the body or cuts it off. Its face takes over the name.
  HWxResult Apply(bool adds, const TopologyPtr& tool, TopologyPtr& moved) const {
    const TopologyPtr blank = WithNames(body_, {{face_.face, Mix(feature_, face_.face)}});
    return Combine(feature_, adds ? EBoolean::Unite : EBoolean::Subtract, *blank, {&tool, 1}, moved);
  }

  // Whether the neighbours go on upright, or may stay behind where they meet the face smoothly.
  bool IsFramedUpright(const gp_Dir& up, bool mayPart) const {
    const IndexRange loops = body_.Faces()[index_].loops;
    for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
      const IndexRange coedges = body_.Loops()[l].coedges;
      for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
        const Coedge& partner = body_.Coedges()[body_.Coedges()[c].partner];
        if (StandsUpright(body_.Kernel().faces[body_.Links()->FaceOf(partner)], up)) continue;
        if (!mayPart || MeetingAt(body_, partner.edge).kind != EMeeting::Smooth) return false;
      }
    }
    return true;
  }

  // The face as it rises: round holes, but over bosses.
  TopoDS_Face WithoutBosses(const TopoDS_Face& face, const gp_Vec& up) const {
    const TopoDS_Wire outer = BRepTools::OuterWire(face);
    TopoDS_Shape reduced = face.EmptyCopied();
    reduced.Orientation(TopAbs_FORWARD);
    BRep_Builder builder;
    for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next()) {
      bool stays = wire.Value().IsSame(outer);
      if (!stays) {
        const BRepBuilderAPI_MakeFace area(TopoDS::Wire(wire.Value()), true);
        gp_Pnt inside;
        gp_Pnt2d parameters;
        BOPTools_AlgoTools3D::PointInFace(area.Face(), inside, parameters, new IntTools_Context);
        const gp_Pnt below = inside.Translated(up * -1e-4);
        stays = BRepClass3d_SolidClassifier(body_.Kernel().shape, below, 1e-7).State() == TopAbs_OUT;
      }
      if (stays) builder.Add(reduced, wire.Value());
    }
    return TopoDS::Face(reduced.Oriented(face.Orientation()));
  }

  // Grows the solid within a round wall. What that adds is cut off the body or joined to it: the rest stays as it is,
  // for a boss may have a hole, and a hole a pin.
  HWxResult GrowRound(TopologyPtr& moved) const {
    TopologyPtr part, grown;
    bool isBoss = false;
    HWX_TRY(KernelCall([&] { return PartWithin(part, isBoss); }));
    const double growth = isBoss ? face_.distance : -face_.distance;
    if (!(growth > 0)) return Fail(E_KernelFailed, 143);  // what it leaves free is not known
    const FaceDistance wall{face_.face, growth};
    HWX_TRY(OffsetBody(feature_, *part, 0, {&wall, 1}, EOffset::Moved, grown));
    const TopologyPtr core = Renamed(*part, Mix(feature_, 2));
    HWX_TRY(Combine(feature_, EBoolean::Subtract, *grown, {&core, 1}, grown));
    return Apply(isBoss, grown, moved);
  }

  HWxResult PartWithin(TopologyPtr& part, bool& isBoss) const {
    TopologyPtr copy;
    HWX_TRY(WritableCopy(body_, copy));
    const TopoDS_Face& face = copy->Kernel().faces[index_];
    BRepBuilderAPI_Sewing sewing(1e-6);
    sewing.Add(face);
    const IndexRange loops = copy->Faces()[index_].loops;
    for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
      const IndexRange coedges = copy->Loops()[l].coedges;
      BRepBuilderAPI_MakeWire rim;
      for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
        const Coedge& beside = copy->Coedges()[copy->Coedges()[c].partner];
        const Face& next = copy->Faces()[copy->Links()->FaceOf(beside)];
        if (next.kind != SurfaceKind::Plane && next.name != face_.face) return Fail(E_KernelFailed, 164);
        rim.Add(copy->Kernel().edges[copy->Coedges()[c].edge]);
      }
      if (!rim.IsDone()) return Fail(E_KernelFailed, 163);
      const BRepBuilderAPI_MakeFace cap(rim.Wire(), true);
      if (!cap.IsDone()) return Fail(E_KernelFailed, 165);
      sewing.Add(cap.Face());
    }
    sewing.Perform();
    const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
    if (shells.size() != 1 || !BRep_Tool::IsClosed(shells.front())) return Fail(E_KernelFailed, 170);
    TopoDS_Solid solid;
    BRep_Builder builder;
    builder.MakeSolid(solid);
    builder.Add(solid, shells.front());
    Naming naming(feature_);
    const TopoDS_Shape sewn = sewing.ModifiedSubShape(face);
    naming.Keep(sewn, face_.face);
    naming.Keep(face, face_.face);
    HWX_TRY(naming.Publish(solid, part));
    const std::uint32_t wall = part->Find(EntityKind::Face, face_.face);
    isBoss = MiddleOf(part->Kernel().faces[wall]).normal.Dot(MiddleOf(face).normal) > 0;
    return {};
  }

  FeatureName feature_;
  const Topology& body_;
  const FaceDistance& face_;
  std::uint32_t index_;
};

}  // namespace

HWxResult OffsetFaces(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                      TopologyPtr& moved, bool numbersFaces) {
  const auto isWrong = [&](const FaceDistance& face) {
    return body.Find(EntityKind::Face, face.face) == kNoIndex || !std::isfinite(face.distance);
  };
  if (!body.IsSolid() || faces.empty() || std::ranges::any_of(faces, isWrong)) return Fail(E_BadInput, 193);
  TopologyPtr made;
  const auto allAtOnce = [&]() -> HWxResult {
    HWX_TRY(OffsetBody(feature, body, 0, faces, EOffset::Moved, made));
    if (HasAllOf(*made, body)) return {};
    if (!HasOnlyPlainFaces(body)) return Fail(E_NoEffect, 197);
    if (WentThrough(*made, body, faces)) return {};
    if (!TookOthersAway(*made, body, faces) || ClosesHole(*made, body, faces)) return Fail(E_NoEffect, 198);
    return UniteNewNeighbours(feature, body, made);
  };
  std::vector<std::size_t> order(faces.size());
  std::iota(order.begin(), order.end(), 0);
  const auto inTurn = [&]() -> HWxResult {
    made = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
    for (const std::size_t i : order) {
      if (made->Find(EntityKind::Face, faces[i].face) == kNoIndex) return Fail(E_NoEffect, 202);
      const TopologyPtr before = made;
      const SingleFace face(Mix(feature, numbersFaces ? i : faces[i].face), *before, faces[i]);
      HWX_TRY(faces.size() == 1 ? face.MoveByTool(made) : face.Move(made));  // one alone has been tried above
    }
    return {};
  };
  if (!Attempt(allAtOnce) && (faces.size() == 1 || !Attempt(inTurn))) {
    std::ranges::reverse(order);  // of two walls that go the same way, one may have run past the other
    HWX_TRY(inTurn());
  }
  if (made->Faces().empty()) return Fail(E_InvalidResult, 208);  // pushed right through the body
  moved = std::move(made);
  return {};
}

HWxResult LiftFlatFace(FeatureName feature, const Topology& body, const FaceDistance& face, TopologyPtr& lifted) {
  return SingleFace(feature, body, face).MoveFlat(true, lifted);
}

bool LeaveOthersAlone(const Topology& before, std::span<const FaceDistance> faces, const Topology& moved) {
  const auto isGone = [&](EntityName face) {
    return std::ranges::none_of(moved.Faces(), [&](const Face& now) { return moved.ComesFrom(now.name, face); });
  };
  const auto normalOf = [&](std::size_t face) { return MiddleOf(before.Kernel().faces[face]).normal; };
  return std::ranges::any_of(faces, [&](const FaceDistance& face) {
    const std::uint32_t index = before.Find(EntityKind::Face, face.face);
    if (!isGone(face.face) || std::ranges::none_of(Neighbours(*before.Links(), before.Faces()[index]), isGone)) {
      return false;
    }
    const gp_Vec out = normalOf(index);
    for (std::size_t i = 0; i < before.Faces().size(); ++i) {
      if (normalOf(i).Dot(out) < -0.1 && isGone(before.Faces()[i].name)) return true;
    }
    return false;
  });
}

}  // namespace zox
