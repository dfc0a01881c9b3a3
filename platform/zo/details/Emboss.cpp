#include "zo/details/Emboss.h"

#include <BRepBndLib.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax3.hxx>
#include <set>

#include "hwx/HWxResultMessageParent.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"
#include "zo/sweep/Profiles.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Emboss"};

// The name by which the body knows a face of the result: its own, or one that it had before it was split, be it into
// other pieces; 0: none.
EntityName KnownFace(const Topology& body, const Topology& result, EntityName face) {
  while (face && find_pieces(body, EntityKind::Face, face).empty()) face = result.Origin(face);
  return face;
}

// Finishes an embossing, which must leave something new to be seen of the body.
HWxResult Finish(const Topology& body, const Topology& made, TopologyPtr& embossed) {
  const auto isNew = [&](const Face& face) { return !KnownFace(body, made, face.name); };
  if (std::ranges::none_of(made.Faces(), isNew)) return Fail(E_NoEffect, 44);
  NewNames names = LastPieces(made);
  std::erase_if(names, [&](const auto& name) { return body.Find(EntityKind::Face, name.first) != kNoIndex; });
  embossed = WithNames(made, names);
  return {};
}

WrgVector3d VectorTo(const gp_Pnt& point) { return {point.X(), point.Y(), point.Z()}; }

gp_Pnt PointOf(const Topology& wire) {
  return BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(wire.Kernel().shape, TopAbs_VERTEX).Current()));
}

// Points all over the face
std::vector<PointAndNormal> PointsOn(const TopoDS_Face& face) {
  constexpr int kRows = 7;
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  std::vector<PointAndNormal> points;
  for (int i = 0; i < kRows * kRows; ++i) {
    const double u = u0 + (u1 - u0) * (i / kRows + 0.5) / kRows, v = v0 + (v1 - v0) * (i % kRows + 0.5) / kRows;
    if (BRepClass_FaceClassifier(face, gp_Pnt2d(u, v), 1e-9).State() == TopAbs_IN)
      points.push_back(NormalAt(face, u, v));
  }
  return points;
}

// Takes areas of a plane to a body and back.
class Embossing {
 public:
  Embossing(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into)
      : feature_(feature), body_(body), wires_(outlines), into_(into.normal()) {}

  HWxResult Start() {
    if (!body_ || !body_->IsSolid() || wires_.empty() || into_.length() == 0) return Fail(E_BadInput, 57);
    return KernelCall([&]() -> HWxResult {
      const double level = VectorTo(PointOf(*wires_.front())).dot(into_);
      const BBox box = BoxOf(*body_);
      for (int corner = 0; corner < 8; ++corner) {
        const WrgVector3d at(corner & 1 ? box.Max().x : box.Min().x, corner & 2 ? box.Max().y : box.Min().y,
                             corner & 4 ? box.Max().z : box.Min().z);
        above_ = std::max(above_, level - at.dot(into_));
        below_ = std::max(below_, at.dot(into_) - level);
      }
      for (const TopologyPtr& wire : wires_) BRepBndLib::Add(wire->Kernel().shape, box_);
      return {};
    });
  }

  HWxResult Emboss(double height, TopologyPtr& embossed) const {
    std::uint32_t face = kNoIndex;
    TopologyPtr tool;
    if (Attempt([&] { return LieWithin(face) ? HWxResult() : Fail(E_NoEffect, 77); })) {
      HWX_TRY(Extrude(feature_, wires_, into_ * -height, 0, tool));
      NewNames names;
      for (std::size_t i = 0; i < wires_.size(); ++i) names[EndOf(i)] = FloorOf(i, body_->Faces()[face].name);
      tool = WithNames(*tool, names);
    } else {
      HWX_TRY(MoveSurface(height, tool));
    }
    return Combine(feature_, height > 0 ? EBoolean::Unite : EBoolean::Subtract, *body_, {&tool, 1}, embossed);
  }

  HWxResult CutOff(double taper, const Topology& body, TopologyPtr& cut) const {
    if (above_ < kNearest) return Fail(E_NoEffect, 95);
    TopologyPtr tool, above;
    HWX_TRY(Extrude(feature_, wires_, into_ * -(1.01 * above_), taper, tool));
    HWX_TRY(Combine(feature_, EBoolean::Intersect, *tool, {&body_, 1}, above));
    HWX_TRY(KeepStarts(*above, tool));
    return Combine(feature_, EBoolean::Subtract, body, {&tool, 1}, cut);
  }

  HWxResult FillUp(double taper, const Topology& body, TopologyPtr& filled) const {
    if (below_ < kNearest) return Fail(E_NoEffect, 106);
    TopologyPtr tool, air;
    HWX_TRY(Extrude(feature_, wires_, into_ * (1.01 * below_), taper, tool));
    HWX_TRY(Combine(feature_, EBoolean::Subtract, *tool, {&body_, 1}, air));
    HWX_TRY(KeepStarts(*air, tool));
    // A tool that reaches the end, too, has found an opening in the body.
    const FaceTest isEnd = IsEnd(*tool);
    for (std::uint32_t face = 0; face < tool->Faces().size(); ++face) {
      if (isEnd(face)) return Fail(E_NoEffect, 112);
    }
    return Combine(feature_, EBoolean::Unite, body, {&tool, 1}, filled);
  }

 private:
  // The names that Extrude gives to the two ends of an area
  EntityName StartOf(std::size_t wire) const { return Mix(feature_, 2 * wires_.NumberOf(wire), 0); }
  EntityName EndOf(std::size_t wire) const { return Mix(feature_, 2 * wires_.NumberOf(wire) + 1, 0); }
  EntityName FloorOf(std::size_t wire, EntityName surface) const { return Mix(EndOf(wire), surface); }

  std::size_t AreaAt(const Topology& shape, std::uint32_t face, bool atEnd) const {
    const EntityName name = shape.Faces()[face].name;
    std::size_t wire = 0;
    while (wire < wires_.size() && !shape.ComesFrom(name, atEnd ? EndOf(wire) : StartOf(wire))) ++wire;
    return wire;
  }
  FaceTest IsStart(const Topology& shape) const {
    return [&](std::uint32_t face) { return AreaAt(shape, face, false) < wires_.size(); };
  }
  FaceTest IsEnd(const Topology& shape) const {
    return [&](std::uint32_t face) { return AreaAt(shape, face, true) < wires_.size(); };
  }

  // Keeps the lumps that begin at the plane.
  HWxResult KeepStarts(const Topology& shape, TopologyPtr& kept) const {
    if (shape.Faces().empty()) return Fail(E_NoEffect, 127);
    const FaceTest none = [](std::uint32_t) { return false; };
    HWX_TRY(KeepLumps(feature_, shape, IsStart(shape), none, kept));
    kept = WithNames(*kept, LastPieces(*kept));
    return {};
  }

  // Makes the tool by moving the air above the body by the height. That does for steps, round faces, holes and the
  // body's rim.
  HWxResult MoveSurface(double height, TopologyPtr& tool) const {
    const double depth = std::abs(height), above = 1.01 * depth;  // there is air also when the plane is a face
    std::vector<TopologyPtr> starts(wires_.size());
    for (std::size_t i = 0; i < wires_.size(); ++i) {
      HWX_TRY(Transform(*wires_[i], WrgMatrix3d::translation(into_ * -above), starts[i]));
    }
    TopologyPtr prism, cut, air, moved;
    HWX_TRY(Extrude(feature_, Outlines(starts, wires_.numbers), into_ * (above + below_ + 3 * depth), 0, prism));
    HWX_TRY(Combine(feature_, EBoolean::Subtract, *prism, {&body_, 1}, cut));
    HWX_TRY(KeepStarts(*cut, air));
    const NewNames floors = Floors(*air);
    if (floors.empty() || LiesInside(*air)) return Fail(E_NoEffect, 161);
    HWX_TRY(Transform(*WithNames(*air, floors), WrgMatrix3d::translation(into_ * -height), moved));
    const Sight sight = LookAt(*air, floors);
    std::vector<TopologyPtr> shadows;
    HWX_TRY(FindShadows(*air, above + below_ + 3 * depth, shadows));
    tool = moved;
    if (height > 0 || sight.isAnyHidden) {
      TopologyPtr layer;
      HWX_TRY(height < 0 ? Combine(feature_, EBoolean::Intersect, *moved, {&body_, 1}, layer)
                         : Combine(feature_, EBoolean::Subtract, *air, {&moved, 1}, layer));
      if (layer->Faces().empty()) return Fail(E_NoEffect, 169);
      const FaceTest isChanged = [&](std::uint32_t face) {
        const auto isIt = [&](EntityName floor) { return layer->ComesFrom(layer->Faces()[face].name, floor); };
        return !sight.isAnyHidden || std::ranges::any_of(sight.seen, isIt);
      };
      HWX_TRY(KeepLumps(feature_, *layer, isChanged, IsEnd(*layer), tool));
    }
    if (!shadows.empty()) HWX_TRY(Combine(feature_, EBoolean::Subtract, *tool, shadows, tool));
    return tool->Faces().empty() ? Fail(E_NoEffect, 170) : HWxResult();
  }

  // Finds the space behind flat parts of the body, such as the overhang of a boss over a pocket.
  HWxResult FindShadows(const Topology& air, double length, std::vector<TopologyPtr>& shadows) const {
    TopologyPtr copy;
    HWX_TRY(WritableCopy(air, copy));
    const gp_Vec way(into_.x * length, into_.y * length, into_.z * length);
    const FaceTest isStart = IsStart(*copy);
    return KernelCall([&]() -> HWxResult {
      for (std::uint32_t face = 0; face < copy->Faces().size(); ++face) {
        const TopoDS_Face& shape = copy->Kernel().faces[face];
        if (copy->Faces()[face].kind != SurfaceKind::Plane || isStart(face)) continue;
        if (MiddleOf(shape).normal.Dot(way) > -kNearest * length) continue;
        const Naming naming(Mix(feature_, copy->Faces()[face].name));
        HWX_TRY(naming.Publish(BRepPrimAPI_MakePrism(shape, way).Shape(), shadows.emplace_back()));
      }
      return {};
    });
  }

  // What the profile sees of the body: the new names of the floors. Air that a hole or the rim of a hollow body lets in
  // has others, on walls behind the first one, and these stay as they are.
  struct Sight {
    std::vector<EntityName> seen{};
    bool isAnyHidden = false;
  };
  Sight LookAt(const Topology& air, const NewNames& floors) const {
    const gp_Dir back(-into_.x, -into_.y, -into_.z);
    const double level = VectorTo(PointOf(*wires_.front())).dot(into_);
    IntCurvesFace_ShapeIntersector walls;
    walls.Load(body_->Kernel().shape, kNearest);
    Sight sight;
    for (std::uint32_t face = 0; face < air.Faces().size(); ++face) {
      const auto floor = floors.find(air.Faces()[face].name);
      if (floor == floors.end()) continue;
      int seen = 0, hidden = 0;
      for (const PointAndNormal& at : PointsOn(air.Kernel().faces[face])) {
        if (at.normal.Dot(back) > -kNearest) continue;  // a wall, or the back of one
        walls.Perform(gp_Lin(at.point, back), 10 * kNearest, VectorTo(at.point).dot(into_) - level);
        ++(walls.NbPnt() > 0 ? hidden : seen);
      }
      if (hidden > seen) sight.isAnyHidden = true;
      if (seen > 0 && seen >= hidden) sight.seen.push_back(floor->second);
    }
    return sight;
  }

  // Whether some of the body's surface stands out of the plane: it would be moved by a part of the height only.
  bool LiesInside(const Topology& air) const {
    gp_Trsf upwards;
    upwards.SetTransformation(gp_Ax3(PointOf(*wires_.front()), gp_Dir(-into_.x, -into_.y, -into_.z)));
    const TopLoc_Location fromPlane(upwards);
    for (std::uint32_t face = 0; face < air.Faces().size(); ++face) {
      const TopoDS_Face& shape = air.Kernel().faces[face];
      const gp_Vec normal = MiddleOf(shape).normal;
      const bool isWall = std::abs(into_.dot({normal.X(), normal.Y(), normal.Z()})) < kNearest;
      if (isWall || !KnownFace(*body_, air, air.Faces()[face].name)) continue;
      if (BoxOf(shape.Moved(fromPlane)).Max().z > 10 * kNearest) return true;
    }
    return false;
  }

  // New names for the faces that the air has in common with the body
  NewNames Floors(const Topology& air) const {
    std::vector<std::size_t> areas(air.Lumps().size());
    const auto lumpOf = [&](std::uint32_t face) { return air.Shells()[air.Faces()[face].shell].lump; };
    for (std::uint32_t face = 0; face < air.Faces().size(); ++face) {
      if (const std::size_t wire = AreaAt(air, face, false); wire < wires_.size()) areas[lumpOf(face)] = wire;
    }
    NewNames names;
    std::set<EntityName> taken;
    for (std::uint32_t face = 0; face < air.Faces().size(); ++face) {
      const EntityName id = air.Faces()[face].name, surface = KnownFace(*body_, air, id);
      if (!surface) continue;
      EntityName name = FloorOf(areas[lumpOf(face)], surface);
      while (!taken.insert(name).second) name = Mix(name, 1);
      names[id] = name;
      // The floor gets names of its own for all that the face below it was once part of: it is no piece of that.
      for (EntityName whole = air.Origin(id); whole; whole = air.Origin(whole)) names[whole] = Mix(feature_, whole);
    }
    return names;
  }

  // Whether all areas lie inside one flat face that has no hole near them. A plain prism does then: 20 letters take a
  // quarter of the time.
  bool LieWithin(std::uint32_t& within) const {
    for (within = 0; within < body_->Faces().size(); ++within) {
      if (body_->Faces()[within].kind != SurfaceKind::Plane) continue;
      const TopoDS_Face& face = body_->Kernel().faces[within];
      const PointAndNormal middle = MiddleOf(face);
      const WrgVector3d normal(middle.normal.X(), middle.normal.Y(), middle.normal.Z());
      const double height = (VectorTo(middle.point) - VectorTo(PointOf(*wires_.front()))).dot(into_);
      if (normal.dot(into_) < -1 + 1e-12 && std::abs(height) < kNearest && IsInside(face)) return true;
    }
    return false;
  }

  bool IsInside(const TopoDS_Face& face) const {
    const TopoDS_Wire outline = BRepTools::OuterWire(face);
    for (TopExp_Explorer hole(face, TopAbs_WIRE); hole.More(); hole.Next()) {
      Bnd_Box box;
      BRepBndLib::Add(hole.Current(), box);
      if (!hole.Current().IsSame(outline) && !box.IsOut(box_)) return false;
    }
    return std::ranges::all_of(wires_, [&](const TopologyPtr& wire) {
      const TopoDS_Shape& shape = wire->Kernel().shape;
      return BRepClass_FaceClassifier(face, PointOf(*wire), kNearest).State() == TopAbs_IN &&
             BRepExtrema_DistShapeShape(shape, outline).Value() > kNearest;
    });
  }

  FeatureName feature_;
  TopologyPtr body_;
  Outlines wires_;
  WrgVector3d into_;
  Bnd_Box box_;                   // of the areas
  double above_ = 0, below_ = 0;  // how far the body reaches on both sides of the plane
};

}  // namespace

HWxResult Emboss(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                 double height, TopologyPtr& embossed) {
  if (!(std::abs(height) > kNearest)) return Fail(E_BadInput, 230);
  Embossing embossing(feature, body, outlines, into);
  HWX_TRY(embossing.Start());
  TopologyPtr made;
  HWX_TRY(embossing.Emboss(height, made));
  return Finish(*body, *made, embossed);
}

HWxResult EmbossToPlane(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                        EToPlane way, double taper, TopologyPtr& embossed) {
  Embossing embossing(feature, body, outlines, into);
  HWX_TRY(embossing.Start());
  TopologyPtr made = body;
  // Runs a step; of the two, one may find nothing to do.
  const auto run = [&](auto step) -> HWxResult {
    HWxResultMessageParent messages;
    HWxResult done = (embossing.*step)(taper, *made, made);
    if (done.IsOk() || way != EToPlane::Both || done.Code() != E_NoEffect) return done;
    messages.AbortMessages();
    return {};
  };
  if (way != EToPlane::FillUp) HWX_TRY(run(&Embossing::CutOff));
  if (way != EToPlane::CutOff) HWX_TRY(run(&Embossing::FillUp));
  return Finish(*body, *made, embossed);
}

}  // namespace zox
