/*
 * Turns a patch of facets into one trimmed face on a plane or round surface. FitFace fits the
 * surface, makes a ground face somewhat larger than the facets, draws their borders as edges and
 * splits the ground with them; Choose then keeps the pieces that lie under facets and checks their
 * area. The fitted surface is shared by these steps, and GroundOf may turn its axes, so it has to
 * run before anything asks for parameters.
 */
#include "zo/FitFace.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box2d.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GProp_GProps.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <IntTools_Context.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <cmath>
#include <gce_MakeCirc.hxx>
#include <gp_Lin.hxx>
#include <gp_Sphere.hxx>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "zo/FitSurface.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\FitFace"};
constexpr double kPi = std::numbers::pi;

using Points = std::vector<gp_Pnt>;

// The borders of the facets as closed rows of points, without the first one again at the end.
std::vector<Points> Borders(const Facets& facets) {
  std::set<std::pair<std::uint32_t, std::uint32_t>> edges;
  // Neighbours run along a shared edge in opposite directions, so an edge without its reverse is
  // border. Facets 0 1 2 and 0 2 3 share 0-2; left are 0-1, 1-2, 2-3 and 3-0, one border of four
  // points. This needs neighbours to share point numbers, not just places.
  for (const auto& [a, b, c] : facets.corners) edges.insert({{a, b}, {b, c}, {c, a}});
  // Borders may touch in a point, from which two edges then go on.
  std::multimap<std::uint32_t, std::uint32_t> next;
  for (const auto& [from, to] : edges) {
    if (!edges.contains({to, from})) next.emplace(from, to);
  }
  std::vector<Points> borders;
  while (!next.empty()) {
    Points& border = borders.emplace_back();
    for (auto edge = next.begin(); edge != next.end();) {
      const auto [from, to] = *edge;
      border.push_back(facets.points[from]);
      next.erase(edge);
      edge = next.find(to);
    }
  }
  return borders;
}

// Borders on a surface: lines and arcs where their points lie on such, else splines.
class Outline {
 public:
  Outline(const FittedSurface& surface, double tolerance) : surface_(surface), tolerance_(tolerance) {}

  const TopTools_ListOfShape& Edges() const { return edges_; }

  // Cuts the border into runs at its sharp corners and adds edges for each run. After false, edges
  // of earlier runs may already be in the list, so the outline is of no more use.
  bool Add(Points border) {
    std::vector<std::size_t> corners;
    for (std::size_t i = 0; i < border.size(); ++i) {
      const gp_Pnt& before = border[(i + border.size() - 1) % border.size()];
      // The angle by which the border turns here: 90 degrees in a rectangle, but 30 in a regular
      // polygon of twelve sides, which therefore passes as round.
      if (gp_Vec(before, border[i]).Angle(gp_Vec(border[i], border[(i + 1) % border.size()])) > kCorner) {
        corners.push_back(i);
      }
    }
    if (corners.empty()) {
      if (AddCircle(border)) return true;
      // It begins where a line or an arc ends.
      Points closed = border;
      closed.push_back(border.front());
      // The closed row has one more index than the border, for the first point again; the
      // remainder takes it back to 0.
      corners = {std::max(LineFrom(closed, 0), ArcFrom(closed, 0)) % border.size()};
    }
    std::rotate(border.begin(), border.begin() + static_cast<std::ptrdiff_t>(corners.front()), border.end());
    border.push_back(border.front());
    for (std::size_t i = 0; i < corners.size(); ++i) {
      // Corners counted from the first one, which the rotation has put at 0. Corners 2, 5 and 9 of
      // 12 points give the runs 0 to 3, 3 to 7 and 7 to 12, each sharing its ends with its
      // neighbours.
      const std::size_t from = corners[i] - corners.front();
      const std::size_t to = i + 1 < corners.size() ? corners[i + 1] - corners.front() : border.size() - 1;
      if (!AddRun({border.begin() + static_cast<std::ptrdiff_t>(from),
                   border.begin() + static_cast<std::ptrdiff_t>(to) + 1})) {
        return false;
      }
    }
    return true;
  }

 private:
  static constexpr double kCorner = 40 * kPi / 180;
  // The side of a square is 1.41 radii of the circle through its corners and fails; eight even
  // points on a circle are 0.77 radii apart and pass.
  static constexpr double kLongestStep = 0.8;  // of an arc, in its radii: or rectangles would be circles

  // Asked about places between the given points: a chord across a cylinder has both ends on it,
  // but its middle inside.
  bool IsOnSurface(const gp_Pnt& point) const { return std::abs(surface_.Distance(point)) <= 10 * tolerance_; }

  // The last point up to which all lie on one line, and on one arc; the first when there is none.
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
    // Three points lie on a circle whatever they are, so the first try takes a fourth. Shorter
    // runs give back from, meaning no arc.
    std::size_t to = from + 3;
    while (to < run.size() && CircleOf(run, from, (from + to) / 2, to)) ++to;
    return to > from + 3 ? to - 1 : from;
  }

  // Through three points, when those between the first and the last lie on it, too.
  std::optional<gp_Circ> CircleOf(const Points& run, std::size_t from, std::size_t middle, std::size_t to) const {
    const gce_MakeCirc made(run[from], run[middle], run[to]);
    // Three points on one line have no circle.
    if (!made.IsDone()) return {};
    const gp_Circ circle = made.Value();
    for (std::size_t i = from; i < to; ++i) {
      if (circle.Distance(run[i + 1]) > tolerance_) return {};
      if (run[i].Distance(run[i + 1]) > kLongestStep * circle.Radius()) return {};
      // From the centre through the middle of the chord, then out to the radius: the middle of the
      // arc between two neighbours, which must lie on the surface as well.
      const gp_Vec half(circle.Location(), gp_Pnt((run[i].XYZ() + run[i + 1].XYZ()) / 2));
      if (!IsOnSurface(circle.Location().Translated(half.Normalized() * circle.Radius()))) return {};
    }
    return circle;
  }

  bool AddCircle(const Points& border) {
    if (border.size() < 4) return false;
    const std::optional<gp_Circ> circle = CircleOf(border, 0, border.size() / 2, border.size() - 1);
    // CircleOf stops at the last point, so the step from there back to the first is checked here.
    if (!circle || border.back().Distance(border.front()) > kLongestStep * circle->Radius()) return false;
    edges_.Append(BRepBuilderAPI_MakeEdge(*circle).Edge());
    return true;
  }

  bool AddRun(const Points& run) {
    struct Piece {
      std::size_t from, to;
      bool isArc;
    };
    std::vector<Piece> pieces;
    // Takes the longer of line and arc each time, the line when they are equal, and goes on where
    // it ended. Edges are added only after the whole run is divided, so falling back to a spline
    // leaves no stray pieces.
    for (std::size_t from = 0; from + 1 < run.size(); from = pieces.back().to) {
      const std::size_t line = LineFrom(run, from), arc = ArcFrom(run, from);
      if (std::max(line, arc) == from) return AddSpline(run);
      pieces.push_back({from, std::max(line, arc), arc > line});
    }
    // Many short pieces mean a free curve that only happens to fit in places. A run of 21 points
    // may have 1 + 21 / 4 = 6 pieces.
    if (pieces.size() > 1 + run.size() / 4) return AddSpline(run);
    for (const auto& [from, to, isArc] : pieces) {
      if (isArc) {
        const GC_MakeArcOfCircle arc(run[from], run[(from + to) / 2], run[to]);
        if (!arc.IsDone()) return false;
        edges_.Append(BRepBuilderAPI_MakeEdge(arc.Value()).Edge());
      } else {
        edges_.Append(BRepBuilderAPI_MakeEdge(run[from], run[to]).Edge());
      }
    }
    return true;
  }

  // Draws the curve through the parameters of the points, so that it lies on the surface between
  // them, too.
  bool AddSpline(const Points& run) {
    const auto count = static_cast<int>(run.size());
    const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, count);
    for (int i = 0; i < count; ++i) {
      gp_Pnt2d at = surface_.Parameters(run[static_cast<std::size_t>(i)]);
      if (i > 0 && surface_.kind != SurfaceKind::Plane) {  // on from the one before, also over the seam
        // The array counts from 1, so i is the place of the point before.
        const gp_Pnt2d before = points->Value(i);
        // After 6.2, an angle of 0.1 becomes 6.38, as the difference rounds to one turn; otherwise
        // the curve would run back around the whole surface.
        at.SetX(at.X() + 2 * kPi * std::round((before.X() - at.X()) / (2 * kPi)));
        if (surface_.kind == SurfaceKind::Torus)
          at.SetY(at.Y() + 2 * kPi * std::round((before.Y() - at.Y()) / (2 * kPi)));
      }
      points->SetValue(i + 1, at);
    }
    Handle(Geom2d_Curve) curve;
    double first = 0, last = 0;
    if (count == 2) {
      last = points->Value(1).Distance(points->Value(2));
      // The direction has length 1, so the parameter is the distance and last is the length.
      curve = new Geom2d_Line(points->Value(1), gp_Dir2d(gp_Vec2d(points->Value(1), points->Value(2))));
    } else {
      Geom2dAPI_Interpolate spline(points, false, 1e-9);
      spline.Perform();
      if (!spline.IsDone()) return false;
      curve = spline.Curve().get();
      first = curve->FirstParameter(), last = curve->LastParameter();
    }
    BRepBuilderAPI_MakeEdge edge(curve, surface_.Geometry(), first, last);
    // Until here the edge has a curve on the surface only; this adds the one in space.
    if (!edge.IsDone() || !BRepLib::BuildCurves3d(edge.Edge(), tolerance_)) return false;
    edges_.Append(edge.Edge());
    return true;
  }

  // Borrowed, so the surface must outlive the outline.
  const FittedSurface& surface_;
  double tolerance_;
  TopTools_ListOfShape edges_;
};

// The part of a full turn that points take, found by its largest gap.
struct Turn {
  // The angle where the largest gap ends and the points begin, and the size of that gap. For 10,
  // 20 and 350 degrees these are 350 and 330: the points take the 30 degrees from 350 to 20.
  double from = 0, gap = 0;
  bool isWhole = false;  // facets go across the gap

  template <class AngleOf>
  Turn(const Facets& facets, AngleOf angleOf) {
    std::vector<double> angles;
    for (const gp_Pnt& point : facets.points) angles.push_back(angleOf(point));
    std::vector<double> sorted = angles;
    std::ranges::sort(sorted);
    for (std::size_t i = 0; i < sorted.size(); ++i) {
      // The first angle is compared with the last one a turn earlier, which finds a gap that lies
      // across zero.
      const double before = i ? sorted[i - 1] : sorted.back() - 2 * kPi;
      if (sorted[i] - before > gap) from = sorted[i], gap = sorted[i] - before;
    }
    const auto place = [&](std::uint32_t corner) {
      const double past = angles[corner] - from;
      // Without the small allowance, rounding could send a point at the very start a full turn
      // ahead.
      return past < -1e-9 ? past + 2 * kPi : past;
    };
    isWhole = std::ranges::any_of(facets.corners, [&](const auto& corners) {
      const auto [least, most] = std::minmax({place(corners[0]), place(corners[1]), place(corners[2])});
      // Counted from the end of the gap, a facet that spans more than half a turn joins the last
      // points to the first, so the facets close the ring.
      return most - least > kPi;
    });
  }
};

// The surface around the facets. Its seam and poles lie beside them when there is room.
TopoDS_Face GroundOf(const Facets& facets, FittedSurface& surface) {
  // A reference: turning these axes changes the surface for the caller, too.
  gp_Ax3& axes = surface.axes;
  if (surface.kind == SurfaceKind::Sphere) {
    gp_Vec middle;
    for (std::size_t i = 0; i < facets.corners.size(); ++i) {
      middle += gp_Vec(axes.Location(), facets.MiddleOf(i)) * facets.AreaAndNormal(i).Magnitude();
    }
    // Some point lies at or behind the plane through the centre, so the facets reach beyond half
    // the sphere.
    const bool isLarge = std::ranges::any_of(
        facets.points, [&](const gp_Pnt& point) { return gp_Vec(axes.Location(), point).Dot(middle) <= 0; });
    // Directions cancel out over a whole sphere, leaving no middle to turn to. The sum is a length
    // times an area, hence the cube of the radius.
    const bool isWhole = middle.Magnitude() < 1e-6 * std::pow(surface.radius, 3);
    if (isLarge && !isWhole) axes = gp_Ax3(axes.Location(), middle);
    // For a part within half the sphere, the seam goes straight behind it and the poles to right
    // angles from its middle. A larger part, above, has one pole at its middle and the other
    // opposite.
    if (!isLarge) axes = gp_Ax3(axes.Location(), gp_Ax2(gp_Pnt(), middle).XDirection(), middle.Reversed());
    return BRepBuilderAPI_MakeFace(gp_Sphere(axes, surface.radius)).Face();
  }
  double u0 = 0, u1 = 2 * kPi;
  if (surface.kind != SurfaceKind::Plane) {
    const Turn turn(facets, [&](const gp_Pnt& point) { return surface.Parameters(point).X(); });
    // Puts angle zero in the middle of the gap. With a gap of 90 degrees the points then lie from
    // 45 to 315, and the face reaches from 22.5 to 337.5.
    axes.Rotate(axes.Axis(), turn.from - turn.gap / 2);
    if (!turn.isWhole) u0 = turn.gap / 4, u1 = 2 * kPi - turn.gap / 4;
  }
  double v0 = 0, v1 = 2 * kPi;
  if (surface.kind == SurfaceKind::Torus) {
    const Turn turn(facets, [&](const gp_Pnt& point) { return surface.Parameters(point).Y(); });
    // The axes are not turned for this angle, so the range moves instead. Points from 100 to 380
    // degrees, with a gap of 80, get a face from 80 to 400.
    if (!turn.isWhole) v0 = turn.from - turn.gap / 4, v1 = turn.from + 2 * kPi - 3 * turn.gap / 4;
  } else {
    Bnd_Box2d box;
    for (const gp_Pnt& point : facets.points) box.Add(surface.Parameters(point));
    double left, right;
    box.Get(left, v0, right, v1);
    const double margin = std::max(v1 - v0, right - left) / 10;
    if (surface.kind == SurfaceKind::Plane) u0 = left - margin, u1 = right + margin;
    v0 -= margin, v1 += margin;
    // The margin must not take a cone below zero: with a margin of 0.3, facets that begin at 0.2
    // would start it at -0.1.
    if (surface.kind == SurfaceKind::Cone) v0 = std::max(v0, 0.0);
  }
  return BRepBuilderAPI_MakeFace(surface.Geometry(), u0, u1, v0, v1, 1e-7).Face();
}

// Whether a line through the point, along the normal, meets a facet that looks the same way.
bool IsUnder(const gp_Pnt& point, const gp_Vec& normal, const Facets& facets) {
  return std::ranges::any_of(facets.corners, [&](const std::array<std::uint32_t, 3>& corners) {
    for (std::size_t i = 0; i < 3; ++i) {
      const gp_Vec from(point, facets.points[corners[i]]), to(point, facets.points[corners[(i + 1) % 3]]);
      // The three products share a sign when the point is inside. For corners (0,0), (1,0), (0,1)
      // and the point (0.2,0.2) they are 0.2, 0.6 and 0.2; with the normal reversed all are
      // negative. That rules out facets on the far side of a closed surface, which the same line
      // meets.
      if (from.Crossed(to).Dot(normal) < 0) return false;
    }
    return true;
  });
}

// The pieces of a surface that lie under the facets, with the facets' normals.
HWxResult Choose(const TopoDS_Shape& pieces, const Facets& facets, const FittedSurface& surface, Naming& naming,
                 TopoDS_Compound& chosen) {
  // The area of the facets, the area of the pieces kept, and whether the facets look along the
  // surface's normal (above zero) or against it.
  double all = 0, kept = 0, side = 0;
  for (std::size_t i = 0; i < facets.corners.size(); ++i) {
    const gp_Vec normal = facets.AreaAndNormal(i);
    all += normal.Magnitude();
    side += normal.Dot(surface.Normal(facets.MiddleOf(i)));
  }
  BRep_Builder builder;
  builder.MakeCompound(chosen);
  for (TopExp_Explorer at(pieces, TopAbs_FACE); at.More(); at.Next()) {
    TopoDS_Face piece = TopoDS::Face(at.Current());
    gp_Pnt inside;
    gp_Pnt2d parameters;
    if (BOPTools_AlgoTools3D::PointInFace(piece, inside, parameters, new IntTools_Context) != 0) continue;
    const gp_Vec normal = surface.Normal(inside) * (side > 0 ? 1 : -1);
    if (!IsUnder(inside, normal, facets)) continue;
    gp_Pnt same;
    gp_Vec own;
    BRepGProp_Face(piece).Normal(parameters.X(), parameters.Y(), same, own);
    // Must come before the piece is added, as the compound keeps the orientation it has at that
    // moment.
    if (own.Dot(normal) < 0) piece.Reverse();
    naming.Number(piece, 0);
    builder.Add(chosen, piece);
    GProp_GProps properties;
    BRepGProp::SurfaceProperties(piece, properties);
    kept += properties.Mass();
  }
  constexpr double kCoarse = 0.2;  // what facets may lack of a round face
  // Facets of area 100 accept pieces of 80 to 120 together. Choosing nothing leaves 0 and fails,
  // as does keeping a piece far too large.
  return std::abs(kept - all) <= kCoarse * all ? HWxResult() : Fail(E_InvalidResult, 271);
}

}  // namespace

HWxResult FitFace(FeatureId feature, const Facets& facets, std::uint32_t kinds, double tolerance, TopologyPtr& face) {
  // Written as a negation so that a tolerance that is not a number is refused, too.
  if (facets.corners.empty() || !(tolerance > 0)) return Fail(E_BadInput, 277);
  return KernelCall([&]() -> HWxResult {
    FittedSurface surface;
    if (!FitSurface(facets, kinds, tolerance, surface)) return Fail(E_NoEffect, 280);
    const TopoDS_Face ground = GroundOf(facets, surface);
    Outline outline(surface, tolerance);
    for (const Points& border : Borders(facets)) {
      if (!outline.Add(border)) return Fail(E_KernelFailed, 284);
    }
    TopoDS_Shape pieces = ground;
    // Facets that close on themselves, such as a whole sphere, have no border, and the ground is
    // taken uncut.
    if (!outline.Edges().IsEmpty()) {
      BRepAlgoAPI_Splitter splitter;
      TopTools_ListOfShape arguments;
      arguments.Append(ground);
      splitter.SetArguments(arguments);
      splitter.SetTools(outline.Edges());
      // The edges follow the facets' points and lie only near the ground, so an exact cut could
      // miss it.
      splitter.SetFuzzyValue(2 * tolerance);
      splitter.Build();
      if (!splitter.IsDone() || splitter.HasErrors()) return Fail(E_KernelFailed, 294);
      pieces = splitter.Shape();
    }
    // One naming for both steps: Choose numbers the pieces in it, and PublishCut then publishes
    // them.
    Naming naming(feature);
    TopoDS_Compound chosen;
    HWX_TRY(Choose(pieces, facets, surface, naming, chosen));
    return naming.PublishCut(chosen, face);
  });
}

}  // namespace zox
