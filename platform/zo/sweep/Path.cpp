/*
 * Describes a wire as legs that run one after the other in the direction of travel, with frames
 * that follow it without twist. The constructors first settle order, direction and start of the
 * legs, and only then measure them, since frames and lengths are stored by leg index. Each leg
 * takes its first frame from the end of the one before, so the side direction carries on round
 * corners. Queries then start from the nearest stored frame before a parameter, or from the stored
 * length, and work out the rest on the curve.
 */
#include "zo/sweep/Path.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_IntCS.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Plane.hxx>
#include <algorithm>
#include <gp_Ax2.hxx>
#include <gp_Quaternion.hxx>

#include "zo/body/Reach.h"

namespace zox {
namespace {

// Steps in each leg, whatever its length; a leg so has 401 frames, both ends included.
constexpr int kSteps = 400;

// Leaves `side` at zero for the caller to fill. The curve needs a derivative that isn't zero here,
// or the direction can't be normalized.
Path::Frame FrameAt(const Path::Leg& leg, double parameter) {
  Path::Frame frame;
  leg.curve->D1(parameter, frame.point, frame.along);
  frame.along.Normalize();
  return frame;
}

// Takes the last frame to the next one by two reflections, without a turn about the path.
Path::Frame Next(const Path::Frame& last, Path::Frame next) {
  const auto mirror = [](const gp_Vec& v, const gp_Vec& across) {
    return v - across * (2 * across.Dot(v) / across.SquareMagnitude());
  };
  const gp_Vec step(last.point, next.point);
  // At a corner, or at a stored place, both points coincide and give no plane to mirror in. The
  // side then takes the shortest rotation between the two directions.
  if (step.Magnitude() < 1e-9) {
    next.side = gp_Vec(gp_Quaternion(last.along, next.along).Multiply(last.side));
    return next;
  }
  // The first mirror swaps the points, and the second brings the mirrored direction onto the new
  // one. On a straight line along x the first gives -x, `turned` is 2x, and a side along y stays
  // as it was.
  const gp_Vec turned = next.along - mirror(last.along, step);
  next.side = mirror(last.side, step);
  if (turned.Magnitude() > 1e-12) next.side = mirror(next.side, turned);
  // Takes out what rounding has left along the path, so that errors don't pile up over the steps.
  next.side = (next.side - next.along * next.side.Dot(next.along)).Normalized();
  return next;
}

}  // namespace

Path::Path(const Topology& wire, const gp_Pnt& beside) {
  const Wire& whole = wire.Wires().front();
  for (std::uint32_t c = whole.coedges.first; c < whole.coedges.End(); ++c) {
    const Coedge& coedge = wire.Coedges()[c];
    Leg leg;
    leg.curve = BRep_Tool::Curve(wire.Kernel().edges[coedge.edge], leg.from, leg.to);
    leg.name = wire.Edges()[coedge.edge].name;
    const gp_Pnt start = BRep_Tool::Pnt(wire.Kernel().vertices[wire.Links()->StartOf(coedge)]);
    const gp_Pnt first = leg.curve->Value(leg.from), last = leg.curve->Value(leg.to);
    // On a closed edge both ends are one point and distances tell nothing, so the coedge decides.
    // Otherwise the edge runs backwards if the wire enters it nearer to its last point.
    if (first.Distance(last) < kNearest ? coedge.reversed : start.Distance(last) < start.Distance(first)) {
      const Handle(Geom_Curve) curve = leg.curve->Reversed();
      // The limits change places so that `from` stays below `to`: a line from 0 to 5 becomes one
      // from -5 to 0.
      const double from = leg.curve->ReversedParameter(leg.to), to = leg.curve->ReversedParameter(leg.from);
      leg = {curve, from, to, leg.name};
    }
    legs_.push_back(leg);
  }
  isClosed_ = whole.closed;
  if (isClosed_) {
    // An open wire is turned round only if its far end is nearer by more than kNearest; at a tie
    // it keeps its direction.
    BeginAt(beside);
  } else if (legs_.back().curve->Value(legs_.back().to).Distance(beside) + kNearest <
             legs_.front().curve->Value(legs_.front().from).Distance(beside)) {
    std::ranges::reverse(legs_);
    for (Leg& leg : legs_) {
      leg = {leg.curve->Reversed(), leg.curve->ReversedParameter(leg.to), leg.curve->ReversedParameter(leg.from),
             leg.name};
    }
  }
  Measure();
}

// Takes the legs as they are, in order and running forwards. The path counts as open even if its
// ends meet.
Path::Path(std::vector<Leg> legs) : legs_(std::move(legs)) { Measure(); }

void Path::Measure() {
  for (const Leg& leg : legs_) {
    std::vector<Frame> frames;
    Frame last = FrameAt(leg, leg.from);
    // The very first side is an arbitrary one at right angles to the path; later legs go on from
    // the last frame.
    last.side =
        frames_.empty() ? gp_Vec(gp_Ax2(last.point, last.along).XDirection()) : Next(frames_.back().back(), last).side;
    for (int i = 0; i <= kSteps; ++i) {
      frames.push_back(i == 0 ? last : Next(frames.back(), FrameAt(leg, leg.from + (leg.to - leg.from) * i / kSteps)));
    }
    frames_.push_back(std::move(frames));
    // Starts from the 0 already in the list: legs of 3 and 4 give 0, 3, 7, so the last entry is
    // the whole length.
    lengths_.push_back(lengths_.back() + GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(leg.curve), leg.from, leg.to));
  }
}

void Path::BeginAt(const gp_Pnt& point) {
  std::size_t nearest = 0;
  double at = legs_.front().from, least = 1e100;
  for (std::size_t i = 0; i < legs_.size(); ++i) {
    const Leg& leg = legs_[i];
    const auto offer = [&](double parameter, double distance) {
      // A later offer must be nearer by more than kNearest, so the start of a leg wins over a foot
      // that is about as near.
      if (distance < least - kNearest) nearest = i, at = parameter, least = distance;
    };
    offer(leg.from, leg.curve->Value(leg.from).Distance(point));  // rather at a corner than beside it
    const GeomAPI_ProjectPointOnCurve foot(point, leg.curve, leg.from, leg.to);
    if (foot.NbPoints() > 0) offer(foot.LowerDistanceParameter(), foot.LowerDistance());
  }
  std::ranges::rotate(legs_, legs_.begin() + static_cast<std::ptrdiff_t>(nearest));
  Leg& first = legs_.front();
  const gp_Pnt start = first.curve->Value(at);
  if (start.Distance(first.curve->Value(first.from)) < kNearest ||
      start.Distance(first.curve->Value(first.to)) < kNearest) {
    return;
  }
  Leg rest = first;
  // Splits the leg in two that keep curve and name. With limits 0 and 10 and a start at 4, the
  // path sets out on 4 to 10 and comes back on 0 to 4.
  rest.to = first.from = at;
  legs_.push_back(rest);
}

double Path::TurnBefore(std::size_t leg) const {
  // Leg 0 is compared with the last leg, which means something only on a closed path.
  return Start(leg).along.Angle(End((leg == 0 ? legs_.size() : leg) - 1).along);
}

double Path::SharpestTurn() const {
  double sharpest = 0;
  for (std::size_t leg = isClosed_ ? 0 : 1; leg < legs_.size(); ++leg) sharpest = std::max(sharpest, TurnBefore(leg));
  return sharpest;
}

Path::Frame Path::At(std::size_t leg, double parameter) const {
  const Leg& on = legs_[leg];
  const double step = (parameter - on.from) / (on.to - on.from) * kSteps;
  // On a leg from 0 to 8, parameter 3.01 is step 150.5, so frame 150 is carried on to the exact
  // place. The clamp keeps the index within the stored frames.
  const auto before = static_cast<std::size_t>(std::clamp(step, 0.0, double(kSteps)));
  return Next(frames_[leg][before], FrameAt(on, parameter));
}

double Path::LengthAt(std::size_t leg, double parameter) const {
  const Leg& on = legs_[leg];
  if (parameter - on.from < 1e-12) return lengths_[leg];
  return lengths_[leg] + GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(on.curve), on.from, parameter);
}

double Path::ParameterAt(std::size_t leg, double length) const {
  // Expects a length from the start of this leg, whereas LengthAt counts from the start of the
  // path.
  return GCPnts_AbscissaPoint(GeomAdaptor_Curve(legs_[leg].curve), length, legs_[leg].from).Parameter();
}

std::vector<Path::Place> Path::Through(const gp_Pln& plane) const {
  const Handle(Geom_Surface) across = new Geom_Plane(plane);
  std::vector<Place> places;
  for (std::size_t leg = 0; leg < legs_.size(); ++leg) {
    const auto& [curve, from, to, name] = legs_[leg];
    const GeomAPI_IntCS crossing(curve, across);
    for (int i = 1; i <= crossing.NbPoints(); ++i) {
      double u, v, at;
      crossing.Parameters(i, u, v, at);
      // The crossing is found on the whole curve and may be a period off. For a leg from 5 to 7 on
      // a circle, 0.5 becomes 6.78 and counts.
      if (curve->IsPeriodic()) at = ElCLib::InPeriod(at, from - kNearest, from - kNearest + curve->Period());
      // A crossing at a corner can come up for both legs that meet there.
      if (at > from - kNearest && at < to + kNearest) places.push_back({leg, std::clamp(at, from, to)});
    }
  }
  return places;
}

gp_Vec Path::CurvatureAt(std::size_t leg, double parameter) const {
  gp_Pnt point;
  gp_Vec speed, change;
  legs_[leg].curve->D2(parameter, point, speed, change);
  const double square = speed.SquareMagnitude();
  // Points to the centre of curvature with length 1 / radius, however fast the parameter runs. A
  // circle of radius 2 by angle gives 2 * 4 / 16 = 0.5.
  return (change * square - speed * speed.Dot(change)) / (square * square);
}

TopoDS_Wire Path::MakeWire(std::vector<TopoDS_Edge>& edges) const {
  BRepBuilderAPI_MakeWire wire;
  for (const Leg& leg : legs_) {
    wire.Add(BRepBuilderAPI_MakeEdge(leg.curve, leg.from, leg.to));
    // Asks the wire for the edge, since it may have replaced the one added by a copy that shares a
    // vertex.
    edges.push_back(wire.Edge());
  }
  return wire.Wire();
}

}  // namespace zox
