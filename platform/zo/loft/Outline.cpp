/*
 * Keeps a wire as a chain of stretches, which are ranges of curves in the direction of the
 * outline, and answers questions by distance along it. Locate turns a place on the outline into a
 * stretch and a distance within it, and ParameterAt turns that into a parameter of the curve. The
 * stretches store their lengths, so a change of range has to keep these right. Reversing the
 * outline or moving its start gives places a new meaning; dividing it doesn't.
 */
#include "zo/loft/Outline.h"

#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax2.hxx>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"

namespace zox {
namespace {

// A stretch may run against its curve, with from above to, but the adaptor needs a rising range.
GeomAdaptor_Curve Adapted(const Stretch& stretch) {
  return {stretch.curve, std::min(stretch.from, stretch.to), std::max(stretch.from, stretch.to)};
}

Stretch MakeStretch(const Handle(Geom_Curve) & curve, double from, double to, std::uint32_t edge) {
  Stretch made{curve, from, to, edge};
  made.length = GCPnts_AbscissaPoint::Length(Adapted(made));
  return made;
}

bool GoesOnSmoothly(const Stretch& before, const Stretch& after) {
  return before.WayAt(before.to).Angle(after.WayAt(after.from)) < kSmoothCurves;
}

// The stretch as a periodic curve: trims over its seam work only when the curve knows that it is one.
Stretch Periodic(const Stretch& stretch) {
  // The constructor calls this for a closed stretch, as a spline must be closed to become
  // periodic. The trimmed curve already runs the way of the stretch, so the new range rises.
  const Handle(Geom_BSplineCurve) spline = GeomConvert::CurveToBSplineCurve(stretch.Trimmed());
  spline->SetPeriodic();
  return MakeStretch(spline, spline->FirstParameter(), spline->LastParameter(), stretch.edge);
}

}  // namespace

gp_XY SharesOf(const gp_Vec& vector, const gp_Vec& u, const gp_Vec& v) {
  // Least squares: what stands off the plane of u and v is dropped. For (3, 4, 5) with u = (1, 0,
  // 0) and v = (0, 2, 0), size is 4 and the shares are 12 / 4 = 3 and 8 / 4 = 2.
  const double uu = u.SquareMagnitude(), uv = u.Dot(v), vv = v.SquareMagnitude(), size = uu * vv - uv * uv;
  // Parallel or vanishing vectors span no plane; shares of 0 then leave a search where it is.
  if (size < 1e-20) return {};
  return gp_XY(vector.Dot(u) * vv - vector.Dot(v) * uv, vector.Dot(v) * uu - vector.Dot(u) * uv) / size;
}

gp_Vec Stretch::WayAt(double parameter) const {
  gp_Pnt point;
  gp_Vec way;
  curve->D1(parameter, point, way);
  if (way.Magnitude() < gp::Resolution()) {  // a spline may stand still at its ends
    // Looks a little way into the stretch instead, forwards from its start or backwards from its
    // end. From 10 to 0, the start is compared with 9.999. The sign then makes the result point
    // along the stretch in both cases.
    const double inside =
        parameter + (std::abs(parameter - from) < std::abs(parameter - to) ? 1 : -1) * (to - from) / 1e4;
    way = gp_Vec(point, At(inside)) * ((inside - parameter) * (to - from) > 0 ? 1 : -1);
    return way.Normalized();
  }
  return way.Normalized() * (from < to ? 1 : -1);
}

double Stretch::ParameterAt(double distance) const {
  if (distance < kNearest) return from;
  if (distance > length - kNearest) return to;
  // The sign makes the search go down where the stretch runs backwards: on a line from 5 to 2, a
  // distance of 1 is at 4.
  return GCPnts_AbscissaPoint(Adapted(*this), from < to ? distance : -distance, from).Parameter();
}

double Stretch::NearestTo(const gp_Pnt& point, double& gap) const {
  double nearest = 0;
  // A projection finds feet at right angles, which the ends need not be, so these are measured
  // first. A foot has to be clearly nearer to win, which keeps results at the ends exactly 0 or
  // length.
  gap = point.Distance(Start());
  if (const double toEnd = point.Distance(End()); toEnd < gap) gap = toEnd, nearest = length;
  const GeomAPI_ProjectPointOnCurve feet(point, curve, std::min(from, to), std::max(from, to));
  if (feet.NbPoints() == 0 || feet.LowerDistance() > gap - kNearest / 10) return nearest;
  gap = feet.LowerDistance();
  return GCPnts_AbscissaPoint::Length(Adapted({curve, from, feet.LowerDistanceParameter()}));
}

Handle(Geom_Curve) Stretch::Trimmed() const {
  const Handle(Geom_TrimmedCurve) trimmed = new Geom_TrimmedCurve(curve, std::min(from, to), std::max(from, to));
  if (from > to) trimmed->Reverse();
  return Handle(Geom_Curve)(trimmed);
}

Outline::Outline(const Topology& wire) : isClosed_(wire.Wires().front().closed) {
  const IndexRange coedges = wire.Wires().front().coedges;
  for (std::uint32_t at = coedges.first; at < coedges.End(); ++at) {
    const Coedge& coedge = wire.Coedges()[at];
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(wire.Kernel().edges[coedge.edge], first, last);
    const Handle(Geom_Curve) own = Handle(Geom_Curve)::DownCast(curve->Copy());
    stretches_.push_back(coedge.reversed ? MakeStretch(own, last, first, coedge.edge)
                                         : MakeStretch(own, first, last, coedge.edge));
  }
  // A single closed curve with a corner at its seam isn't round, since its start can't slide along
  // without leaving that corner inside.
  isRound_ = isClosed_ && stretches_.size() == 1 && GoesOnSmoothly(stretches_.front(), stretches_.front());
  if (isRound_ && !stretches_.front().curve->IsPeriodic()) stretches_.front() = Periodic(stretches_.front());
}

double Outline::Length() const { return PlaceOf(stretches_.size()); }

gp_Pnt Outline::Centre() const {
  constexpr int kSteps = 16;
  gp_XYZ sum;
  for (const Stretch& stretch : stretches_) {
    // Samples the middle of 16 equally long pieces and weighs them by length, so neither the
    // number of stretches nor the speed of their parameters pulls the centre.
    for (int i = 0; i < kSteps; ++i) {
      sum += stretch.At(stretch.ParameterAt((i + 0.5) * stretch.length / kSteps)).XYZ() * (stretch.length / kSteps);
    }
  }
  return gp_Pnt(sum / Length());
}

std::vector<gp_Pnt> Outline::Points(int count) const {
  std::vector<gp_Pnt> points;
  // A closed outline doesn't repeat its start. Four points on a length of 12 are at 0, 3, 6 and 9
  // when closed, but at 0, 4, 8 and 12 when open.
  const double step = Length() / (isClosed_ ? count : count - 1);
  for (int i = 0; i < count; ++i) points.push_back(At(i * step));
  return points;
}

gp_Vec Outline::NormalTo(const gp_Vec& way) const {
  const std::vector<gp_Pnt> points = Points(48);
  const gp_Pnt centre = Centre();
  gp_Vec normal;  // twice the area that it encloses
  double size = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const gp_Vec from(centre, points[i]), to(centre, points[(i + 1) % points.size()]);
    normal += from.Crossed(to);
    size += from.SquareMagnitude();
  }
  // An outline that encloses hardly anything has no normal of its own. It gets the part of the way
  // that is square to the line between its outermost points, or some direction square to that line
  // when the way runs along it.
  if (normal.Magnitude() < 1e-4 * size) {
    const gp_Vec along = gp_Vec(points.front(), points.back()).Normalized();
    normal = way - along * way.Dot(along);
    if (normal.Magnitude() < kNearest) normal = gp_Ax2(gp_Pnt(), along).XDirection();
  }
  return normal.Normalized() * (normal.Dot(way) < 0 ? -1 : 1);
}

double Outline::PlaceOf(std::size_t corner) const {
  double place = 0;
  for (std::size_t i = 0; i < corner; ++i) place += stretches_[i].length;
  return place;
}

// Changes the place to the distance within the stretch found: with lengths 4 and 6, place 7
// becomes 3 in stretch 1. A place right at a corner belongs to the stretch before it.
std::size_t Outline::Locate(double& place) const {
  const double length = Length();
  // A closed outline of length 10 takes -1 as 9 and 23 as 3. An open one isn't wrapped, and
  // ParameterAt holds places beyond it at its ends.
  if (isClosed_) place -= std::floor(place / length) * length;
  std::size_t at = 0;
  while (at + 1 < stretches_.size() && place > stretches_[at].length) place -= stretches_[at++].length;
  return at;
}

gp_Pnt Outline::At(double place) const {
  const Stretch& stretch = stretches_[Locate(place)];
  return stretch.At(stretch.ParameterAt(place));
}

gp_Vec Outline::WayAt(double place) const {
  const Stretch& stretch = stretches_[Locate(place)];
  return stretch.WayAt(stretch.ParameterAt(place));
}

double Outline::NearestTo(const gp_Pnt& point, double& gap) const {
  double nearest = 0, before = 0;
  gap = 1e99;
  for (const Stretch& stretch : stretches_) {
    double distance;
    const double place = before + stretch.NearestTo(point, distance);
    if (distance < gap) gap = distance, nearest = place;
    before += stretch.length;
  }
  return nearest;
}

bool Outline::IsSmoothAt(std::size_t corner) const {
  const std::size_t count = stretches_.size();
  if (!isClosed_ && (corner == 0 || corner == count)) return false;
  // On a closed outline, corner 0 and corner count are the same: the last stretch meets the first.
  return GoesOnSmoothly(stretches_[(corner + count - 1) % count], stretches_[corner % count]);
}

void Outline::Reverse() {
  std::ranges::reverse(stretches_);
  // Swapping the range leaves the stored length valid.
  for (Stretch& stretch : stretches_) std::swap(stretch.from, stretch.to);
}

void Outline::StartAt(double place) {
  if (isRound_) {
    Stretch& only = stretches_.front();
    // Slides the range by keeping its signed size: a circle from 0 to 2 pi that starts a quarter
    // later runs from pi / 2 to 5 pi / 2. This needs the periodic curve that the constructor
    // provides.
    const double turn = only.to - only.from;
    only.from = only.ParameterAt(place);
    only.to = only.from + turn;
    return;
  }
  const std::size_t corner = Divide(place);
  // Divide may answer with the number of stretches, which on a closed outline is the start again.
  std::ranges::rotate(stretches_, stretches_.begin() + static_cast<std::ptrdiff_t>(corner % stretches_.size()));
}

std::size_t Outline::Divide(double place) {
  const std::size_t at = Locate(place);
  Stretch& stretch = stretches_[at];
  if (place < kNearest) return at;
  if (place > stretch.length - kNearest) return at + 1;
  const double middle = stretch.ParameterAt(place);
  // The second half needs the old end, so it is made before the first half overwrites the stretch.
  // The insertion comes last because it may invalidate the reference. Both halves keep the edge
  // they come from.
  const Stretch after = MakeStretch(stretch.curve, middle, stretch.to, stretch.edge);
  stretch = MakeStretch(stretch.curve, stretch.from, middle, stretch.edge);
  stretches_.insert(stretches_.begin() + static_cast<std::ptrdiff_t>(at) + 1, after);
  isRound_ = false;
  return at + 1;
}

}  // namespace zox
