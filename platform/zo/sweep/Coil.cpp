#include "zo/sweep/Coil.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/Naming.h"
#include "zo/sweep/Motion.h"
#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Coil"};
constexpr double kTurn = 2 * std::numbers::pi, kLeastAngle = 1e-9;
constexpr double kMostTurns = 1000, kMostPitch = 1e8;
constexpr double kSliver = 1e-6;  // an angle too small for faces of its own

// A piece of the coil of at most half a turn, on which the height is a parabola: with several turns in one surface
// later cuts go wrong, and the kernel's meshes lack parts of faces that go further round.
struct Stretch {
  double from, to;
  double height, slope, bend;  // at the angle `from`
  std::uint32_t number;        // names its faces
  std::uint32_t half;          // those of one turn are pieces of one; 0: it is no longer than a half

  double HeightAt(double angle) const {
    const double on = angle - from;
    return height + slope * on + bend * on * on;
  }
};

std::vector<Stretch> Stretches(const CoilPath& path) {
  const double slope = path.pitch / kTurn;
  const double middle = path.turns * kTurn - path.start.Angle() - path.end.Angle();
  const struct {
    double length, from, to;  // slopes
  } phases[] = {{path.start.flat, 0, 0},
                {path.start.transition, 0, slope},
                {middle, slope, slope},
                {path.end.transition, slope, 0},
                {path.end.flat, 0, 0}};
  std::vector<Stretch> stretches;
  double angle = 0, height = 0;
  for (std::uint32_t phase = 0; phase < std::size(phases); ++phase) {
    const auto& [length, from, to] = phases[phase];
    const double bend = length > kSliver ? (to - from) / length / 2 : 0;
    const auto add = [&](double done, double on, std::uint32_t turn, std::uint32_t half) {
      stretches.push_back({angle, angle + on, height, from + 2 * bend * done, bend, turn * 8 + phase, half});
      height = stretches.back().HeightAt(angle += on);
    };
    for (double done = 0, on = 0; length - done > kSliver; done += on) {
      on = length - done < kTurn + kSliver ? length - done : kTurn;
      const auto turn = static_cast<std::uint32_t>(std::lround(done / kTurn));
      if (on > kTurn / 2 + kSliver) {
        add(done, on / 2, turn, 1);
        add(done + on / 2, on / 2, turn, 2);
      } else {
        add(done, on, turn, 0);
      }
    }
  }
  return stretches;
}

// The motion of a profile: it turns about the axis, and goes along it and away from it by its height.
class Screw {
 public:
  Screw(const CoilPath& path, const gp_Pnt& beside)
      : stretches_(Stretches(path)),
        axis_(gp_Pnt(path.point.x, path.point.y, path.point.z), gp_Dir(path.axis.x, path.axis.y, path.axis.z)),
        out_(OutTo(beside)),
        way_(path.isSpiral ? out_ : gp_Vec(axis_.Direction()) + out_ * std::tan(path.taper)),
        sense_(path.leftHanded ? -1 : 1) {}

  const std::vector<Stretch>& GetStretches() const { return stretches_; }
  double Angle() const { return stretches_.back().to; }
  gp_Pnt Origin() const { return axis_.Location(); }
  gp_Vec Along() const { return axis_.Direction(); }
  gp_Vec Normal() const { return out_.Crossed(axis_.Direction()); }  // of the plane through the axis and the profile

  // The place of the profile at an angle. Before its beginning and after its end the coil goes on as it is there.
  gp_Trsf At(double angle) const {
    const auto within = [&](const Stretch& stretch) { return angle <= stretch.to; };
    auto stretch = std::ranges::find_if(stretches_, within);
    if (stretch == stretches_.end()) --stretch;
    return At(*stretch, angle);
  }
  gp_Trsf At(const Stretch& stretch, double angle) const {
    gp_Trsf turn, shift;
    turn.SetRotation(axis_, sense_ * angle);
    shift.SetTranslation(way_ * stretch.HeightAt(angle));
    return turn * shift;
  }
  // How far a profile has come when it is back on the same side after some turns
  double Advance(double from, double turns) const {
    const gp_Pnt start = axis_.Location().Transformed(At(from));
    return start.Distance(axis_.Location().Transformed(At(from + turns * kTurn)));
  }
  // The angle by which a point is ahead of the profile's middle
  double Ahead(const gp_Pnt& point) const {
    const gp_Vec from(axis_.Location(), point);
    return sense_ * std::atan2(from.Dot(gp_Vec(axis_.Direction()).Crossed(out_)), from.Dot(out_));
  }

 private:
  gp_Vec OutTo(const gp_Pnt& point) const {
    const gp_Vec from(axis_.Location(), point), along(axis_.Direction());
    const gp_Vec out = from - along * from.Dot(along);
    return out.Magnitude() > kNearest ? out.Normalized() : gp_Vec(gp_Ax2(gp_Pnt(), axis_.Direction()).XDirection());
  }

  std::vector<Stretch> stretches_;
  gp_Ax1 axis_;
  gp_Vec out_;
  gp_Vec way_;  // for a height of 1
  double sense_;
};

// The motion over a stretch, within 1e-8 of the true one at a radius of 5
Motion MotionOver(const Screw& screw, const Stretch& stretch) {
  const int spans = std::max(1, static_cast<int>(std::ceil((stretch.to - stretch.from) * 12 / kTurn - kLeastAngle)));
  return {stretch.from, stretch.to, spans, [&](double angle) { return screw.At(stretch, angle); }};
}

std::vector<gp_Pnt> PointsOn(const TopoDS_Edge& edge) {
  constexpr int kSteps = 24;
  const BRepAdaptor_Curve curve(edge);
  const double from = curve.FirstParameter(), step = (curve.LastParameter() - from) / kSteps;
  std::vector<gp_Pnt> points;
  for (int i = 0; i <= kSteps; ++i) points.push_back(curve.Value(from + i * step));
  return points;
}

// The normal of the plane that a profile must leave on one side. A straight wire lies in many; that is taken which the
// axis is least inclined to.
gp_Vec NormalOf(const Topology& wire, const Screw& screw) {
  gp_Pln plane;
  if (Attempt([&] { return FindPlane(wire, plane); })) return plane.Axis().Direction();
  const std::vector<gp_Pnt> points = PointsOn(wire.Kernel().edges.front());
  const gp_Vec normal = gp_Vec(points.front(), points.back()).Crossed(screw.Along());
  return normal.Magnitude() > kNearest ? normal.Normalized() : screw.Normal();
}

// Whether a part of the profile stays in its plane, or leaves it to the other side than the rest. That is what happens
// on the axis.
bool StaysBehind(const std::vector<gp_Pnt>& points, const gp_Vec& normal, const Screw& screw) {
  constexpr double kStep = 1e-4;
  double least = 1e99, most = -1e99;
  for (const double angle : {0.0, screw.Angle()}) {
    const gp_Trsf before = screw.At(angle - kStep), after = screw.At(angle + kStep);
    const gp_Vec turned = normal.Transformed(screw.At(angle));
    for (const gp_Pnt& point : points) {
      const double speed = gp_Vec(point.Transformed(before), point.Transformed(after)).Dot(turned) / (2 * kStep);
      least = std::min(least, speed), most = std::max(most, speed);
    }
  }
  return least < kNearest && most > -kNearest;
}

TopoDS_Compound Together(const auto& shapes, auto shapeOf) {
  TopoDS_Compound all;
  BRep_Builder().MakeCompound(all);
  for (const auto& one : shapes) BRep_Builder().Add(all, shapeOf(one));
  return all;
}

// The profile as a half plane at an angle about the axis shows it when the coil goes through
class Section {
 public:
  // `profile` has the areas or wires.
  Section(std::span<const TopologyPtr> wires, const TopoDS_Compound& profile, const Screw& screw)
      : wires_(wires), profile_(profile), screw_(screw) {
    for (TopExp_Explorer edge(profile, TopAbs_EDGE); edge.More(); edge.Next()) {
      for (const gp_Pnt& point : PointsOn(TopoDS::Edge(edge.Current()))) {
        isFlat_ = isFlat_ && std::abs(screw.Ahead(point)) < 1e-7;
      }
    }
  }

  HWxResult At(double angle, TopoDS_Shape& section) const {
    if (isFlat_) {
      section = profile_.Moved(TopLoc_Location(screw_.At(angle)));
      return {};
    }
    std::vector<TopologyPtr> folded(wires_.size());
    for (std::size_t i = 0; i < wires_.size(); ++i) HWX_TRY(Naming(0).Publish(Fold(*wires_[i], angle), folded[i]));
    if (!TopExp_Explorer(profile_, TopAbs_FACE).More()) {
      section = Together(folded, [](const TopologyPtr& wire) { return wire->Kernel().shape; });
      return {};
    }
    std::vector<Area> areas;
    const gp_Pln plane = gp_Pln(screw_.Origin(), screw_.Normal()).Transformed(screw_.At(angle));
    HWX_TRY(FindAreas(folded, plane, areas));
    section = Together(areas, [](const Area& area) { return area.face; });
    return {};
  }

 private:
  TopoDS_Wire Fold(const Topology& wire, double angle) const {
    BRepBuilderAPI_MakePolygon polygon;
    gp_Pnt last;
    for (BRepTools_WireExplorer edge(TopoDS::Wire(wire.Kernel().shape)); edge.More(); edge.Next()) {
      std::vector<gp_Pnt> points = PointsOn(edge.Current());
      if (edge.Current().Orientation() == TopAbs_REVERSED) std::ranges::reverse(points);
      for (gp_Pnt& point : points) point.Transform(screw_.At(angle - screw_.Ahead(point)));
      last = points.back();
      points.pop_back();
      for (const gp_Pnt& point : points) polygon.Add(point);
    }
    wire.Wires().front().closed ? polygon.Close() : polygon.Add(last);
    return polygon.Wire();
  }

  std::span<const TopologyPtr> wires_;
  const TopoDS_Compound& profile_;
  const Screw& screw_;
  bool isFlat_ = true;  // the profile lies in such a half plane itself
};

// Refuses turns that meet. They are nearest to each other at an end that lies flat.
HWxResult CheckTurns(const Section& section, const Screw& screw) {
  Bnd_Box box;
  TopoDS_Shape first, later;
  HWX_TRY(section.At(0, first));
  BRepBndLib::Add(first, box);
  const double size = std::sqrt(box.SquareExtent());
  for (int turns = 1; turns * kTurn < screw.Angle() + kLeastAngle; ++turns) {
    const double last = std::max(0.0, screw.Angle() - turns * kTurn);
    bool isNear = false;
    for (const double angle : {0.0, last / 2, last}) {
      if (screw.Advance(angle, turns) > size) continue;
      isNear = true;
      HWX_TRY(section.At(angle, first));
      HWX_TRY(section.At(angle + turns * kTurn, later));
      const BRepExtrema_DistShapeShape distance(first, later);
      if (!distance.IsDone() || distance.Value() < 1e-5) return Fail(E_CoilMeetsItself, 262);
    }
    if (!isNear) break;
  }
  return {};
}

bool IsPossible(const CoilPath& path) {
  const auto isPossible = [](const CoilEnd& end) { return end.flat >= 0 && end.transition >= 0; };
  return path.axis.length() > 0 && path.pitch > kNearest && path.pitch < kMostPitch &&
         path.turns * kTurn > 10 * kSliver && path.turns < kMostTurns && std::abs(path.taper) < kTurn / 4 &&
         isPossible(path.start) && isPossible(path.end) &&
         path.start.Angle() + path.end.Angle() < path.turns * kTurn + kLeastAngle;
}

// A point on the side of the axis on which the profile lies
gp_Pnt MiddleOf(std::span<const TopologyPtr> wires) {
  Bnd_Box box;
  for (const TopologyPtr& wire : wires) BRepBndLib::Add(wire->Kernel().shape, box);
  return gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
}

// Refuses what the kernel would make without a word. `profile` has the areas or wires.
HWxResult Check(std::span<const TopologyPtr> wires, const TopoDS_Compound& profile, const Screw& screw) {
  std::vector<gp_Pnt> points;
  for (TopExp_Explorer edge(profile, TopAbs_EDGE); edge.More(); edge.Next()) {
    const std::vector<gp_Pnt> on = PointsOn(TopoDS::Edge(edge.Current()));
    points.insert(points.end(), on.begin(), on.end());
  }
  if (StaysBehind(points, NormalOf(*wires.front(), screw), screw)) return Fail(E_CoilOnAxis, 281);
  return CheckTurns(Section(wires, profile, screw), screw);
}

}  // namespace

HWxResult Coil(FeatureName feature, const Outlines& wires, const CoilPath& path, ECoil kind, TopologyPtr& made) {
  if (!IsPossible(path) || wires.empty()) return Fail(E_BadInput, 330);
  const auto fits = [&](const TopologyPtr& wire) {
    return wire && wire->IsWire() && wire->Wires().size() == 1 && (kind == ECoil::Sheet || wire->Wires()[0].closed);
  };
  if (!std::ranges::all_of(wires, fits)) return Fail(E_BadInput, 334);
  return KernelCall([&]() -> HWxResult {
    std::vector<TopologyPtr> own(wires.size());
    for (std::size_t i = 0; i < wires.size(); ++i) HWX_TRY(WritableCopy(*wires[i], own[i]));
    std::vector<Area> areas;
    if (kind == ECoil::Solid) {
      gp_Pln plane;
      HWX_TRY(FindPlane(*own.front(), plane));
      HWX_TRY(FindAreas(Outlines(own, wires.numbers), plane, areas));
      for (const Area& area : areas) HWX_TRY(CheckCrossings(area.face));
    }
    const Screw screw(path, MiddleOf(own));
    const auto wireOf = [](const TopologyPtr& wire) { return wire->Kernel().shape; };
    const auto faceOf = [](const Area& area) { return area.face; };
    HWX_TRY(Check(own, kind == ECoil::Solid ? Together(areas, faceOf) : Together(own, wireOf), screw));
    std::vector<Moved::Stretch> stretches;
    for (const Stretch& stretch : screw.GetStretches()) {
      stretches.push_back({MotionOver(screw, stretch), stretch.number, stretch.half});
    }
    Moved coil(feature, own, std::move(stretches), screw.At(0), screw.At(screw.Angle()));
    if (kind == ECoil::Sheet) {
      for (const TopologyPtr& wire : own) HWX_TRY(coil.Add(wire->Kernel().shape, 0));
    }
    for (const Area& area : areas) HWX_TRY(coil.Add(area.face, 2 * area.number));
    return coil.Publish(made);
  });
}

}  // namespace zox
