#include "zo/faces/MoveFaces.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <unordered_map>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Meeting.h"
#include "zo/body/Moments.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/faces/Blends.h"
#include "zo/faces/ReplaceFace.h"
#include "zo/names/Naming.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/simplify/Pockets.h"
#include "zo/simplify/RemoveFaces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\MoveFaces"};

WrgPoint3d ToPoint(const gp_Pnt& p) { return {p.X(), p.Y(), p.Z()}; }
WrgVector3d ToVector(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }

constexpr int kPoints = 8;      // of an edge
constexpr double kBlunt = 1.4;  // between the normals of a wall and its chamfer

bool Contain(const std::vector<EntityName>& faces, EntityName face) {
  return std::ranges::find(faces, face) != faces.end();
}

std::vector<WrgPoint3d> PointsAround(const TopoDS_Face& face) {
  std::vector<WrgPoint3d> points;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
    const double from = curve.FirstParameter(), step = (curve.LastParameter() - from) / kPoints;
    for (int i = 0; i <= kPoints; ++i) points.push_back(ToPoint(curve.Value(from + i * step)));
  }
  return points;
}

class Mover {
 public:
  Mover(FeatureName feature, const Topology& body, std::span<const EntityName> faces, const WrgMatrix3d& move)
      : feature_(feature), body_(body), move_(move), faces_(faces.begin(), faces.end()) {
    const WrgVector3d& x = WrgVector3d::kXAxis;
    const WrgVector3d& y = WrgVector3d::kYAxis;
    isShift_ = (move * x - x).length() < 1e-12 && (move * y - y).length() < 1e-12;
  }

  HWxResult Move(TopologyPtr& moved) {
    if (isShift_ && ShiftAt({}).length() < 1e-9) {
      moved = Copy();
      return {};
    }
    if (faces_.size() == body_.Faces().size()) return Transform(body_, move_, moved);
    const bool isOneFlat = faces_.size() == 1 && IsFlat(faces_.front());
    if (!isOneFlat &&
        (Attempt([&] { return MoveBevelled(moved); }) || Attempt([&] { return MovePart(faces_, moved); })))
      return {};
    if (std::ranges::all_of(faces_, [&](EntityName face) { return IsFlat(face); })) {
      return isShift_ ? Offset(moved) : Turn(moved);
    }
    HWX_TRY(KernelCall([&] { return CheckBeside(); }));
    if (faces_.size() > 1 || !isShift_) return Fail(E_CannotMoveFace, 68);
    return Push(moved);
  }

 private:
  const TopoDS_Face& ShapeOf(EntityName face) const { return body_.Kernel().faces[body_.Find(EntityKind::Face, face)]; }
  bool IsFlat(EntityName face) const {
    return body_.Faces()[body_.Find(EntityKind::Face, face)].kind == SurfaceKind::Plane;
  }
  TopologyPtr Copy() const {
    return std::make_shared<const Topology>(body_, body_.SharedKernel(), body_.SharedMarks());
  }
  WrgVector3d ShiftAt(const WrgPoint3d& point) const { return move_ * point - point; }

  // Whether a face slides within its own surface.
  bool StaysInPlace(const TopoDS_Face& face) const {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    return std::ranges::all_of(PointsAround(face), [&](const WrgPoint3d& point) {
      const WrgPoint3d to = move_ * point;
      const GeomAPI_ProjectPointOnSurf foot({to.x, to.y, to.z}, surface);
      return foot.NbPoints() > 0 && foot.LowerDistance() < 1e-6;
    });
  }

  // Whether all faces beside this one are among the others or stay in place.
  bool IsLed(EntityName face, const std::vector<EntityName>& others) const {
    return std::ranges::all_of(BordersOf(body_, body_.Find(EntityKind::Face, face)), [&](const Border& border) {
      return Contain(others, body_.Faces()[border.face].name) || StaysInPlace(body_.Kernel().faces[border.face]);
    });
  }
  HWxResult CheckBeside() const {
    const auto isLed = [&](EntityName face) { return IsLed(face, faces_); };
    return std::ranges::all_of(faces_, isLed) ? HWxResult() : Fail(E_FaceLeftBehind, 176);
  }

  // Whether a face lies at a blunt angle to all others beside it, as a chamfer does, or the tip that a drill left.
  bool IsBevel(std::uint32_t face) const {
    return std::ranges::all_of(BordersOf(body_, face),
                               [&](const Border& border) { return MeetingAt(body_, border.edge).angle < kBlunt; });
  }

  // Moves the bevels of a hole or boss with its wall, if nothing moves behind them. Flat walls leave larger ones to
  // themselves, for these may be walls of their own.
  HWxResult MoveBevelled(TopologyPtr& moved) const {
    constexpr double kSmaller = 0.99;
    std::vector<EntityName> all = faces_;
    for (const EntityName face : faces_) {
      for (const Border& border : BordersOf(body_, body_.Find(EntityKind::Face, face))) {
        const EntityName next = body_.Faces()[border.face].name;
        if (Contain(all, next) || !IsBevel(border.face) || StaysInPlace(ShapeOf(next))) continue;
        if (!IsFlat(face) || AreaOf(ShapeOf(next)) < kSmaller * AreaOf(ShapeOf(face))) all.push_back(next);
      }
    }
    const auto isLed = [&](EntityName face) { return IsLed(face, all); };
    if (all.size() == faces_.size() || !std::ranges::all_of(all, isLed)) return Fail(E_NoEffect, 114);
    return MovePart(all, moved);
  }

  // The holes or bosses to which the faces belong, when these are whole. Faces that stay in place need not be chosen,
  // such as the bottom when the wall goes aside. Nothing when another face of them is missing.
  std::vector<EntityName> WholeParts(const std::vector<EntityName>& faces, EMeeting rim) const {
    std::vector<EntityName> all = faces;
    const std::vector<bool> none(body_.Faces().size());
    for (const EntityName face : faces) {
      for (const std::uint32_t next : PartWithin(body_, body_.Find(EntityKind::Face, face), rim, none)) {
        const EntityName name = body_.Faces()[next].name;
        if (Contain(all, name)) continue;
        if (!StaysInPlace(body_.Kernel().faces[next])) return {};
        all.push_back(name);
      }
    }
    return all;
  }

  // Whether a face around the part has an inner border there, as the skin has round a hole or boss.
  bool StandsWithin(const std::vector<EntityName>& part) const {
    const auto isInner = [&](const Coedge& coedge) {
      if (coedge.loop == kNoIndex || coedge.partner == kNoIndex || body_.Loops()[coedge.loop].external) return false;
      const EntityName around = body_.Faces()[body_.Links()->FaceOf(coedge)].name;
      const std::uint32_t beyond = body_.Links()->FaceOf(body_.Coedges()[coedge.partner]);
      return !Contain(part, around) && Contain(part, body_.Faces()[beyond].name);
    };
    return std::ranges::any_of(body_.Coedges(), isInner);
  }

  // Moves holes, pockets and bosses: takes them off the body and puts them back elsewhere.
  HWxResult MovePart(const std::vector<EntityName>& faces, TopologyPtr& moved) const {
    TopologyPtr healed;
    const auto heal = [&](const std::vector<EntityName>& whole) {
      return !whole.empty() && Attempt([&] { return RemoveFaces(feature_, body_, whole, healed); });
    };
    std::vector<EntityName> hole = WholeParts(faces, EMeeting::Convex), boss = WholeParts(faces, EMeeting::Concave);
    if (!StandsWithin(hole) && StandsWithin(boss)) hole.swap(boss);  // the other one is what surrounds it
    if (!heal(hole) && !heal(boss)) return Fail(E_NoEffect, 113);
    SetAside parts;
    HWX_TRY(TakeAside(feature_, body_, *healed, parts));
    for (TopologyPtr* part : {&parts.pockets, &parts.bosses}) {
      if ((*part)->Faces().empty()) continue;
      HWX_TRY(KernelCall([&] { return Lengthen(*part); }));
      HWX_TRY(Transform(**part, move_, *part));
    }
    TopologyPtr made;
    HWX_TRY(PutBack(feature_, *healed, parts, made));
    return Accept(std::move(made), moved);
  }

  // Makes a part longer where it was cut off the skin, which it has to reach again after the move. One that widens on
  // the way has to go on further.
  HWxResult Lengthen(TopologyPtr& part) const {
    std::unordered_map<EntityName, double> grown;
    for (int turn = 0; turn < 10; ++turn) {
      std::vector<FaceDistance> lids;
      for (std::size_t i = 0; i < part->Faces().size(); ++i) {
        const EntityName name = part->Faces()[i].name;
        EntityName whole = name;
        while (const EntityName origin = part->Origin(whole)) whole = origin;
        if (body_.Find(EntityKind::Face, whole) != kNoIndex || body_.Find(EntityKind::Face, name) != kNoIndex) continue;
        double gap = 0;
        HWX_TRY(FindGap(part->Kernel().faces[i], grown[name], gap));
        if (gap <= 1e-9) continue;
        lids.push_back({name, (1.1 + turn) * gap});
        grown[name] += lids.back().distance;
      }
      if (lids.empty()) return {};
      HWX_TRY(OffsetFaces(feature_, *part, lids, part));
    }
    return Fail(E_CannotMoveFace, 137);
  }

  // How far a lid that has grown out of the skin has to go on. A bent one asks for more in some places.
  HWxResult FindGap(const TopoDS_Face& lid, double grown, double& gap) const {
    for (TopExp_Explorer edge(lid, TopAbs_EDGE); edge.More(); edge.Next()) {
      for (int i = 0; i <= kPoints; ++i) {
        const EdgeFrame frame(TopoDS::Edge(edge.Current()), lid, static_cast<double>(i) / kPoints);
        const WrgVector3d out = ToVector(frame.normal);
        const double lean = (move_ * out).dot(out);
        if (lean < 0.1) return Fail(E_CannotMoveFace, 136);
        gap = std::max(gap, (-ShiftAt(ToPoint(frame.point)).dot(out) - grown) / lean);
      }
    }
    return {};
  }

  HWxResult Offset(TopologyPtr& moved) const {
    std::vector<FaceDistance> distances;
    for (const EntityName face : faces_) {
      const double out = ShiftAt({}).dot(ToVector(MiddleOf(ShapeOf(face)).normal));
      if (std::abs(out) > 1e-9) distances.push_back({face, out});
    }
    if (distances.empty()) return Fail(E_CannotMoveFace, 144);
    TopologyPtr made;
    HWX_TRY(OffsetFaces(feature_, body_, distances, made));
    if (LeaveOthersAlone(body_, distances, *made)) return Fail(E_CannotMoveFace, 149);
    moved = std::move(made);
    return {};
  }

  // Turns faces, one after the other.
  HWxResult Turn(TopologyPtr& moved) const {
    const auto stays = [&](EntityName face) { return StaysInPlace(ShapeOf(face)); };
    const auto rests = [&](EntityName face) {
      const auto isThere = [&](const WrgPoint3d& point) { return ShiftAt(point).length() < 1e-6; };
      return std::ranges::all_of(PointsAround(ShapeOf(face)), isThere);
    };
    // A face may not be turned over, or within its plane.
    if (std::ranges::all_of(faces_, stays) && !std::ranges::all_of(faces_, rests)) return Fail(E_CannotMoveFace, 161);
    TopologyPtr made = Copy();
    for (const EntityName face : faces_) {
      const PointAndNormal middle = MiddleOf(ShapeOf(face));
      TopologyPtr plane;
      HWX_TRY(PlaneSheet(Mix(feature_, face), move_ * ToPoint(middle.point), move_ * ToVector(middle.normal),
                         BoxOf(body_), plane));
      HWX_TRY(ReplaceFace(Mix(feature_, face), *made, face, {&plane, 1}, made));
    }
    return Accept(std::move(made), moved);
  }

  // Pushes the round end of a slot along its sides.
  HWxResult Push(TopologyPtr& moved) const {
    const std::uint32_t index = body_.Find(EntityKind::Face, faces_.front());
    const WrgVector3d way = ShiftAt({});
    TopologyPtr copy, tool, made;
    bool adds = false;
    HWX_TRY(WritableCopy(body_, copy));
    HWX_TRY(KernelCall([&]() -> HWxResult {
      const TopoDS_Face& face = copy->Kernel().faces[index];
      adds = way.dot(ToVector(MiddleOf(face).normal)) > 0;
      BRepPrimAPI_MakePrism prism(face, gp_Vec(way.x, way.y, way.z));
      Naming naming(feature_);
      naming.Keep(prism.LastShape(), faces_.front());
      naming.Number(prism.FirstShape(), 0);
      naming.Follow(*copy, prism);
      return naming.Publish(prism.Shape(), tool);
    }));
    const TopologyPtr blank = WithNames(body_, {{faces_.front(), Mix(feature_, faces_.front())}});
    HWX_TRY(Combine(feature_, adds ? EBoolean::Unite : EBoolean::Subtract, *blank, {&tool, 1}, made));
    return Accept(std::move(made), moved);
  }

  // Takes the result, unless a face is gone that has met the far end or a side.
  HWxResult Accept(TopologyPtr made, TopologyPtr& moved) const {
    for (const EntityName face : faces_) {
      const auto isIt = [&](const Face& other) { return made->ComesFrom(other.name, face); };
      if (std::ranges::none_of(made->Faces(), isIt)) return Fail(E_CannotMoveFace, 199);
    }
    moved = std::move(made);
    return {};
  }

  FeatureName feature_;
  const Topology& body_;
  const WrgMatrix3d& move_;
  std::vector<EntityName> faces_;
  bool isShift_ = false;  // and no turn
};

}  // namespace

HWxResult MoveFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                    const WrgMatrix3d& move, TopologyPtr& moved) {
  const auto isIn = [](const Topology& in) {
    return [&in](EntityName face) { return in.Find(EntityKind::Face, face) != kNoIndex; };
  };
  if (!body.IsSolid() || faces.empty() || !std::ranges::all_of(faces, isIn(body))) return Fail(E_BadInput, 217);
  const auto plainly = [&](const Topology& sharp, std::span<const EntityName> all, TopologyPtr& made) -> HWxResult {
    TopologyPtr plain;
    HWX_TRY(Mover(feature, sharp, all, move).Move(plain));
    if (plain->Faces().empty()) return Fail(E_InvalidResult, 215);  // moved right through the body
    made = std::move(plain);
    return {};
  };
  const std::vector<EntityName> others = WithoutFillets(body, faces);  // the fillets beside these follow
  if (!HasBlendsBeside(body, others)) return plainly(body, faces, moved);
  TopologyPtr made;
  if (!Attempt([&] { return plainly(body, faces, made); })) {
    std::vector<Blend> blends;
    HWX_TRY(TakeBlendsAway(feature, body, others, made, blends));
    const auto isBlend = [&](EntityName face) { return std::ranges::find(blends, face, &Blend::face) != blends.end(); };
    const auto isThere = [&](EntityName face) { return isIn(*made)(face) != isBlend(face); };
    if (!std::ranges::all_of(faces, isThere)) return Fail(E_CannotMoveFace, 213);
    HWX_TRY(plainly(*made, others, made));
    HWX_TRY(BlendAgain(feature, *made, blends, made));
  }
  moved = std::move(made);
  return {};
}

}  // namespace zox
