#include "zo/offset/HollowOut.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numeric>
#include <vector>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Inside.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Meeting.h"
#include "zo/cut/Operations.h"
#include "zo/cut/TakeOut.h"
#include "zo/names/Naming.h"
#include "zo/offset/FindPoint.h"
#include "zo/offset/MayMoveSplines.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/offset/RunOffset.h"
#include "zo/offset/Thicken.h"
#include "zo/offset/WallsBetween.h"
#include "zo/offset/cells/MoveByCells.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\HollowOut"};
constexpr double kThinnest = 1e-6, kThickest = 1e6;  // beyond them the kernel loses the walls, or itself

struct Shelling {
  FeatureName feature;
  const Topology& body;
  std::span<const EntityName> removed;
  double thickness;
  std::span<const FaceDistance> own;
  EWallSide side;
  decltype(&OffsetBody) offset;

  bool IsRemoved(EntityName face) const { return std::ranges::find(removed, face) != removed.end(); }

  // Makes the side of the walls that lies this share of the thickness off the body.
  HWxResult Side(double share, EOffset ids, TopologyPtr& made) const {
    const FeatureName name = Mix(feature, share > 0 ? 1 : 2);
    std::vector<FaceDistance> distances;
    for (const FaceDistance& face : own) {
      if (!IsRemoved(face.face)) distances.push_back({face.face, face.distance * share});
    }
    for (const EntityName face : removed) distances.push_back({face, 0});
    const auto move = [&] { return offset(name, body, thickness * share, distances, ids, made); };
    std::vector<FaceDistance> parting;
    HWX_TRY(KernelCall([&]() -> HWxResult {
      std::ranges::copy_if(distances, std::back_inserter(parting), [&](const FaceDistance& face) {
        return std::abs(face.distance - thickness * share) > kThinnest && PartsFromSmooth(face.face);
      });
      return {};
    }));
    if (parting.empty()) return move();
    if (!HasSplines() && Attempt(move)) return {};

    // First they go along with their neighbours, then alone.
    const auto parts = [&](const FaceDistance& face) {
      return std::ranges::find(parting, face.face, &FaceDistance::face) != parting.end();
    };
    std::erase_if(distances, parts);
    HWX_TRY(move());
    for (const auto& [face, distance] : parting) {
      const bool keeps = ids == EOffset::Moved;
      const EntityName now = keeps ? face : Mix(name, face, static_cast<std::uint64_t>(EntityKind::Face));
      HWX_TRY(Lift(name, {now, distance - thickness * share}, made));
    }
    return {};
  }

  // Moves a face away from its neighbours. A round one takes the space along its normals with it.
  static HWxResult Lift(FeatureName name, const FaceDistance& face, TopologyPtr& made) {
    const std::uint32_t index = made->Find(EntityKind::Face, face.face);
    if (index == kNoIndex) return Fail(E_InvalidResult, 84);  // it has vanished
    if (made->Faces()[index].kind == SurfaceKind::Plane) return LiftFlatFace(name, *made, face, made);
    TopologyPtr tool;
    HWX_TRY(Thicken(name, *made, {&face, 1}, EThick::Solid, tool));
    return Combine(name, face.distance > 0 ? EBoolean::Unite : EBoolean::Subtract, *made, {&tool, 1}, made);
  }

  bool HasSplines() const {
    return std::ranges::any_of(body.Faces(), [](const Face& face) { return face.kind == SurfaceKind::Spline; });
  }

  // Whether a face goes on smoothly in one of the common thickness. Flat ones among plain faces part by themselves.
  bool PartsFromSmooth(EntityName name) const {
    const std::uint32_t face = body.Find(EntityKind::Face, name);
    if (body.Faces()[face].kind == SurfaceKind::Plane && !HasSplines()) return false;
    return std::ranges::any_of(body.Coedges(), [&](const Coedge& coedge) {
      if (coedge.partner == kNoIndex || body.Links()->FaceOf(coedge) != face) return false;
      const EntityName next = body.Faces()[body.Links()->FaceOf(body.Coedges()[coedge.partner])].name;
      const bool isOwn = std::ranges::find(own, next, &FaceDistance::face) != own.end();
      return !isOwn && !IsRemoved(next) && MeetingAt(body, coedge.edge).kind == EMeeting::Smooth;
    });
  }

  // Makes the walls of two bodies and a cut: right for all sides, thicknesses, voids and lumps.
  HWxResult ByTwoBodies(TopologyPtr& walls) const {
    const double outward = side == EWallSide::Inside ? 0 : side == EWallSide::Outside ? 1 : 0.5;
    TopologyPtr outer, inner;
    if (outward > 0) HWX_TRY(Side(outward, EOffset::Moved, outer));
    if (outward < 1) {
      HWX_TRY(Side(outward - 1, EOffset::Second, inner));
    } else {
      inner = Renamed(body, Mix(feature, 2));
    }
    const Topology& whole = outer ? *outer : body;
    if (whole.Shells().size() == 1 && inner->Shells().size() == 1 &&
        Attempt([&] { return WallsBetween(feature, whole, *inner, removed, walls); })) {
      return {};
    }
    return TakeOut(feature, whole, inner, walls);
  }

  // Whether the walls lie behind each of the faces, or before it, and nothing on its other side.
  bool LiesOnItsSide(const Topology& walls) const {
    BRepClass3d_SolidClassifier place(walls.Kernel().shape);
    return std::ranges::all_of(body.Faces(), [&](const Face& face) {
      gp_Pnt point;
      gp_Vec out;
      if (IsRemoved(face.name) || !FindPoint(body.Kernel().faces[&face - body.Faces().data()], point, out)) return true;
      return std::ranges::all_of(std::array{-0.01, 0.01}, [&](double off) {
        place.Perform(point.Translated(out * (off * thickness)), 1e-7);
        return (place.State() == TopAbs_IN) == ((off < 0) == (side == EWallSide::Inside));
      });
    });
  }

  // Whether the walls are there at half their thickness beside each edge, where they may have closed over what sticks
  // out through them.
  bool CoverEdges(const Topology& walls) const {
    Inside isWall(walls.Kernel().shape), isBody(body.Kernel().shape);
    const auto isOpenAt = [&](const gp_Pnt& point) {
      return std::ranges::any_of(removed, [&](EntityName face) {
        const TopoDS_Face& open = body.Kernel().faces[body.Find(EntityKind::Face, face)];
        return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), open).Value() < 0.6 * thickness;
      });
    };
    return std::ranges::all_of(body.Coedges(), [&](const Coedge& coedge) {
      const std::uint32_t face = body.Links()->FaceOf(coedge);
      const TopoDS_Edge edge = EdgeInFace(body, coedge.edge, face);
      if (IsRemoved(body.Faces()[face].name) || BRep_Tool::Degenerated(edge)) return true;
      const EdgeFrame frame(edge, body.Kernel().faces[face], 0.5);
      const double way = side == EWallSide::Inside ? -thickness : thickness;
      const gp_Pnt point = frame.point.Translated(frame.normal * (way / 2) - frame.out * (0.01 * thickness));
      return isBody(point) != (side == EWallSide::Inside) || isOpenAt(point) || isWall(point);
    });
  }

  // Makes the walls in the kernel's own way, which rounds them where they go round an edge. Only here may the inner
  // side of free-form walls have other edges than the body: none of a rib that is thinner than two walls, and new ones
  // where the wall round a hole runs into a side.
  HWxResult ByRoundedWalls(TopologyPtr& walls) const {
    return KernelCall([&]() -> HWxResult {
      const double distance = side == EWallSide::Inside ? -thickness : thickness;
      TopologyPtr copy;
      HWX_TRY(WritableCopy(body, copy));
      BRepOffset_MakeOffset make;
      make.Initialize(copy->Kernel().shape, distance, 1e-6, BRepOffset_Skin, true, false, GeomAbs_Arc);
      for (const EntityName face : removed) make.AddFace(copy->Kernel().faces[body.Find(EntityKind::Face, face)]);
      std::vector<double> distances(copy->Faces().size(), distance);
      for (const EntityName face : removed) distances[body.Find(EntityKind::Face, face)] = 0;
      std::vector<std::uint32_t> all(distances.size());
      std::iota(all.begin(), all.end(), 0);
      HWX_TRY(RunOffset(*copy, all, distances, make));
      Naming naming(feature);
      naming.Follow(*copy, make);
      TopologyPtr made;
      HWX_TRY(naming.Publish(make.Shape(), made));
      Measures measures, whole;
      HWX_TRY(Measure(*made, measures));
      HWX_TRY(Measure(body, whole));
      if (!(measures.volume > 0) || !made->IsSolid()) return Fail(E_InvalidResult, 82);
      // The kernel may give the body back as it was, with a stray face beside it.
      const bool isHollow = side != EWallSide::Inside || measures.volume < whole.volume * (1 - 1e-6);
      if (!isHollow || BoxOf(*made).IsEmpty() || !LiesOnItsSide(*made) || !CoverEdges(*made)) {
        return Fail(E_InvalidResult, 83);
      }
      walls = std::move(made);
      return {};
    });
  }
};

}  // namespace

HWxResult HollowOut(FeatureName feature, const Topology& body, std::span<const EntityName> removed, double thickness,
                    std::span<const FaceDistance> own, EWallSide side, TopologyPtr& walls,
                    decltype(&OffsetBody) offset) {
  const auto isWrong = [](const FaceDistance& face) {
    return !(face.distance > kThinnest && face.distance < kThickest);
  };
  if (!body.IsSolid() || !(thickness > kThinnest && thickness < kThickest) || std::ranges::any_of(own, isWrong))
    return Fail(E_BadInput, 121);
  for (const EntityName face : removed) {
    if (body.Find(EntityKind::Face, face) == kNoIndex) return Fail(E_BadInput, 123);
  }
  const Shelling shelling{feature, body, removed, thickness, own, side, offset};
  const bool mayBeRounded = offset == &OffsetBody && own.empty() && body.Lumps().size() == 1 && !removed.empty() &&
                            side != EWallSide::Both && !HasOnlyPlainFaces(body, 0);
  if (!mayBeRounded) return shelling.ByTwoBodies(walls);
  if (Attempt([&] { return shelling.ByTwoBodies(walls); })) return {};
  HWxResult rounded;
  if (Attempt([&] { return rounded = shelling.ByRoundedWalls(walls); })) return {};
  if (rounded == E_InvalidResult) return Fail(E_InvalidResult, 134);
  return rounded == E_EdgeRunsOut ? Fail(E_EdgeRunsOut, 125) : Fail(E_KernelFailed, 133);
}

}  // namespace zox
