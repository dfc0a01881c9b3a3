#include "zo/mesh/FitBorder.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <algorithm>
#include <cmath>
#include <gce_MakeCirc.hxx>
#include <gp_Lin.hxx>
#include <numbers>
#include <optional>

namespace zox {
namespace {

constexpr double kPi = std::numbers::pi;

using Points = std::vector<gp_Pnt>;

class Outline {
 public:
  Outline(const FittedSurface& surface, double tolerance, TopTools_ListOfShape& edges)
      : surface_(surface), tolerance_(tolerance), edges_(edges) {}

  bool Add(Points border) {
    std::vector<std::size_t> corners = CornersOf(border);
    if (corners.empty()) {
      if (AddCircle(border)) return true;
      // A smooth border begins where a line or an arc ends.
      Points closed = border;
      closed.push_back(border.front());
      corners = {std::max(LineFrom(closed, 0), ArcFrom(closed, 0)) % border.size()};
    }
    std::rotate(border.begin(), border.begin() + static_cast<std::ptrdiff_t>(corners.front()), border.end());
    border.push_back(border.front());
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const std::size_t from = corners[i] - corners.front();
      const std::size_t to = i + 1 < corners.size() ? corners[i + 1] - corners.front() : border.size() - 1;
      if (!AddRun(Piece(border, from, to))) return false;
    }
    return true;
  }

 private:
  static Points Piece(const Points& points, std::size_t from, std::size_t to) {
    const auto at = [&](std::size_t place) { return points.begin() + static_cast<std::ptrdiff_t>(place); };
    return {at(from), at(to) + 1};
  }

  // Finds the points at which the border turns far, or much further than beside.
  static std::vector<std::size_t> CornersOf(const Points& border) {
    constexpr double kAlways = 40 * kPi / 180, kPerhaps = 8 * kPi / 180;
    const std::size_t count = border.size();
    std::vector<double> turns;
    for (std::size_t i = 0; i < count; ++i) {
      const gp_Vec before(border[(i + count - 1) % count], border[i]), after(border[i], border[(i + 1) % count]);
      turns.push_back(before.Angle(after));
    }
    std::vector<std::size_t> corners;
    for (std::size_t i = 0; i < count; ++i) {
      const double beside = std::max(turns[(i + count - 1) % count], turns[(i + 1) % count]);
      if (turns[i] > kAlways || (turns[i] > kPerhaps && turns[i] > 3 * beside)) corners.push_back(i);
    }
    return corners;
  }

  static constexpr double kLongestStep = 0.8;  // of an arc, in its radii: or rectangles would be circles

  bool IsOnSurface(const gp_Pnt& point) const { return std::abs(surface_.Distance(point)) <= 10 * tolerance_; }

  // The last point up to which all lie on one line, or on one arc; the first when there is none.
  std::size_t LineFrom(const Points& run, std::size_t from) const {
    std::size_t to = from + 1;
    for (; to < run.size(); ++to) {
      const gp_Lin line(run[from], gp_Vec(run[from], run[to]));
      bool fits = IsOnSurface(gp_Pnt((run[from].XYZ() + run[to].XYZ()) / 2));
      for (std::size_t i = from + 1; i < to; ++i) fits = fits && line.Distance(run[i]) <= tolerance_;
      if (!fits) break;
    }
    return to - 1;
  }
  std::size_t ArcFrom(const Points& run, std::size_t from) const {
    std::size_t to = from + 3;
    while (to < run.size() && CircleOf(run, from, (from + to) / 2, to)) ++to;
    return to > from + 3 ? to - 1 : from;
  }

  // The circle through three points, when those between the first and the last lie on it, too.
  std::optional<gp_Circ> CircleOf(const Points& run, std::size_t from, std::size_t middle, std::size_t to) const {
    const gce_MakeCirc made(run[from], run[middle], run[to]);
    if (!made.IsDone()) return {};
    const gp_Circ circle = made.Value();
    for (std::size_t i = from; i < to; ++i) {
      if (circle.Distance(run[i + 1]) > tolerance_) return {};
      if (run[i].Distance(run[i + 1]) > kLongestStep * circle.Radius()) return {};
      const gp_Vec half(circle.Location(), gp_Pnt((run[i].XYZ() + run[i + 1].XYZ()) / 2));
      if (!IsOnSurface(circle.Location().Translated(half.Normalized() * circle.Radius()))) return {};
    }
    return circle;
  }

  bool AddCircle(const Points& border) {
    if (border.size() < 4) return false;
    const std::optional<gp_Circ> circle = CircleOf(border, 0, border.size() / 2, border.size() - 1);
    if (!circle || border.back().Distance(border.front()) > kLongestStep * circle->Radius()) return false;
    edges_.Append(BRepBuilderAPI_MakeEdge(*circle).Edge());
    return true;
  }

  // Adds the edges between two corners. What is neither a line nor an arc becomes a spline.
  bool AddRun(const Points& run) {
    std::size_t open = 0;  // where the points begin that wait for a spline
    const auto close = [&](std::size_t to) { return open == to || AddSpline(Piece(run, open, to)); };
    for (std::size_t from = 0; from + 1 < run.size();) {
      const std::size_t line = LineFrom(run, from), arc = ArcFrom(run, from);
      const std::size_t to = std::max(line, arc);
      if (to == from || (to == from + 1 && !IsLong(run, from))) {
        ++from;
        continue;
      }
      if (!close(from)) return false;
      if (arc > line) {
        const GC_MakeArcOfCircle made(run[from], run[(from + to) / 2], run[to]);
        if (!made.IsDone()) return false;
        edges_.Append(BRepBuilderAPI_MakeEdge(made.Value()).Edge());
      } else {
        edges_.Append(BRepBuilderAPI_MakeEdge(run[from], run[to]).Edge());
      }
      open = from = to;
    }
    return close(run.size() - 1);
  }

  // Whether one step is a line of its own, because it is much longer than those beside it.
  static bool IsLong(const Points& run, std::size_t from) {
    const double length = run[from].Distance(run[from + 1]);
    const auto isShort = [&](std::size_t at) { return length > 3 * run[at].Distance(run[at + 1]); };
    return (from == 0 || isShort(from - 1)) && (from + 2 >= run.size() || isShort(from + 1));
  }

  // The parameters of the points: each goes on from the one before, also over the seam.
  Handle(TColgp_HArray1OfPnt2d) ParametersOf(const Points& run) const {
    const auto near = [](double angle, double before) {
      return angle + 2 * kPi * std::round((before - angle) / (2 * kPi));
    };
    const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, static_cast<int>(run.size()));
    for (int i = 1; i <= points->Length(); ++i) {
      gp_Pnt2d at = surface_.Parameters(run[static_cast<std::size_t>(i - 1)]);
      if (i > 1 && surface_.kind != SurfaceKind::Plane) at.SetX(near(at.X(), points->Value(i - 1).X()));
      if (i > 1 && surface_.kind == SurfaceKind::Torus) at.SetY(near(at.Y(), points->Value(i - 1).Y()));
      points->SetValue(i, at);
    }
    return points;
  }

  bool AddSpline(const Points& run) {
    const Handle(TColgp_HArray1OfPnt2d) points = ParametersOf(run);
    if (run.size() == 2) {
      const gp_Pnt2d &start = points->First(), &end = points->Last();
      return AddCurve(new Geom2d_Line(start, gp_Dir2d(gp_Vec2d(start, end))), 0, start.Distance(end));
    }
    Geom2dAPI_Interpolate spline(points, false, 1e-9);
    spline.Perform();
    if (!spline.IsDone()) return false;
    const Geom2d_BSplineCurve& curve = *spline.Curve();
    if (!Bulges(curve)) return AddCurve(spline.Curve().get(), curve.FirstParameter(), curve.LastParameter());
    for (std::size_t i = 0; i + 1 < run.size(); ++i) {
      if (!AddSpline(Piece(run, i, i + 1))) return false;
    }
    return true;
  }

  bool AddCurve(const Handle(Geom2d_Curve) & curve, double first, double last) {
    BRepBuilderAPI_MakeEdge edge(curve, surface_.Geometry(), first, last);
    if (!edge.IsDone() || !BRepLib::BuildCurves3d(edge.Edge(), tolerance_)) return false;
    edges_.Append(edge.Edge());
    return true;
  }

  // Whether a spline swings out between its points, as few of them far apart can make it do.
  static bool Bulges(const Geom2d_BSplineCurve& spline) {
    constexpr double kMost = 0.15;  // of the way between two points
    for (int i = spline.FirstUKnotIndex(); i < spline.LastUKnotIndex(); ++i) {
      const double from = spline.Knot(i), to = spline.Knot(i + 1);
      const gp_Pnt2d start = spline.Value(from), end = spline.Value(to);
      const gp_Pnt2d middle((start.XY() + end.XY()) / 2);
      if (spline.Value((from + to) / 2).Distance(middle) > kMost * start.Distance(end)) return true;
    }
    return false;
  }

  const FittedSurface& surface_;
  double tolerance_;
  TopTools_ListOfShape& edges_;
};

}  // namespace

bool DrawBorder(const std::vector<gp_Pnt>& border, const FittedSurface& surface, double tolerance,
                TopTools_ListOfShape& edges) {
  return Outline(surface, tolerance, edges).Add(border);
}

}  // namespace zox
