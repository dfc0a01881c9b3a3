#include "zo/loft/Takeoff.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <gp_XY.hxx>
#include <memory>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/loft/Neighbour.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\Takeoff"};
constexpr double kStep = 1e-4;

// The position of a side of the loft at a place of the section
struct Frame {
  gp_Pnt at;
  gp_Vec along, across;  // of length 1: the section, and where the side would go by itself
  double speed = 0, weight = 0;

  gp_Vec Plane() const { return along.Crossed(across); }
};

// A vector in the planes of the frames over a side. Its two parts are told at both corners; between them they go
// evenly, but for the slopes that are added there.
struct InPlane {
  struct Corner {
    gp_XY parts, slopes;  // across and along
  };
  std::array<Corner, 2> corners;

  gp_Vec At(const Frame& frame, double x) const {
    const auto& [start, end] = corners;
    const gp_XY parts =
        start.parts * (1 - x) + end.parts * x + (start.slopes * (1 - x) - end.slopes * x) * (x * (1 - x));
    return frame.across * parts.X() + frame.along * parts.Y();
  }
  void Set(std::size_t end, const Frame& frame, const gp_Vec& vector) {
    corners[end].parts = gp_XY(vector.Dot(frame.across), vector.Dot(frame.along));
  }
};

// The directions in which one side sets out: those that its condition asks for, turned at its corners so that the next
// side has the same one there.
class SideField {
 public:
  SideField(const TakeoffPlace& place, RowSpline curve) : place_(place), curve_(std::move(curve)) {
    for (InPlane::Corner& corner : way_.corners) corner.parts = gp_XY(place.condition.weight, 0);
  }

  // Finds the neighbour at which the side lies; false when it is not this face.
  bool SetNeighbour(const TopoDS_Face& face) {
    neighbour_ = std::make_shared<Neighbour>(face);
    const Frame middle = FrameAt(0.5);
    gp_Vec out;
    if (!neighbour_->FindWayOut(middle.at, middle.along, out)) return false;
    const double side = middle.along.Crossed(neighbour_->NormalAt(middle.at)).Dot(out);
    isTurned_ = (side < 0) != (place_.isLast != place_.condition.isFlipped);
    return true;
  }

  Frame FrameAt(double x) const;
  gp_Vec DirectionAt(double x) const { return way_.At(FrameAt(x), x); }
  // The second derivative with which the side follows the neighbour's surface
  gp_Vec BendAt(double x) const {
    const Frame frame = FrameAt(x);
    return neighbour_->NormalAt(frame.at) * neighbour_->BendAlong(frame.at, DirectionAt(x)) + bend_.At(frame, x);
  }

  static bool Join(SideField& before, SideField& after);
  static bool JoinBends(SideField& before, SideField& after);
  // Even directions and bends over a corner where the section is smooth, or the sides have a kink behind it.
  static bool EvenWays(SideField& before, SideField& after) {
    return Even(before, after, &SideField::DirectionAt, &SideField::way_);
  }
  static bool EvenBends(SideField& before, SideField& after) {
    return Even(before, after, &SideField::BendAt, &SideField::bend_);
  }

 private:
  using VectorAt = gp_Vec (SideField::*)(double x) const;
  static bool Even(SideField& before, SideField& after, VectorAt vectorAt, InPlane SideField::*part);

  const TakeoffPlace& place_;
  RowSpline curve_;
  std::shared_ptr<Neighbour> neighbour_;
  bool isTurned_ = false;
  InPlane way_, bend_;
};

Frame SideField::FrameAt(double x) const {
  const Row pole = curve_.At(x), slope = curve_.At(x, 1);
  Frame frame;
  frame.weight = pole[3];
  frame.at = PointOf(pole.data());
  const gp_Vec way = SlopeOf(pole.data(), slope.data());
  frame.speed = way.Magnitude();
  frame.along = way / frame.speed;
  const auto& [kind, weight, angle, faces, plane, isFlipped] = place_.condition;
  if (neighbour_) {
    frame.across = frame.along.Crossed(neighbour_->NormalAt(frame.at)) * (isTurned_ ? -1 : 1);
  } else {
    const gp_Vec out = frame.along.Crossed(place_.normal) * (place_.isLast ? -1 : 1);
    frame.across = place_.normal * std::sin(angle) + out * std::cos(angle);
  }
  return frame;
}

// Turns both sides at a corner along the line in which the planes of their directions meet.
bool SideField::Join(SideField& before, SideField& after) {
  const Frame a = before.FrameAt(1), b = after.FrameAt(0);
  gp_Vec way = a.Plane().Crossed(b.Plane());
  if (way.Magnitude() < kSmoothCurves) way = a.across + b.across;  // they are one plane
  const double length = (way.Dot(a.across) + way.Dot(b.across)) / 2;
  if (std::abs(length) < 1e-3 * way.Magnitude()) return false;
  way *= before.place_.condition.weight / length;
  before.way_.Set(1, a, way);
  after.way_.Set(0, b, way);
  return true;
}

// Bends both sides alike at a corner, each off the plane of its face as that does.
bool SideField::JoinBends(SideField& before, SideField& after) {
  const Frame a = before.FrameAt(1), b = after.FrameAt(0);
  const gp_Vec normal = before.neighbour_->NormalAt(a.at), other = after.neighbour_->NormalAt(b.at);
  const double common = normal.Dot(other), apart = 1 - common * common;
  if (apart < kSmoothCurves * kSmoothCurves) return true;
  const double bend = before.neighbour_->BendAlong(a.at, before.DirectionAt(1)),
               otherBend = after.neighbour_->BendAlong(b.at, after.DirectionAt(0));
  const gp_Vec both = (normal * (bend - common * otherBend) + other * (otherBend - common * bend)) / apart;
  before.bend_.Set(1, a, both);
  after.bend_.Set(0, b, both);
  return true;
}

bool SideField::Even(SideField& before, SideField& after, VectorAt vectorAt, InPlane SideField::*part) {
  const Frame a = before.FrameAt(1), b = after.FrameAt(0);
  if (a.along.Angle(b.along) > kSmoothCurves || a.across.Angle(b.across) > kSmoothCurves) return true;
  // By length, so that both sides can be compared
  const auto slopeAt = [&](const SideField& side, double x, double step) {
    const auto at = [&](double on) { return (side.*vectorAt)(x + on); };
    return (at(step) * 4 - at(0) * 3 - at(2 * step)) / (2 * step * side.FrameAt(x).speed);
  };
  const gp_Vec step = slopeAt(after, 0, kStep) - slopeAt(before, 1, -kStep);
  const gp_XY half(step.Dot(a.across) / 2, step.Dot(a.along) / 2);
  (before.*part).corners[1].slopes += half * a.speed;
  (after.*part).corners[0].slopes -= half * b.speed;
  return true;
}

Row RowOf(const gp_Vec& vector, double weight) {
  return {vector.X() * weight, vector.Y() * weight, vector.Z() * weight, 0};
}
// The poles of one side, as the bands keep them
Row Joined(const std::vector<Row>& poles) {
  Row row;
  for (const Row& pole : poles) row.insert(row.end(), pole.begin(), pole.end());
  return row;
}

// Finds how sides run towards a point, or away from it, in the plane that they touch there.
HWxResult FindTakeoffAtPoint(const TakeoffPlace& place, Takeoff& takeoff) {
  const std::size_t next = place.isLast ? place.section - 1 : place.section + 1;
  const double weight = place.condition.weight * (place.isLast ? -1 : 1);
  bool isAbove = false;
  for (const Band& band : place.bands) {
    const RowSpline beside = band.CurveOf(band.rows[next]);
    const gp_Pnt point = PointOf(band.rows[place.section].data());
    const auto directionAt = [&](double x) {
      const Row at = beside.At(x);
      gp_Vec way(point, PointOf(at.data()));
      way -= place.normal * way.Dot(place.normal);
      isAbove = isAbove || way.Magnitude() < kSmoothCurves;
      return isAbove ? Row(4) : RowOf(way.Normalized() * weight, at[3]);
    };
    takeoff.push_back({Joined(PolesFor(band.degree, band.knots, directionAt))});
  }
  return isAbove ? Fail(E_LoftCondition, 239) : HWxResult();
}

}  // namespace

HWxResult FindTakeoff(const TakeoffPlace& place, Takeoff& takeoff) {
  if (place.condition.weight < kStep) return Fail(E_LoftCondition, 245);
  if (!place.outline) return FindTakeoffAtPoint(place, takeoff);
  const LoftCondition::EWay way = place.condition.way;
  if (way == LoftCondition::EWay::Angle && !(std::sin(place.condition.angle) > kStep))
    return Fail(E_LoftCondition, 248);
  std::vector<SideField> sides;
  for (std::size_t k = 0; k < place.bands.size(); ++k) {
    SideField& side = sides.emplace_back(place, place.bands[k].CurveOf(place.bands[k].rows[place.section]));
    if (way == LoftCondition::EWay::Angle) continue;
    const auto isBeside = [&](const LoftCondition::FaceBeside& beside) {
      return beside.body && beside.face < beside.body->Faces().size() &&
             side.SetNeighbour(beside.body->Kernel().faces[beside.face]);
    };
    if (std::ranges::none_of(place.condition.faces, isBeside)) return Fail(E_LoftCondition, 230);
  }
  const auto atCorners = [&](auto join) {
    bool isJoined = true;
    for (std::size_t k = place.outline->IsClosed() ? 0 : 1; k < sides.size(); ++k) {
      isJoined = join(sides[(k + sides.size() - 1) % sides.size()], sides[k]) && isJoined;
    }
    return isJoined;
  };
  if (!atCorners(SideField::Join)) return Fail(E_LoftCondition, 266);
  atCorners(SideField::EvenWays);
  if (way == LoftCondition::EWay::Smooth) {
    atCorners(SideField::JoinBends);
    atCorners(SideField::EvenBends);
  }
  for (std::size_t k = 0; k < sides.size(); ++k) {
    const Band& band = place.bands[k];
    const auto rowOf = [&](auto vectorAt) {
      const auto valueAt = [&](double x) { return RowOf((sides[k].*vectorAt)(x), sides[k].FrameAt(x).weight); };
      return Joined(PolesFor(band.degree, band.knots, valueAt));
    };
    takeoff.push_back({rowOf(&SideField::DirectionAt)});
    if (way == LoftCondition::EWay::Smooth) takeoff.back().push_back(rowOf(&SideField::BendAt));
  }
  return {};
}

}  // namespace zox
