/*
 * Finds the course of an edge between two moved faces and stores it as a curve in space with a
 * parameter curve on each face. Rim::At takes a parameter of the old edge to the point where the
 * moved faces meet, or, for a free edge, to a point on its one face. Follow fits a spline through
 * such points with the parameters of both faces in the same rows, so that the three curves run in
 * step; between planes Straighten draws a line instead. Tears, slips and the range must be set
 * before, and Follow replaces the curves of the sides.
 */
#include "zo/offset/skins/Rim.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <Geom2dConvert.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Standard_ConstructionError.hxx>
#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>
#include <vector>

#include "zo/body/KernelCall.h"
#include "zo/body/Reach.h"
#include "zo/loft/RowSpline.h"
#include "zo/offset/skins/Breaks.h"
#include "zo/offset/skins/Foot.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Rim"};

// Beyond their ends splines may run anywhere: they go on straight.
template <class Curve, class Point, class Way>
void GoOn(const Curve& curve, double at, Point& point, Way& along) {
  // A periodic curve has no ends, so its parameter is left alone and nothing is added below.
  // Otherwise, with an end at 1 and a derivative of length 10, a parameter of 1.2 lands 2 beyond
  // the end.
  const double inside = curve.IsPeriodic() ? at : std::clamp(at, curve.FirstParameter(), curve.LastParameter());
  curve.D1(inside, point, along);
  point.Translate(along * (at - inside));
}

gp_Pnt PointOf(const Row& row) { return {row[0], row[1], row[2]}; }
// A row has seven numbers: 0 to 2 are the point, 3 and 4 the parameters on the first face, 5 and 6
// those on the second.
gp_Pnt2d SideOf(const Row& row, std::size_t side) { return {row[3 + 2 * side], row[4 + 2 * side]}; }

// Tests the middle of the spans, where the fit is farthest off, by whether the curve in space and
// the parameters on the faces still give the same point.
bool LiesOnBoth(const Rim& rim, const Breaks& breaks, const RowSpline& spline) {
  for (std::size_t i = 0; i + 1 < breaks.at.size(); ++i) {
    const Row middle = spline.At((breaks.at[i] + breaks.at[i + 1]) / 2);
    for (const std::size_t side : {0, 1}) {
      if (!rim.sides[side].surface) continue;
      const gp_Pnt on = rim.sides[side].surface->At(SideOf(middle, side)).point;
      if (PointOf(middle).Distance(on) > rim.Precision()) return false;
    }
  }
  return true;
}

// Refuses a curve that turns back or nearly stands still: its speed along the old edge must be
// more than a thousandth of the old speed, so more than 0.01 where that was 10.
bool RunsOn(const Rim& rim, const Breaks& breaks, const RowSpline& spline) {
  return std::ranges::all_of(breaks.at, [&](double at) {
    gp_Vec along;
    rim.Old(at, along);
    return gp_Vec(PointOf(spline.At(at, 1)).XYZ()).Dot(along) > 1e-3 * along.SquareMagnitude();
  });
}

// The moved edge as a line or circle, if the old one is such.
Handle(Geom_Curve) PlainCurve(const Rim& rim) {
  const auto at = [&](int i) { return rim.from + i * (rim.to - rim.from) / 4; };
  const gp_Pnt first = rim.At(rim.from).point;
  // A copy, because it is moved below and the body still uses its own curve.
  Handle(Geom_Curve) plain = Handle(Geom_Curve)::DownCast(rim.curve->Copy());
  if (const auto line = Handle(Geom_Line)::DownCast(plain)) {
    line->Translate(line->Value(rim.from), first);
  } else if (const auto circle = Handle(Geom_Circle)::DownCast(plain)) {
    const gp_Vec up = circle->Axis().Direction();
    // The centre moves only along the axis, up to the level of the new point, and the radius takes
    // up the rest: a circle of radius 5 around the origin whose start comes to (7, 0, 2) gets its
    // centre at height 2 and radius 7.
    circle->Translate(up * up.Dot(gp_Vec(circle->Location(), first)));
    circle->SetRadius(circle->Location().Distance(first));
  } else {
    return {};
  }
  for (int i = 0; i <= 4; ++i) {
    // Compared at equal parameters, not just by shape, since the curves on the faces keep their
    // parameters when this one replaces the spline.
    if (plain->Value(at(i)).Distance(rim.At(at(i)).point) > 1e-7) return {};
  }
  return plain;
}

// One parameter of a face along an edge
struct Tracing {
  // Takes 33 samples; the least and most values are those of the samples.
  Tracing(double from, double to, std::function<double(double)> valueAt) : valueAt(std::move(valueAt)) {
    constexpr int kSteps = 32;
    for (int i = 0; i <= kSteps; ++i) at.push_back(from + i * (to - from) / kSteps);
    std::ranges::transform(at, std::back_inserter(values), this->valueAt);
    const auto [low, high] = std::ranges::minmax(values);
    least = low, most = high;
  }

  std::vector<double> Reaching(double value) const {
    std::vector<double> places;
    for (std::size_t i = 0; i + 1 < at.size(); ++i) {
      // Only a change of sides between two samples counts, so a value that is merely touched gives
      // no place.
      if ((values[i] < value) == (values[i + 1] < value)) continue;
      double before = at[i], after = at[i + 1];
      // Thirty halvings narrow the place down to about a billionth of the step between samples.
      for (int step = 0; step < 30; ++step) {
        const double middle = (before + after) / 2;
        ((valueAt(middle) < value) == (values[i] < value) ? before : after) = middle;
      }
      places.push_back(before);
    }
    return places;
  }

  std::function<double(double)> valueAt;
  std::vector<double> at, values;
  double least, most;
};

// Splits the poles into a curve in space and one on each face. As they share knots and degree,
// equal parameters belong to the same point, which the kernel expects of an edge.
void Put(Rim& rim, const Breaks& breaks, const RowSpline& spline) {
  const auto count = static_cast<int>(spline.poles.size());
  TColgp_Array1OfPnt poles(1, count);
  std::array<TColgp_Array1OfPnt2d, 2> flat{TColgp_Array1OfPnt2d(1, count), TColgp_Array1OfPnt2d(1, count)};
  for (int i = 1; i <= count; ++i) {
    const Row& row = spline.poles[static_cast<std::size_t>(i) - 1];
    poles(i) = PointOf(row);
    for (const std::size_t side : {0, 1}) flat[side](i) = SideOf(row, side);
  }
  BRep_Builder().MakeEdge(rim.moved,
                          new Geom_BSplineCurve(poles, breaks.Knots(), breaks.Multiplicities(), Breaks::kDegree), 1e-7);
  BRep_Builder().Range(rim.moved, rim.from, rim.to);
  for (const std::size_t side : {0, 1}) {
    if (rim.sides[side].surface)
      rim.sides[side].way =
          new Geom2d_BSplineCurve(flat[side], breaks.Knots(), breaks.Multiplicities(), Breaks::kDegree);
  }
}

}  // namespace

gp_Pnt2d Rim::Side::At(double at) const {
  gp_Pnt2d point;
  gp_Vec2d along;
  GoOn(*way, at, point, along);
  return point;
}

void Rim::FindTear() {
  constexpr double kWidest = 2e-4;
  for (int i = 0; i <= 8 && !IsFree(); ++i) {
    const double at = from + i * (to - from) / 8;
    const Foot one(*sides[0].surface, sides[0].At(at)), other(*sides[1].surface, sides[1].At(at));
    // Across a sharp edge the moved faces part or overlap anyway and are made to meet anew, so
    // only smooth places count.
    const bool isSmooth = one.Normal().Crossed(other.Normal()).Magnitude() < kSmoothFaces;
    if (isSmooth) tear = std::max(tear, one.place.point.Distance(other.place.point));
  }
  // Twice the widest gap leaves room between the nine places, but never more than 2e-4: a gap of
  // 5e-5 gives 1e-4, one of 1e-3 gives 2e-4.
  tear = std::min(2 * tear, kWidest);
}

double Rim::Precision() const { return std::max(SkinPrecision(BRep_Tool::Tolerance(edge)), tear); }

gp_Pnt Rim::Old(double at, gp_Vec& along) const {
  gp_Pnt point;
  GoOn(*curve, at, point, along);
  return point;
}

// Where the edge bends more tightly than its faces move, planes across it cross each other: there it moves step by
// step.
bool Rim::MeetAcross(gp_Pnt old, gp_Vec along, std::array<Foot, 2>& feet, gp_Pnt& point) const {
  for (int stage = 1; stage <= stages; ++stage) {
    // Square to the edge, so that the point can't slide along it: two faces alone would leave it
    // free to.
    const gp_Pln across(old, along);
    if (stages == 1 ? !Meet(feet, &across, point)
                    : !MeetAt(static_cast<double>(stage) / stages, feet, &across, point)) {
      return false;
    }
    // The next stage starts from the point just found, with the direction in which the two faces
    // now cross. The sign is chosen so that the edge keeps its sense.
    const gp_Vec now = feet[0].Normal().Crossed(feet[1].Normal());
    along = now.Dot(along) < 0 ? -now : now;
    old = point;
  }
  return true;
}

// Moves a point of the edge. Where both faces go over into each other they move alike.
Rim::Place Rim::At(double at) const {
  if (IsFree()) {
    // The shifts of the two ends are blended: 0.2 at the start and none at the end make 0.1
    // halfway. The second pair of parameters has no meaning here, but keeps the rows equally long.
    const double share = (at - from) / (to - from);
    const gp_Pnt2d on(sides[0].At(at).XY() + slips[0] * (1 - share) + slips[1] * share);
    return {sides[0].surface->At(on).point, {on, {}}};
  }
  gp_Vec along;
  const gp_Pnt old = Old(at, along);
  std::array feet{Foot(*sides[0].surface, sides[0].At(at)), Foot(*sides[1].surface, sides[1].At(at))};
  // Halfway between the two moved points. On a smooth edge this is the result, if both faces are
  // near enough; elsewhere it is where the search for the crossing begins.
  gp_Pnt point(feet[0].place.point.XYZ() / 2 + feet[1].place.point.XYZ() / 2);
  const bool isSmooth = feet[0].Normal().Crossed(feet[1].Normal()).Magnitude() < kSmoothFaces;
  if (isSmooth ? !feet[0].IsBelow(point, Precision()) || !feet[1].IsBelow(point, Precision())
               : !MeetAcross(old, along, feet, point)) {
    throw Standard_ConstructionError("two faces no longer meet");
  }
  return {point, {feet[0].at, feet[1].at}};
}

bool Rim::RunsAgainst(const TopoDS_Edge& other) const {
  const BRepAdaptor_Curve its(other);
  gp_Pnt point;
  gp_Vec own, way;
  Old((from + to) / 2, own);
  // Compared in the middle of both edges, whose parameters needn't have anything to do with each
  // other.
  its.D1((its.FirstParameter() + its.LastParameter()) / 2, point, way);
  return own.Dot(way) < 0;
}

Handle(Geom2d_Curve) Rim::InStep(const Geom2d_Curve& way, double first, double last, bool turns) const {
  const Handle(Geom2d_Curve) copy = Handle(Geom2d_Curve)::DownCast(way.Copy());
  const Handle(Geom2d_BSplineCurve) spline =
      Geom2dConvert::CurveToBSplineCurve(new Geom2d_TrimmedCurve(copy, first, last));
  if (turns) spline->Reverse();
  TColStd_Array1OfReal knots = spline->Knots();
  // Stretches the knots evenly onto the rim's range: with a curve from 0 to 2 and a rim from 5 to
  // 6, a knot at 1 goes to 5.5. Reversing comes before, so that the start already lies at from.
  BSplCLib::Reparametrize(from, to, knots);
  spline->SetKnots(knots);
  return Handle(Geom2d_Curve)(spline);
}

HWxResult Rim::Straighten(const gp_Pnt& first, const gp_Pnt& last) {
  gp_Vec along;
  Old(from, along);
  const gp_Vec way(first, last);
  // Fails when the corners have changed order or come together, as the edge has then vanished.
  // This also keeps a zero direction from the line below.
  if (way.Dot(along) < 1e-6 * along.Magnitude()) return Fail(E_KernelFailed, 115);
  BRep_Builder().MakeEdge(moved, new Geom_Line(first, way), 1e-7);
  // A line runs at unit speed, so the range is its length. The rim's from and to stay as they were
  // and no longer describe this edge.
  BRep_Builder().Range(moved, 0, way.Magnitude());
  return {};
}

bool Rim::Joins(const gp_Pnt& first, const gp_Pnt& last) const {
  const BRepAdaptor_Curve now(moved);
  constexpr double kNear = 1e-2;  // tolerances close what is left
  return now.Value(now.FirstParameter()).Distance(first) < kNear &&
         now.Value(now.LastParameter()).Distance(last) < kNear;
}

void Rim::AddBends(Breaks& breaks) const {
  for (const std::size_t side : {0, 1}) {
    if (!sides[side].surface) continue;
    for (const int parameter : {1, 2}) {
      const Tracing on(from, to, [&](double at) { return At(at).sides[side].Coord(parameter); });
      // Its crossings with such a line would be chance, so this parameter adds no breaks.
      if (on.most - on.least < 1e-9) continue;  // runs along the lines
      const Breaks lines = sides[side].surface->LinesBetween(parameter, on.least, on.most);
      constexpr int kSharp = 3;  // a line of fewer times is no hindrance
      for (std::size_t i = 1; i + 1 < lines.at.size(); ++i) {
        if (lines.times[i] < kSharp) continue;
        // Where the edge crosses a crease of a face it may bend itself, and a spline without a
        // break there would round that off.
        for (const double crossing : on.Reaching(lines.at[i])) breaks.Add(crossing, lines.times[i]);
      }
    }
  }
}

// Finds from where on the edge one comes to the point, close to a place.
double Rim::PlaceBefore(const gp_Pnt& point, double at) const {
  const double step = 1e-4 * (to - from);
  gp_Pnt here = At(at).point;
  for (int i = 0; i < 20 && here.Distance(point) > kNearest; ++i) {
    const gp_Vec along(here, At(at + step).point);
    // A chord gives the speed: if 1e-4 of the parameter covers 0.001 and the point is 0.5 ahead,
    // it moves on by 0.05. The last place is returned even if the point wasn't reached; Joins
    // finds that out later.
    at += gp_Vec(here, point).Dot(along) / along.SquareMagnitude() * step;
    here = At(at).point;
  }
  return at;
}

HWxResult Rim::Follow(const gp_Pnt& first, const gp_Pnt& last) {
  // Kept because an attempt changes the range, and the second one has to begin from the same place
  // as the first.
  const double start = from, end = to;
  const auto inStages = [&](int count) {
    stages = count, from = start, to = end;
    if (!IsFree()) {
      // The new start is held back until the end is found, so that both searches use the old
      // range. Free edges skip this, as their slips already carry the ends.
      const double now = PlaceBefore(first, start);
      to = PlaceBefore(last, end), from = now;
    }
    return Follow();
  };
  return Attempt([&] { return inStages(1); }) ? HWxResult() : inStages(8);
}

HWxResult Rim::Follow() {
  // An empty or reversed range means that nothing is left of the edge between its corners.
  if (!(to > from)) return Fail(E_KernelFailed, 122);
  Breaks breaks(from, to);
  Handle(Geom_Curve) whole = curve;
  if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(whole)) whole = trimmed->BasisCurve();
  if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(whole)) {
    // The old curve's own breaks are kept, as the moved edge may be less smooth there too.
    breaks = Breaks(from, to, spline->Degree(), spline->Knots(), spline->Multiplicities());
  }
  AddBends(breaks);
  for (const int steps : {1, 2, 4, 8, 16, 32, 64}) {
    const Breaks fine = breaks.Finer(steps);
    const RowSpline spline{Breaks::kDegree, fine.Flat(), PolesFor(Breaks::kDegree, fine.Flat(), [&](double at) {
                             const auto [point, on] = At(at);
                             return Row{point.X(), point.Y(), point.Z(), on[0].X(), on[0].Y(), on[1].X(), on[1].Y()};
                           })};
    if (!LiesOnBoth(*this, fine, spline)) continue;
    // The fit already lies on the faces, so a curve that turns back is refused at once instead of
    // being tried with finer steps.
    if (!RunsOn(*this, fine, spline)) return Fail(E_KernelFailed, 136);
    Put(*this, fine, spline);
    // Must come before PlainCurve, which asks Rim::At again and would otherwise add the shifts a
    // second time.
    slips = {};  // are now in the way
    if (const Handle(Geom_Curve) plain = PlainCurve(*this)) {
      BRep_Builder().UpdateEdge(moved, plain, 1e-7);
      BRep_Builder().Range(moved, from, to);
    }
    return {};
  }
  return Fail(E_KernelFailed, 147);
}

}  // namespace zox
