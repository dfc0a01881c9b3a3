#include "zo/cut/Operations.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <limits>
#include <map>
#include <numeric>
#include <optional>

#include "hwx/HWxProgress.h"
#include "hwx/HWxResultMessageParent.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"
#include "zo/body/Patience.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/cut/AxisRound.h"
#include "zo/cut/CutAll.h"
#include "zo/cut/Cutting.h"
#include "zo/cut/FarParts.h"
#include "zo/cut/MissedTools.h"
#include "zo/cut/TakeOut.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Operations"};

// Whether the tool can be used on the blank: solids go with solids and sheets with sheets; a solid can also cut a
// sheet.
bool Fits(EBoolean operation, const Topology& blank, const Topology& tool) {
  if (tool.Lumps().empty()) return false;
  if (blank.IsSolid() == tool.IsSolid()) return true;
  return tool.IsSolid() && operation != EBoolean::Unite;
}

struct Placement {
  gp_Trsf transform;
  bool rigid = false;
};

// Reads a matrix as a placement; nothing for one that squeezes or slants.
std::optional<Placement> ToPlacement(const WrgMatrix3d& m) {
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  m.getCoordSystem(origin, x, y, z);
  const double scale = x.length(), tolerance = 1e-9 * scale * scale;
  const double dots[] = {x.dot(y), y.dot(z), z.dot(x), y.dot(y) - scale * scale, z.dot(z) - scale * scale};
  if (!(scale > 1e-9 && scale < 1e9)) return {};
  for (const double dot : dots) {
    if (!(std::abs(dot) <= tolerance)) return {};
  }
  if (!IsNear(origin)) return {};
  Placement placement;
  placement.transform.SetValues(x.x, y.x, z.x, origin.x, x.y, y.y, z.y, origin.y, x.z, y.z, z.z, origin.z);
  placement.rigid = std::abs(scale - 1) < 1e-12 && x.dot(y.cross(z)) > 0;
  return placement;
}

// Whether the body was put together of bodies that were moved: moved again, they need new locations themselves.
bool HasMovedParts(const TopoDS_Shape& shape) {
  if (shape.ShapeType() != TopAbs_COMPOUND) return false;
  for (TopoDS_Iterator part(shape, true, false); part.More(); part.Next()) {
    if (!part.Value().Location().IsIdentity()) return true;
  }
  return false;
}

// The location of a shape that is moved. Its faces may have some of their own within it, since they were moved before
// others were changed: together it is one, or none. Else they would grow with each journey there and back, and with
// them the time for all that is done to the body.
TopLoc_Location PlaceOf(const KernelBody& body, const gp_Trsf& place) {
  if (body.faces.empty()) return place;
  const TopLoc_Location own = body.shape.Location().Inverted() * body.faces.front().Location();
  const gp_Trsf all = place * own.Transformation();
  const gp_Mat turn = all.HVectorialPart() - gp_Trsf().HVectorialPart();
  constexpr double kSame = 1e-12;
  const bool isBack = all.TranslationPart().Modulus() < kSame && turn.Column(1).Modulus() < kSame &&
                      turn.Column(2).Modulus() < kSame && turn.Column(3).Modulus() < kSame;
  return isBack ? own.Inverted() : TopLoc_Location(all) * own.Inverted();
}

// Moves a body by giving the whole shape one new location in place of its old one; its parts stay shared.
TopologyPtr Move(const Topology& body, const gp_Trsf& transform) {
  const KernelBody& before = body.Kernel();
  const TopLoc_Location old = before.shape.Location(), now = PlaceOf(before, transform * old.Transformation());
  const TopLoc_Location step = now * old.Inverted();
  auto kernel = std::make_shared<KernelBody>(before);
  kernel->shape.Location(now);
  for (std::vector<TopoDS_Face>* faces : {&kernel->faces, &kernel->parts}) {
    for (TopoDS_Face& face : *faces) face.Location(step * face.Location());
  }
  for (TopoDS_Edge& edge : kernel->edges) {
    if (!edge.IsNull()) edge.Location(step * edge.Location());
  }
  for (TopoDS_Vertex& vertex : kernel->vertices) vertex.Location(step * vertex.Location());
  return std::make_shared<const Topology>(body, std::move(kernel), body.SharedMarks());
}

constexpr double kCut = 0.6;  // done when only the names are missing, about

HWxResult CutWhole(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, Naming& naming,
                   Cutting& cutting) {
  const HWxProgress part(0, kCut);
  HWX_TRY(cutting.Run(operation, blank.Kernel().shape, tools));
  naming.Follow(blank, cutting, false);
  for (const TopologyPtr& tool : tools) naming.Follow(*tool, cutting, false);
  return {};
}

// Only what the tools reach; false when all of the body has to be cut.
bool CombineNearby(FeatureName feature, EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                   TopologyPtr& combined) {
  if (operation == EBoolean::Intersect || CutAll::Current()) return false;
  FarParts far(blank, tools);
  return !far.IsEmpty() && Attempt([&]() -> HWxResult {
    Cutting cutting;
    {
      const HWxProgress part(0, kCut);
      HWX_TRY(cutting.Run(operation, far.Rest(), tools));
    }
    const auto images = [&](const TopoDS_Shape& face) { return cutting.Images(face); };
    Naming naming(feature);
    naming.FollowImages(blank, [&](const TopoDS_Shape& face) { return images(far.OfRest(face)); });
    for (const TopologyPtr& tool : tools) naming.FollowImages(*tool, images);
    naming.LeftOut(far, images);
    return naming.PublishCut(cutting.Shape(), combined);
  });
}

// Whether some of the faces only touch each other, in an edge of four.
bool TouchesItself(const Topology& body) {
  std::vector<int> uses(body.Edges().size());
  return std::ranges::any_of(body.Coedges(), [&](const Coedge& coedge) { return ++uses[coedge.edge] > 2; });
}

// Whether a part of a solid is inside out that only touches the others.
bool HasTurnedPart(const Topology& solid) {
  std::vector<std::vector<std::uint32_t>> around(solid.Edges().size());  // the faces at each edge
  for (const Coedge& coedge : solid.Coedges()) around[coedge.edge].push_back(solid.Links()->FaceOf(coedge));
  std::vector<std::uint32_t> next(solid.Faces().size());  // leads from each face to one that stands for its part
  std::iota(next.begin(), next.end(), 0);
  const auto partOf = [&](std::uint32_t face) {
    while (next[face] != face) face = next[face] = next[next[face]];
    return face;
  };
  for (const std::vector<std::uint32_t>& faces : around) {
    if (faces.size() == 2) next[partOf(faces[0])] = partOf(faces[1]);
  }
  BRep_Builder builder;
  std::map<std::uint32_t, TopoDS_Shell> parts;
  for (std::uint32_t i = 0; i < next.size(); ++i) {
    TopoDS_Shell& part = parts[partOf(i)];
    if (part.IsNull()) builder.MakeShell(part);
    builder.Add(part, solid.Kernel().faces[i]);
  }
  return std::ranges::any_of(parts, [](const auto& part) { return VolumeIn(part.second) < 0; });
}

double VolumeOf(const Topology& body) {
  Measures measures;
  return body.Faces().empty() || !Measure(body, measures).IsOk() ? 0 : measures.volume;
}

// Whether the kernel has answered with a sound shape that lacks most of the body, as it sometimes does, or has turned a
// solid inside out that only touches another. Few cuts take faces away or leave such an edge, and only these are worth
// the measuring.
bool LacksVolume(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made) {
  const auto isSolid = [](const TopologyPtr& tool) { return tool->IsSolid(); };
  const bool isTouched = TouchesItself(made), mayLack = made.Faces().size() < blank.Faces().size() || isTouched;
  if (!mayLack || operation == EBoolean::Intersect || !blank.IsSolid() || !std::ranges::all_of(tools, isSolid))
    return false;
  if (isTouched && operation == EBoolean::Unite && HasTurnedPart(made)) return true;
  const double before = VolumeOf(blank);
  double least = before;
  for (const TopologyPtr& tool : tools) {
    const double volume = VolumeOf(*tool);
    least = operation == EBoolean::Unite ? std::max(least, volume) : least - volume;
  }
  constexpr double kInexact = 0.01;
  return VolumeOf(made) < least - kInexact * before;
}

// How far a new edge may be from where it is drawn
double NewVagueness(const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made) {
  const double now = Vagueness(made.Kernel().shape);
  if (now < kVague) return 0;
  const auto hasSuch = [&](const TopologyPtr& tool) { return Vagueness(tool->Kernel().shape) >= now; };
  return Vagueness(blank.Kernel().shape) >= now || std::ranges::any_of(tools, hasSuch) ? 0 : now;
}

// Turns a body about the axis round which it goes: it stays what it is, but for its seams and poles. Where these meet
// another body the kernel overlooks that.
void TurnSeams(TopologyPtr& body, double angle) {
  const std::optional<gp_Ax1> axis = AxisRound(*body);
  if (!axis) return;
  gp_Trsf turn;
  turn.SetRotation(*axis, angle);
  body = Move(*body, turn);
}

}  // namespace

HWxResult MakeCuboid(FeatureName feature, double x, double y, double z, TopologyPtr& made, const WrgPoint3d& at) {
  if (!IsLength(x) || !IsLength(y) || !IsLength(z) || !IsNear(at)) return Fail(E_BadInput, 61);
  return KernelCall([&] {
    const gp_Pnt corner(at.x - x / 2, at.y - y / 2, at.z - z / 2);
    return Naming(feature).Publish(BRepPrimAPI_MakeBox(corner, x, y, z).Solid(), made);
  });
}

HWxResult MakeCylinder(FeatureName feature, double radius, double height, TopologyPtr& made, const WrgPoint3d& at) {
  if (!IsLength(radius) || !IsLength(height) || !IsNear(at)) return Fail(E_BadInput, 68);
  return KernelCall([&] {
    const gp_Ax2 axis(gp_Pnt(at.x, at.y, at.z), gp::DZ(), gp::DX());
    return Naming(feature).Publish(BRepPrimAPI_MakeCylinder(axis, radius, height).Solid(), made);
  });
}

bool CanPlace(const WrgMatrix3d& matrix) { return ToPlacement(matrix).has_value(); }

HWxResult Transform(const Topology& body, const WrgMatrix3d& matrix, TopologyPtr& moved) {
  const std::optional<Placement> placement = ToPlacement(matrix);
  if (!placement) return Fail(E_BadInput, 112);
  return KernelCall([&]() -> HWxResult {
    if (placement->rigid && !HasMovedParts(body.Kernel().shape)) {
      moved = Move(body, placement->transform);
      return {};
    }
    const auto place = [&](const TopoDS_Shape& shape) {
      return placement->rigid ? shape.Moved(placement->transform)
                              : BRepBuilderAPI_Transform(shape, placement->transform, true).Shape();
    };
    return Reshaped(body, place, moved);
  });
}

HWxResult Combine(FeatureName feature, EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                  TopologyPtr& combined) {
  if (blank.Lumps().empty() || tools.empty()) return Fail(E_BadInput, 75);
  for (const TopologyPtr& tool : tools) {
    if (!tool || !Fits(operation, blank, *tool)) return Fail(E_BadInput, 77);
  }
  return KernelCall([&]() -> HWxResult {
    Patience::AddFor(tools.size());
    std::vector<TopologyPtr> distinct = WithDistinctNames(feature, blank, tools);
    TopologyPtr from = std::make_shared<const Topology>(blank), made;
    const auto isWrong = [&] {
      return LacksVolume(operation, *from, distinct, *made) || MissesTool(operation, *from, distinct, *made) ||
             IsContradicted(operation, *from, distinct, *made);
    };
    bool mayDivide = true, isDivided = false;
    const auto cutWhole = [&]() -> HWxResult {
      Naming naming(feature);
      naming.MayLeaveNothing();
      Cutting cutting(mayDivide ? Cutting::MostFor(*from) : Cutting::Divided::No);
      HWX_TRY(CutWhole(operation, *from, distinct, naming, cutting));
      isDivided = cutting.IsDivided();
      return naming.PublishCut(cutting.Shape(), made);
    };
    // The way on which the edges are known best
    TopologyPtr best;
    double least = std::numeric_limits<double>::max();
    const auto isGood = [&] {
      if (isWrong()) return false;
      const double vagueness = NewVagueness(*from, distinct, *made);
      if (vagueness < least) best = made, least = vagueness;
      return least < kVague;
    };
    bool isDone = CombineNearby(feature, operation, blank, distinct, made) && isGood();
    const auto goesRound = [](const TopologyPtr& tool) { return AxisRound(*tool).has_value(); };
    const bool canTurn = !isDone && (AxisRound(blank) || std::ranges::any_of(distinct, goesRound));
    for (const double angle : {1.0, 0.7, 2.1, 1.6}) {
      if (isDone || !canTurn) break;
      const HWxResultSuspendUserMessages quiet;
      isDone = KernelCall(cutWhole).IsOk() && isGood();
      if (isDone) break;
      TurnSeams(from, angle / 2);
      for (TopologyPtr& tool : distinct) TurnSeams(tool, angle);
    }
    const auto cutLast = [&]() -> HWxResult {
      HWX_TRY(cutWhole());
      (void)isGood();
      return best ? HWxResult() : Fail(E_InvalidResult, 159);
    };
    if (!best) {
      HWxResultMessageParent messages;
      HWxResult done = cutLast();
      if (!done.IsOk() && isDivided) {
        messages.AbortMessages();
        mayDivide = false;
        done = cutLast();
      }
      HWX_TRY(done);
    }
    made = std::move(best);
    combined = std::move(made);
    return {};
  });
}

HWxResult TakeOut(FeatureName feature, const Topology& blank, const TopologyPtr& tool, TopologyPtr& left) {
  return KernelCall([&]() -> HWxResult {
    const std::vector<TopologyPtr> distinct = WithDistinctNames(feature, blank, {&tool, 1});
    Naming naming(feature);
    Cutting cutting(Cutting::MostFor(blank));
    TopologyPtr made;
    HWX_TRY(CutWhole(EBoolean::Subtract, blank, distinct, naming, cutting));
    HWX_TRY(naming.Publish(cutting.Shape(), made));
    const double whole = VolumeOf(blank), due = whole - VolumeOf(*tool);
    const bool isRight = made->IsSolid() && std::abs(VolumeOf(*made) - due) < 0.01 * due + 1e-6 * whole;
    if (!isRight) return Fail(E_InvalidResult, 206);
    left = std::move(made);
    return {};
  });
}

}  // namespace zox
