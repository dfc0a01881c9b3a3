/*
 * Turns a patch of facets into one trimmed face. FitFace finds the surface, GroundOf lays a
 * generous face on it, and the rows of points from Borders become edges that cut this ground into
 * pieces, of which Choose keeps those under the facets. GroundOf may turn the axes of the surface,
 * so it has to run before borders are drawn and normals are asked for. The result must pass two
 * checks, of its area and of its faces and loops, before the caller gets it.
 */
#include "zo/mesh/FitFace.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box2d.hxx>
#include <IntTools_Context.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Sphere.hxx>
#include <map>
#include <numbers>
#include <set>

#include "zo/body/Moments.h"
#include "zo/mesh/FitBorder.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\FitFace"};
constexpr double kPi = std::numbers::pi;

using Points = std::vector<gp_Pnt>;

// The borders of the facets as closed rows of points, without the first one again at the end
std::vector<Points> Borders(const Facets& facets) {
  std::set<std::pair<std::uint32_t, std::uint32_t>> edges;
  // Neighbours run along their common edge in opposite ways, so an edge without its reverse is a
  // border: of (0,1,2) and (2,1,3), 1-2 and 2-1 cancel and 0-1-3-2 remains. This needs facets that
  // wind alike.
  for (const auto& [a, b, c] : facets.corners) edges.insert({{a, b}, {b, c}, {c, a}});
  std::multimap<std::uint32_t, std::uint32_t> next;
  for (const auto& [from, to] : edges) {
    if (!edges.contains({to, from})) next.emplace(from, to);
  }
  std::vector<Points> borders;
  while (!next.empty()) {
    Points& border = borders.emplace_back();
    // The walk ends when no edge is left from the point reached, which on a closed border is where
    // it began.
    for (auto edge = next.begin(); edge != next.end();) {
      const auto [from, to] = *edge;
      border.push_back(facets.points[from]);
      next.erase(edge);
      edge = next.find(to);
    }
  }
  return borders;
}

// The part of a full turn that points take, found by its largest gap
struct Turn {
  double from = 0, gap = 0;
  bool isWhole = false;  // facets go across the gap

  template <class AngleOf>
  Turn(const Facets& facets, AngleOf angleOf) {
    std::vector<double> angles;
    for (const gp_Pnt& point : facets.points) angles.push_back(angleOf(point));
    std::vector<double> sorted = angles;
    std::ranges::sort(sorted);
    for (std::size_t i = 0; i < sorted.size(); ++i) {
      // The first angle is compared with the last, a turn earlier. Of 0.1, 1 and 6 the largest gap
      // ends at 6, so from is 6, gap is 5, and the points run over the seam to 7.28.
      const double before = i ? sorted[i - 1] : sorted.back() - 2 * kPi;
      if (sorted[i] - before > gap) from = sorted[i], gap = sorted[i] - before;
    }
    const auto place = [&](std::uint32_t corner) {
      const double past = angles[corner] - from;
      return past < -1e-9 ? past + 2 * kPi : past;
    };
    isWhole = std::ranges::any_of(facets.corners, [&](const auto& corners) {
      const auto [least, most] = std::minmax({place(corners[0]), place(corners[1]), place(corners[2])});
      // Angles count from the end of the gap, so a facet wider than half a turn closes the ring
      // across it.
      return most - least > kPi;
    });
  }
};

// The surface around the facets as a face. Its seam and poles lie beside them when there is room.
TopoDS_Face GroundOf(const Facets& facets, FittedSurface& surface) {
  gp_Ax3& axes = surface.axes;
  if (surface.kind == SurfaceKind::Sphere) {
    gp_Vec middle;
    for (std::size_t i = 0; i < facets.corners.size(); ++i) {
      middle += gp_Vec(axes.Location(), facets.MiddleOf(i)) * facets.AreaAndNormal(i).Magnitude();
    }
    // Large means not within one half of the sphere. A zero sum counts as large, too, so the last
    // case below has a direction to work with.
    const bool isLarge = std::ranges::any_of(
        facets.points, [&](const gp_Pnt& point) { return gp_Vec(axes.Location(), point).Dot(middle) <= 0; });
    const bool isWhole = middle.Magnitude() < 1e-6 * std::pow(surface.radius, 3);
    if (isLarge && !isWhole) axes = gp_Ax3(axes.Location(), middle);
    // Poles at right angles to the middle and a seam opposite to it miss all facets within one
    // half.
    if (!isLarge) axes = gp_Ax3(axes.Location(), gp_Ax2(gp_Pnt(), middle).XDirection(), middle.Reversed());
    return BRepBuilderAPI_MakeFace(gp_Sphere(axes, surface.radius)).Face();
  }
  double u0 = 0, u1 = 2 * kPi;
  if (surface.kind != SurfaceKind::Plane) {
    const Turn turn(facets, [&](const gp_Pnt& point) { return surface.Parameters(point).X(); });
    // Puts the seam in the middle of the gap: with a gap of 1 the facets take 0.5 to 5.78 and the
    // face 0.25 to 6.03. The caller's surface turns too, so later parameters agree with the
    // ground.
    axes.Rotate(axes.Axis(), turn.from - turn.gap / 2);
    if (!turn.isWhole) u0 = turn.gap / 4, u1 = 2 * kPi - turn.gap / 4;
  }
  double v0 = 0, v1 = 2 * kPi;
  if (surface.kind == SurfaceKind::Torus) {
    const Turn turn(facets, [&](const gp_Pnt& point) { return surface.Parameters(point).Y(); });
    // Turning the axes does not move v, so its range moves instead.
    if (!turn.isWhole) v0 = turn.from - turn.gap / 4, v1 = turn.from + 2 * kPi - 3 * turn.gap / 4;
  } else {
    Bnd_Box2d box;
    for (const gp_Pnt& point : facets.points) box.Add(surface.Parameters(point));
    double left, right;
    box.Get(left, v0, right, v1);
    const double margin = std::max(v1 - v0, right - left) / 10;
    if (surface.kind == SurfaceKind::Plane) u0 = left - margin, u1 = right + margin;
    v0 -= margin, v1 += margin;
    // The apex is at v = 0, and the other half of the double cone lies below it.
    if (surface.kind == SurfaceKind::Cone) v0 = std::max(v0, 0.0);
  }
  return BRepBuilderAPI_MakeFace(surface.Geometry(), u0, u1, v0, v1, 1e-7).Face();
}

// Whether a line through the point, along the normal, meets a facet that looks the same way.
bool IsUnder(const gp_Pnt& point, const gp_Vec& normal, const Facets& facets) {
  return std::ranges::any_of(facets.corners, [&](const std::array<std::uint32_t, 3>& corners) {
    for (std::size_t i = 0; i < 3; ++i) {
      const gp_Vec from(point, facets.points[corners[i]]), to(point, facets.points[corners[(i + 1) % 3]]);
      if (from.Crossed(to).Dot(normal) < 0) return false;
    }
    return true;
  });
}

// Chooses the pieces of a surface that lie under the facets, with the facets' normals.
HWxResult Choose(const TopoDS_Shape& pieces, const Facets& facets, const FittedSurface& surface, Naming& naming,
                 TopoDS_Compound& chosen) {
  double all = 0, kept = 0, side = 0;
  for (std::size_t i = 0; i < facets.corners.size(); ++i) {
    const gp_Vec normal = facets.AreaAndNormal(i);
    all += normal.Magnitude();
    // The sign of the sum tells whether the facets look along the surface's normals or against
    // them, as in a hole.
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
    if (own.Dot(normal) < 0) piece.Reverse();
    naming.Number(piece, 0);
    builder.Add(chosen, piece);
    kept += AreaOf(piece);
  }
  constexpr double kCoarse = 0.05;  // what facets may lack of a round face
  // Six flat sides around a full rod have 3 / 3.14 of the round area, so kept is 4.7 % above all
  // and passes; five sides give 6.9 % and fail.
  return std::abs(kept - all) <= kCoarse * all ? HWxResult() : Fail(E_InvalidResult, 271);
}

}  // namespace

HWxResult FitFace(FeatureName feature, const Facets& facets, std::uint32_t kinds, double tolerance, TopologyPtr& face) {
  if (facets.corners.empty() || !(tolerance > 0)) return Fail(E_BadInput, 277);
  return KernelCall([&]() -> HWxResult {
    FittedSurface surface;
    if (!FitSurface(facets, kinds, tolerance, surface)) return Fail(E_NoEffect, 280);
    const TopoDS_Face ground = GroundOf(facets, surface);
    TopTools_ListOfShape outline;
    const std::vector<Points> borders = Borders(facets);
    for (const Points& border : borders) {
      if (!DrawBorder(border, surface, tolerance, outline)) return Fail(E_KernelFailed, 284);
    }
    TopoDS_Shape pieces = ground;
    // A closed sphere or torus has no border and keeps its whole ground.
    if (!outline.IsEmpty()) {
      BRepAlgoAPI_Splitter splitter;
      TopTools_ListOfShape arguments;
      arguments.Append(ground);
      splitter.SetArguments(arguments);
      splitter.SetTools(outline);
      splitter.SetFuzzyValue(2 * tolerance);
      splitter.Build();
      if (!splitter.IsDone() || splitter.HasErrors()) return Fail(E_KernelFailed, 294);
      pieces = splitter.Shape();
    }
    Naming naming(feature);
    TopoDS_Compound chosen;
    HWX_TRY(Choose(pieces, facets, surface, naming, chosen));
    TopologyPtr made;
    HWX_TRY(naming.PublishCut(chosen, made));
    // The patch must stay in one piece, with one loop for each border, so that no hole is lost or
    // added.
    if (made->Faces().size() != 1 || made->Loops().size() != borders.size()) return Fail(E_InvalidResult, 375);
    face = std::move(made);
    return {};
  });
}

}  // namespace zox
