/*
 * Checks a planar face by turning its loops into outlines of flat pieces, straight or round, in
 * the plane's own two coordinates. IsSound sets the plane's axes first, since reading the loops
 * measures against them. It then looks for pieces that meet where they should not, and last at how
 * the outlines lie within each other. The first step that fails ends the check with false, also
 * for curves other than lines and circles.
 */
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
#include <numbers>
#include <optional>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/FlatPiece.h"

namespace zox {
namespace {

struct Outline {
  std::vector<FlatPiece> pieces;
  double area = 0;  // above zero when it runs counterclockwise
};

// Takes the trimming off, so that casts to a line or circle see the curve beneath. A trimmed curve
// shares the parameters of its basis, so an edge's range stays valid.
template <class Trimmed, class Curve>
Handle(Curve) Untrimmed(const Handle(Curve) & curve) {
  const auto trimmed = Handle(Trimmed)::DownCast(curve);
  return trimmed.IsNull() ? curve : trimmed->BasisCurve();
}

// Even-odd rule: an odd sum is inside, whichever way the outline runs. The sum must not be
// negative, as -3 % 2 is -1 in C++. AreNested asks only after KeepClear has ruled out points on
// the outline.
bool IsInside(const Outline& outline, const gp_Pnt2d& point) {
  int crossings = 0;
  for (const FlatPiece& piece : outline.pieces) crossings += piece.CrossingsFrom(point);
  return crossings % 2 == 1;
}

class PlainFace {
 public:
  PlainFace(const TopologyLinks& links, const KernelBody& kernel, std::uint32_t face)
      : links_(links), kernel_(kernel), face_(links.faces[face]), shape_(kernel.faces[face]) {}

  bool IsSound() {
    surface_ = BRep_Tool::Surface(shape_, location_);
    const auto plane = Handle(Geom_Plane)::DownCast(surface_);
    // The numbers of children and loops must agree, or part of the face would go unread below.
    if (plane.IsNull() || face_.loops.count == 0 || shape_.NbChildren() != static_cast<int>(face_.loops.count)) {
      return false;
    }
    // The surface comes without the face's location, while vertices are in the space of the body,
    // so the axes are moved there.
    axes_ = plane->Position().Transformed(location_.Transformation());
    std::vector<Outline> outlines(face_.loops.count);
    for (std::uint32_t i = 0; i < face_.loops.count; ++i) {
      if (!Read(links_.loops[face_.loops.first + i], outlines[i])) return false;
    }
    // KeepClear has to come first: AreNested tries a single point of an outline, which speaks for
    // all of it only if no outlines cross.
    return KeepClear(outlines) && AreNested(outlines);
  }

 private:
  // Gives nothing for a point off the plane by more than a tenth of kNearest. Needs axes_.
  std::optional<gp_Pnt2d> Flat(const gp_Pnt& point) const {
    const gp_Vec from(axes_.Location(), point);
    if (std::abs(from.Dot(gp_Vec(axes_.Direction()))) > kNearest / 10) return {};
    return gp_Pnt2d(from.Dot(gp_Vec(axes_.XDirection())), from.Dot(gp_Vec(axes_.YDirection())));
  }

  bool Read(const Loop& loop, Outline& outline) const {
    for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
      const Coedge& coedge = links_.coedges[c];
      // After the last coedge comes the first again, so the closing corner is compared too.
      const Coedge& next = links_.coedges[c + 1 < loop.coedges.End() ? c + 1 : loop.coedges.first];
      if (links_.EndOf(coedge) != links_.StartOf(next) || !Read(coedge, outline.pieces.emplace_back())) return false;
      // The shares add up to the area enclosed only because the ends of the pieces join.
      outline.area += outline.pieces.back().AreaBeside();
    }
    // A single piece closes a loop only as a whole circle.
    return outline.pieces.size() > 1 || outline.pieces.front().IsWhole();
  }

  // Whether no two pieces cross or touch each other but at the corners between them.
  static bool KeepClear(const std::vector<Outline>& outlines) {
    // Leads from a box back to its piece: places and boxes grow together, so an index means the
    // same in both.
    struct Place {
      const Outline* outline;
      std::size_t piece;
    };
    std::vector<Place> places;
    std::vector<FlatBox> boxes;
    for (const Outline& outline : outlines) {
      for (std::size_t i = 0; i < outline.pieces.size(); ++i) {
        places.push_back({&outline, i});
        boxes.push_back(BoxOf(outline.pieces[i]));
      }
    }
    return AllThatMeet(boxes, [&](std::size_t first, std::size_t second) {
      const auto [outline, i] = places[first];
      const auto [other, j] = places[second];
      const FlatPiece &a = outline->pieces[i], &b = other->pieces[j];
      // Neighbours share a corner and may touch there. Of four pieces, 0 and 1 follow, 0 and 3
      // meet where the loop closes, and 0 and 2 must be apart. Both tests count on the first index
      // being the lower one.
      const bool follows = outline == other && j == i + 1;
      const bool leads = outline == other && i == 0 && j + 1 == outline->pieces.size();
      // In a loop of two pieces, 0 and 1 meet at both corners, so each corner is checked with the
      // other one allowed for.
      if (follows && leads) return IsCorner(a, b, true) && IsCorner(b, a, true);
      return follows ? IsCorner(a, b) : leads ? IsCorner(b, a) : AreApart(a, b);
    });
  }

  bool Read(const Coedge& coedge, FlatPiece& piece) const {
    const TopoDS_Edge& edge = kernel_.edges[coedge.edge];
    const Edge& ends = links_.edges[coedge.edge];
    if (ends.start == kNoIndex || ends.end == kNoIndex || BRep_Tool::Tolerance(edge) > kNearest) return false;
    TopLoc_Location location;
    double first, last;
    const Handle(Geom_Curve) curve = Untrimmed<Geom_TrimmedCurve>(BRep_Tool::Curve(edge, location, first, last));
    if (curve.IsNull()) return false;
    const auto line = Handle(Geom_Line)::DownCast(curve);
    const auto circle = Handle(Geom_Circle)::DownCast(curve);
    // Put as a negation so that a length that is not a number is refused too.
    if ((line.IsNull() && circle.IsNull()) || !(last - first > kNearest)) return false;
    const gp_Trsf place = location.Transformation();
    if (!IsSameInParameters(edge, curve, place)) return false;
    const auto isAt = [&](double parameter, std::uint32_t vertex) {
      const TopoDS_Vertex& end = kernel_.vertices[vertex];
      return BRep_Tool::Tolerance(end) <= kNearest &&
             curve->Value(parameter).Transformed(place).Distance(BRep_Tool::Pnt(end)) < kNearest;
    };
    // Here the edge's own direction counts, as its parameters run that way; the piece below takes
    // its ends in the coedge's direction.
    if (!isAt(first, ends.start) || !isAt(last, ends.end)) return false;
    const auto start = Flat(BRep_Tool::Pnt(kernel_.vertices[links_.StartOf(coedge)]));
    const auto end = Flat(BRep_Tool::Pnt(kernel_.vertices[links_.EndOf(coedge)]));
    if (!start || !end) return false;
    piece.start = *start, piece.end = *end;
    // With both ends in the plane the whole line is, so nothing else needs checking.
    if (!line.IsNull()) return start->Distance(*end) > 2 * kNearest;
    const gp_Circ round = circle->Circ().Transformed(place);
    const auto middle = Flat(round.Location());
    // The axes may be left-handed, so up is worked out from X and Y: about it, positive turns run
    // counterclockwise in the flat coordinates.
    const gp_Vec axis = round.Axis().Direction(), up = gp_Vec(axes_.XDirection()).Crossed(axes_.YDirection());
    // The cross product is the sine of the tilt; times the radius it is how far the rim leaves the
    // plane. A sine of 0.001 at radius 100 gives 0.1.
    if (!middle || axis.Crossed(up).Magnitude() * round.Radius() > kNearest / 10) return false;
    const bool isWhole = std::abs(last - first - 2 * std::numbers::pi) <= 1e-9;
    // A full turn must begin and end at one vertex, and a shorter arc must not.
    if (isWhole != (ends.start == ends.end)) return false;
    piece.centre = *middle;
    piece.radius = round.Radius();
    // A quarter circle whose axis points against up turns by -pi/2, and by pi/2 if the coedge is
    // reversed.
    piece.turn = (isWhole ? 2 * std::numbers::pi : last - first) * (axis.Dot(up) > 0 ? 1 : -1);
    if (coedge.reversed) piece.turn = -piece.turn;
    return piece.radius > 2 * kNearest && piece.radius * std::abs(piece.turn) > 2 * kNearest;
  }

  // Whether the edge's own curve in the parameters of the face, if it has one, is the same. Two lines, and two circles,
  // that agree in three places are.
  bool IsSameInParameters(const TopoDS_Edge& edge, const Handle(Geom_Curve) & curve, const gp_Trsf& place) const {
    double first, last;
    BRep_Tool::Range(edge, first, last);
    // An edge keeps its curves on surfaces relative to its own location, so that is divided out of
    // the face's.
    const TopLoc_Location relative = location_.Predivided(edge.Location());
    const bool isLine = curve->IsKind(STANDARD_TYPE(Geom_Line));
    for (const Handle(BRep_CurveRepresentation) & own : Handle(BRep_TEdge)::DownCast(edge.TShape())->Curves()) {
      if (!own->IsCurveOnSurface(surface_, relative)) continue;
      const Handle(Geom2d_Curve) flat = Untrimmed<Geom2d_TrimmedCurve>(own->PCurve());
      const auto range = Handle(BRep_GCurve)::DownCast(own);
      if (!flat->IsKind(isLine ? STANDARD_TYPE(Geom2d_Line) : STANDARD_TYPE(Geom2d_Circle))) return false;
      if (std::abs(range->First() - first) > 1e-9 || std::abs(range->Last() - last) > 1e-9) return false;
      // The end is left out because on a whole circle it is the start again; these shares give 0,
      // 144 and 288 degrees.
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
    // On a reversed face the outer loop runs clockwise in the plane's axes: an area of -12 becomes
    // 12 and counts as outer.
    const double sense = shape_.Orientation() == TopAbs_REVERSED ? -1 : 1;
    const auto isOuter = [&](const Outline& outline) { return outline.area * sense > 0; };
    const auto outer = std::ranges::find_if(outlines, isOuter);
    if (outer == outlines.end()) return false;
    std::vector<FlatBox> boxes;
    for (const Outline& outline : outlines) {
      if (&outline == &*outer) continue;
      const gp_Pnt2d& on = outline.pieces.front().start;
      if (isOuter(outline) || !IsInside(*outer, on)) return false;
      FlatBox& box = boxes.emplace_back(BoxOf(outline.pieces.front()));
      for (const FlatPiece& piece : outline.pieces) box.Add(BoxOf(piece));
    }
    // The boxes leave out the outer outline, so places from there on shift by one: if it is number
    // 1 of four, boxes 0, 1 and 2 belong to outlines 0, 2 and 3.
    const auto holeAt = [&](std::size_t place) -> const Outline& {
      return outlines[place < static_cast<std::size_t>(outer - outlines.begin()) ? place : place + 1];
    };
    return AllThatMeet(boxes, [&](std::size_t first, std::size_t second) {
      const Outline &a = holeAt(first), &b = holeAt(second);
      // Asked both ways, since either hole might hold the other.
      return !IsInside(a, b.pieces.front().start) && !IsInside(b, a.pieces.front().start);
    });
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
  // Both arguments must describe the same body, as one index is used in both.
  return links.faces[face].kind == SurfaceKind::Plane && PlainFace(links, kernel, face).IsSound();
}

}  // namespace zox
