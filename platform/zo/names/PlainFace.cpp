#include "zo/names/PlainFace.h"

#include <BRep_GCurve.hxx>
#include <BRep_ListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Circ.hxx>
#include <gp_Vec2d.hxx>
#include <numbers>
#include <numeric>
#include <optional>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"

namespace zox {
namespace {

constexpr std::size_t kMost = 64;  // edges of a face with holes: those of different outlines are all compared

struct Piece {
  gp_Pnt2d start, end;  // of a circle its middle
  double radius = 0;    // 0: straight
};
struct Outline {
  std::vector<Piece> pieces;
  double area = 0;  // above zero when it runs counterclockwise
};

template <class Trimmed, class Curve>
Handle(Curve) Untrimmed(const Handle(Curve) & curve) {
  const auto trimmed = Handle(Trimmed)::DownCast(curve);
  return trimmed.IsNull() ? curve : trimmed->BasisCurve();
}

double DistanceTo(const Piece& line, const gp_Pnt2d& point) {
  const gp_Vec2d along(line.start, line.end), to(line.start, point);
  const double share = std::clamp(to.Dot(along) / along.SquareMagnitude(), 0.0, 1.0);
  return (to - along * share).Magnitude();
}

bool Cross(const Piece& a, const Piece& b) {
  const auto side = [](const Piece& line, const gp_Pnt2d& point) {
    return gp_Vec2d(line.start, line.end).Crossed(gp_Vec2d(line.start, point)) > 0;
  };
  return side(a, b.start) != side(a, b.end) && side(b, a.start) != side(b, a.end);
}

bool AreApart(const Piece& a, const Piece& b) {
  if (a.radius == 0 && b.radius > 0) return AreApart(b, a);
  if (b.radius > 0) {
    const double between = a.start.Distance(b.start);
    return between > a.radius + b.radius + kNearest || between < std::abs(a.radius - b.radius) - kNearest;
  }
  if (a.radius > 0) {
    const double farthest = std::max(a.start.Distance(b.start), a.start.Distance(b.end));
    return DistanceTo(b, a.start) > a.radius + kNearest || farthest < a.radius - kNearest;
  }
  const double nearest =
      std::min({DistanceTo(a, b.start), DistanceTo(a, b.end), DistanceTo(b, a.start), DistanceTo(b, a.end)});
  return nearest > kNearest && !Cross(a, b);
}

// Whether the second piece begins where the first one ends, and does not run back along it.
bool IsCorner(const Piece& a, const Piece& b) {
  const gp_Vec2d back(a.end, a.start), on(b.start, b.end);
  return DistanceTo(a, b.end) > kNearest && DistanceTo(b, a.start) > kNearest &&
         (back.Dot(on) <= 0 || std::abs(back.Crossed(on)) > kNearest * back.Magnitude() * on.Magnitude());
}

bool IsInside(const Outline& outline, const gp_Pnt2d& point) {
  if (outline.pieces.front().radius > 0) {
    return outline.pieces.front().start.Distance(point) < outline.pieces.front().radius;
  }
  bool isInside = false;
  for (const Piece& line : outline.pieces) {
    if ((line.start.Y() > point.Y()) == (line.end.Y() > point.Y())) continue;
    const double share = (point.Y() - line.start.Y()) / (line.end.Y() - line.start.Y());
    if (line.start.X() + share * (line.end.X() - line.start.X()) > point.X()) isInside = !isInside;
  }
  return isInside;
}

gp_Pnt2d PointOn(const Outline& outline) {
  const Piece& first = outline.pieces.front();
  return first.start.Translated(gp_Vec2d(first.radius, 0));
}

class PlainFace {
 public:
  PlainFace(const TopologyLinks& links, const KernelBody& kernel, std::uint32_t face)
      : links_(links), kernel_(kernel), face_(links.faces[face]), shape_(kernel.faces[face]) {}

  bool IsSound() {
    surface_ = BRep_Tool::Surface(shape_, location_);
    const auto plane = Handle(Geom_Plane)::DownCast(surface_);
    if (plane.IsNull() || face_.loops.count == 0 || shape_.NbChildren() != static_cast<int>(face_.loops.count)) {
      return false;
    }
    axes_ = plane->Position().Transformed(location_.Transformation());
    std::vector<Outline> outlines(face_.loops.count);
    std::size_t count = 0;
    for (std::uint32_t i = 0; i < face_.loops.count; ++i) {
      count += links_.loops[face_.loops.first + i].coedges.count;
      if ((count > kMost && outlines.size() > 1) || !Read(links_.loops[face_.loops.first + i], outlines[i]))
        return false;
    }
    return AreNested(outlines);
  }

 private:
  std::optional<gp_Pnt2d> Flat(const gp_Pnt& point) const {
    const gp_Vec from(axes_.Location(), point);
    if (std::abs(from.Dot(gp_Vec(axes_.Direction()))) > kNearest / 10) return {};
    return gp_Pnt2d(from.Dot(gp_Vec(axes_.XDirection())), from.Dot(gp_Vec(axes_.YDirection())));
  }

  bool Read(const Loop& loop, Outline& outline) const {
    for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
      const Coedge& coedge = links_.coedges[c];
      const Coedge& next = links_.coedges[c + 1 < loop.coedges.End() ? c + 1 : loop.coedges.first];
      if (links_.EndOf(coedge) != links_.StartOf(next) || !Read(coedge, outline.pieces.emplace_back())) return false;
      const Piece& piece = outline.pieces.back();
      outline.area += piece.radius > 0 ? (coedge.reversed ? -1 : 1) * AreaOf(coedge.edge, piece.radius)
                                       : piece.start.XY().Crossed(piece.end.XY()) / 2;
    }
    const std::size_t count = outline.pieces.size();
    if (std::ranges::any_of(outline.pieces, [](const Piece& piece) { return piece.radius > 0; })) return count == 1;
    return count > 2 && KeepsClearOfItself(outline.pieces);
  }

  // Whether no two lines cross. Looks only at those that lie above each other: an outline may have thousands.
  static bool KeepsClearOfItself(const std::vector<Piece>& lines) {
    const auto left = [&](std::size_t line) { return std::min(lines[line].start.X(), lines[line].end.X()); };
    const auto right = [&](std::size_t line) { return std::max(lines[line].start.X(), lines[line].end.X()); };
    std::vector<std::size_t> order(lines.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, left);
    for (auto one = order.begin(); one != order.end(); ++one) {
      for (auto other = one + 1; other != order.end() && left(*other) <= right(*one) + kNearest; ++other) {
        const auto [i, j] = std::minmax(*one, *other);
        const bool follows = j == i + 1, leads = i == 0 && j + 1 == lines.size();
        const Piece &a = lines[i], &b = lines[j];
        if (follows ? !IsCorner(a, b) : leads ? !IsCorner(b, a) : !AreApart(a, b)) return false;
      }
    }
    return true;
  }

  double AreaOf(std::uint32_t edge, double radius) const {
    TopLoc_Location location;
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(kernel_.edges[edge], location, first, last);
    const auto circle = Handle(Geom_Circle)::DownCast(Untrimmed<Geom_TrimmedCurve>(curve));
    const gp_Vec normal = gp_Vec(circle->Axis().Direction()).Transformed(location.Transformation());
    const gp_Vec up = gp_Vec(axes_.XDirection()).Crossed(gp_Vec(axes_.YDirection()));
    return (normal.Dot(up) > 0 ? 1 : -1) * std::numbers::pi * radius * radius;
  }

  bool Read(const Coedge& coedge, Piece& piece) const {
    const TopoDS_Edge& edge = kernel_.edges[coedge.edge];
    const Edge& ends = links_.edges[coedge.edge];
    if (ends.start == kNoIndex || ends.end == kNoIndex || BRep_Tool::Tolerance(edge) > kNearest) return false;
    TopLoc_Location location;
    double first, last;
    const Handle(Geom_Curve) curve = Untrimmed<Geom_TrimmedCurve>(BRep_Tool::Curve(edge, location, first, last));
    if (curve.IsNull()) return false;
    const auto line = Handle(Geom_Line)::DownCast(curve);
    const auto circle = Handle(Geom_Circle)::DownCast(curve);
    if ((line.IsNull() && circle.IsNull()) || !(last - first > kNearest)) return false;
    const gp_Trsf place = location.Transformation();
    if (!IsSameInParameters(edge, curve, place)) return false;
    const auto isAt = [&](double parameter, std::uint32_t vertex) {
      const TopoDS_Vertex& end = kernel_.vertices[vertex];
      return BRep_Tool::Tolerance(end) <= kNearest &&
             curve->Value(parameter).Transformed(place).Distance(BRep_Tool::Pnt(end)) < kNearest;
    };
    if (!isAt(first, ends.start) || !isAt(last, ends.end)) return false;
    if (!line.IsNull()) {
      const auto start = Flat(BRep_Tool::Pnt(kernel_.vertices[links_.StartOf(coedge)]));
      const auto end = Flat(BRep_Tool::Pnt(kernel_.vertices[links_.EndOf(coedge)]));
      if (!start || !end) return false;
      piece = {*start, *end};
      return start->Distance(*end) > 2 * kNearest;
    }
    const gp_Circ round = circle->Circ().Transformed(place);
    const auto middle = Flat(round.Location());
    const double tilt = gp_Vec(round.Axis().Direction()).Crossed(gp_Vec(axes_.Direction())).Magnitude();
    if (!middle || tilt * round.Radius() > kNearest / 10 || ends.start != ends.end) return false;
    if (std::abs(last - first - 2 * std::numbers::pi) > 1e-9) return false;
    piece = {*middle, *middle, round.Radius()};
    return round.Radius() > 2 * kNearest;
  }

  // Whether the edge's own curve in the parameters of the face, if it has one, is the same. Two lines, and two circles,
  // that agree in three places are.
  bool IsSameInParameters(const TopoDS_Edge& edge, const Handle(Geom_Curve) & curve, const gp_Trsf& place) const {
    double first, last;
    BRep_Tool::Range(edge, first, last);
    const TopLoc_Location relative = location_.Predivided(edge.Location());
    const bool isLine = curve->IsKind(STANDARD_TYPE(Geom_Line));
    for (const Handle(BRep_CurveRepresentation) & own : Handle(BRep_TEdge)::DownCast(edge.TShape())->Curves()) {
      if (!own->IsCurveOnSurface(surface_, relative)) continue;
      const Handle(Geom2d_Curve) flat = Untrimmed<Geom2d_TrimmedCurve>(own->PCurve());
      const auto range = Handle(BRep_GCurve)::DownCast(own);
      if (!flat->IsKind(isLine ? STANDARD_TYPE(Geom2d_Line) : STANDARD_TYPE(Geom2d_Circle))) return false;
      if (std::abs(range->First() - first) > 1e-9 || std::abs(range->Last() - last) > 1e-9) return false;
      for (const double share : {0.0, 0.4, 0.8}) {
        const double at = first + share * (last - first);
        const auto point = Flat(curve->Value(at).Transformed(place));
        if (!point || point->Distance(flat->Value(at)) > kNearest / 10) return false;
      }
    }
    return true;
  }

  // Whether one outline is round all others, which lie beside each other and run the other way.
  bool AreNested(const std::vector<Outline>& outlines) const {
    const double sense = shape_.Orientation() == TopAbs_REVERSED ? -1 : 1;
    const auto isOuter = [&](const Outline& outline) { return outline.area * sense > 0; };
    const auto outer = std::ranges::find_if(outlines, isOuter);
    if (outer == outlines.end()) return false;
    for (auto a = outlines.begin(); a != outlines.end(); ++a) {
      if (a != outer && (isOuter(*a) || !IsInside(*outer, PointOn(*a)))) return false;
      for (auto b = outlines.begin(); b != a; ++b) {
        for (const Piece& one : a->pieces) {
          if (!std::ranges::all_of(b->pieces, [&](const Piece& other) { return AreApart(one, other); })) return false;
        }
        if (a != outer && b != outer && (IsInside(*a, PointOn(*b)) || IsInside(*b, PointOn(*a)))) return false;
      }
    }
    return true;
  }

  const TopologyLinks& links_;
  const KernelBody& kernel_;
  const Face& face_;
  const TopoDS_Face& shape_;
  Handle(Geom_Surface) surface_;
  TopLoc_Location location_;
  gp_Ax3 axes_;
};

}  // namespace

bool IsSoundPlainFace(const TopologyLinks& links, const KernelBody& kernel, std::uint32_t face) {
  return links.faces[face].kind == SurfaceKind::Plane && PlainFace(links, kernel, face).IsSound();
}

}  // namespace zox
