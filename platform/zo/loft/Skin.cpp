/*
 * Builds the faces of a loft's sides so that neighbours share their edges and vertices. The
 * constructor works in a fixed order, as each step reads the one before: places between corners,
 * then vertices and edges at both ends, then the borders between sides, then the faces. Each face
 * lies on the simplest surface known for its side: the one found before, else a plane, else the
 * spline itself. Edges are made in space first; PutOnSurface then gives them their curves in the
 * parameters of a face that is not flat.
 */
#include "zo/loft/Skin.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "zo/wires/Areas.h"

namespace zox {
namespace {

constexpr double kExact = 1e-7;

TopoDS_Vertex MakeVertex(const gp_Pnt& at, double tolerance = kExact) {
  TopoDS_Vertex vertex;
  BRep_Builder().MakeVertex(vertex, at, std::max(kExact, tolerance));
  return vertex;
}

// Makes the edge of a whole curve; a line when it is straight.
TopoDS_Edge MakeEdge(const Handle(Geom_Curve) & curve, const TopoDS_Vertex& start, const TopoDS_Vertex& end) {
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(curve);
  const gp_Vec way(spline->StartPoint(), spline->EndPoint());
  const double length = way.Magnitude();
  // A closed or tiny curve has no direction to compare its poles with.
  if (length < kExact)
    return BRepBuilderAPI_MakeEdge(curve, start, end, curve->FirstParameter(), curve->LastParameter());
  bool isStraight = true;
  double before = 0;
  for (int i = 2; i < spline->NbPoles(); ++i) {
    const gp_Vec to(spline->StartPoint(), spline->Pole(i));
    const double along = to.Dot(way) / length;
    // The cross product is the distance from the chord times its length, so each inner pole may be
    // off by 1e-8 at most. The poles must also advance, or the curve would double back on itself.
    isStraight = isStraight && to.Crossed(way).Magnitude() < kExact / 10 * length && along > before;
    before = along;
  }
  if (!isStraight || before > length) {
    return BRepBuilderAPI_MakeEdge(curve, start, end, curve->FirstParameter(), curve->LastParameter());
  }
  return BRepBuilderAPI_MakeEdge(new Geom_Line(spline->StartPoint(), way), start, end, 0, length);
}

TopoDS_Edge MakeEdge(const Stretch& stretch, const TopoDS_Vertex& start, const TopoDS_Vertex& end) {
  const auto& [curve, from, to, edge, length] = stretch;
  // An edge needs a rising range. For a stretch from 2 to 0 it is built over 0 to 2 from `end` to
  // `start`, then reversed, so that it still leads from `start` to `end`.
  if (from < to) return BRepBuilderAPI_MakeEdge(curve, start, end, from, to);
  return TopoDS::Edge(BRepBuilderAPI_MakeEdge(curve, end, start, to, from).Edge().Reversed());
}

// A side that shrinks to a point still needs an edge there to close its loop in the parameters. It
// has no curve in space, and the same vertex at both ends.
TopoDS_Edge MakePointEdge(const TopoDS_Vertex& point) {
  const BRep_Builder builder;
  TopoDS_Edge edge;
  builder.MakeEdge(edge);
  builder.Add(edge, point.Oriented(TopAbs_FORWARD));
  builder.Add(edge, point.Oriented(TopAbs_REVERSED));
  builder.Degenerated(edge, true);
  return edge;
}

// A straight line in the parameters of a surface, over the range of an edge
Handle(Geom2d_Curve) Straight(const gp_Pnt2d& from, const gp_Pnt2d& to, double first, double last) {
  const gp_Vec2d way(from, to);
  // A Geom2d_Line moves by 1 per unit of its parameter, so it fits only if the distance equals the
  // range. Its origin is moved back by `first`: from (0, 0) to (0, 5) over 2 to 7 it starts at (0,
  // -2), and reaches (0, 0) at 2. Otherwise a spline of degree 1 stretches to fit.
  if (std::abs(way.Magnitude() - (last - first)) < 1e-12) {
    return new Geom2d_Line(from.Translated(way.Normalized() * -first), way);
  }
  TColgp_Array1OfPnt2d poles(1, 2);
  TColStd_Array1OfReal knots(1, 2);
  TColStd_Array1OfInteger times(1, 2);
  poles(1) = from, poles(2) = to;
  knots(1) = first, knots(2) = last;
  times.Init(2);
  return new Geom2d_BSplineCurve(poles, knots, times, 1);
}

// An edge as a face has it
struct Use {
  TopoDS_Edge edge;
  gp_Pnt2d from, to;

  bool IsForward() const { return edge.Orientation() == TopAbs_FORWARD; }
  Handle(Geom2d_Curve) InParameters() const {
    double first = 0, last = 1;
    if (!BRep_Tool::Degenerated(edge)) BRep_Tool::Range(edge, first, last);
    // The curve follows the edge's own direction, so a reversed use swaps its ends.
    return IsForward() ? Straight(from, to, first, last) : Straight(to, from, first, last);
  }
};

void PutOnSurface(const std::vector<Use>& uses, const TopoDS_Face& face) {
  const BRep_Builder builder;
  for (const Use& use : uses) {
    // A face has an edge twice when one side closes into a ring, or when the first section is also
    // the last.
    const auto isSeam = [&](const Use& other) { return &other != &use && other.edge.IsSame(use.edge); };
    const auto seam = std::ranges::find_if(uses, isSeam);
    if (seam == uses.end()) {
      builder.UpdateEdge(use.edge, use.InParameters(), face, kExact);
    } else if (use.IsForward()) {
      // Both curves of a seam go in with one call, the one of the forward use first; the reversed
      // use therefore adds none.
      builder.UpdateEdge(use.edge, use.InParameters(), seam->InParameters(), face, kExact);
    }
    if (BRep_Tool::Degenerated(use.edge)) {
      builder.Range(use.edge, face, 0, 1);
      continue;
    }
    // BRepLib skips an edge that is already marked as having the same parameter, so the mark is
    // cleared first.
    builder.SameParameter(use.edge, false);
    BRepLib::SameParameter(use.edge, kExact);
  }
}

LoftSide::Simple PlaneOf(const Handle(Geom_BSplineSurface) & spline) {
  const GeomLib_IsPlanarSurface flat(spline, kExact);
  if (!flat.IsPlanar()) return {};
  gp_Pnt middle;
  gp_Vec across, along;
  double from, to, start, end;
  spline->Bounds(from, to, start, end);
  spline->D1((from + to) / 2, (start + end) / 2, middle, across, along);
  // The corners stay at (0, 0): a plane needs no curves in its parameters, and MakeFace then does
  // not turn the face.
  return {new Geom_Plane(Facing(flat.Plan(), across.Crossed(along)))};
}

}  // namespace

Skin::Skin(const std::vector<LoftSide>& sides, const std::array<SkinEnd, 2>& ends, bool isRing, bool isClosed)
    : sides_(sides), isRing_(isRing) {
  for (std::size_t side = 0; side < sides.size(); ++side) {
    const std::vector<double>& corners = sides[side].corners;
    // Corners at 0, 0.4 and 1 give two places, 0 to 0.4 and 0.4 to 1.
    for (std::size_t i = 1; i < corners.size(); ++i) places_.push_back({side, corners[i - 1], corners[i]});
  }
  ends_[0] = MakeEnd(ends[0], 0);
  // A closed loft uses the same vertices and edges at both ends, so its faces meet there.
  ends_[1] = isClosed ? ends_[0] : MakeEnd(ends[1], 1);
  const auto addBorder = [&](const LoftSide& beside, bool isLast, std::size_t corner) {
    const TopoDS_Vertex &start = ends_[0].corners[corner], &end = ends_[1].corners[corner];
    const auto& [surface, from, to, isSwapped] = beside.simple;
    if (isSwapped) {
      // On a swapped surface the first coordinate of a corner is its second parameter, so the
      // border is a curve of constant V, run over the range along the loft.
      const Handle(Geom_Curve) curve = surface->VIso(isLast ? to.X() : from.X());
      borders_.push_back(MakeEdge(Stretch{curve, from.Y(), to.Y()}, start, end));
    } else {
      const double at = isLast ? beside.corners.back() : beside.corners.front();
      borders_.push_back(MakeEdge(beside.spline->UIso(at), start, end));
    }
  };
  // Between two sides, the one on an exact surface tells the curve.
  std::size_t corner = 0;
  for (std::size_t side = 0; side < sides.size(); ++side) {
    const LoftSide& before = sides[(side + sides.size() - 1) % sides.size()];
    // The first side has one before it only in a ring.
    const bool isTold = (side > 0 || isRing) && before.simple.isSwapped;
    addBorder(isTold ? before : sides[side], isTold, corner);
    corner += sides[side].corners.size() - 1;
  }
  if (isRing) {
    // With this there is one border more than sides, so MakeFace finds those of any side at `side`
    // and `side + 1`. In a ring the first and last are the same edge.
    borders_.push_back(borders_.front());
  } else {
    addBorder(sides.back(), true, corner);
  }
  corner = 0;
  for (std::size_t side = 0; side < sides.size(); ++side) {
    faces_.push_back(MakeFace(side, corner));
    corner += sides[side].corners.size() - 1;
  }
}

// Gives one corner more than there are places. In a ring the last is the first vertex again, and
// at a point all are that one vertex. An outline must have a stretch for each place, in the same
// order.
Skin::End Skin::MakeEnd(const SkinEnd& end, int at) const {
  End made;
  const std::size_t count = places_.size();
  const auto pointAt = [&](const Place& place, double round) {
    double from, to, start, last;
    const Handle(Geom_BSplineSurface)& spline = sides_[place.side].spline;
    spline->Bounds(from, to, start, last);
    return spline->Value(round, at ? last : start);
  };
  for (std::size_t k = 0; k <= count; ++k) {
    const bool isSame = k > 0 && (end.point || (isRing_ && k == count));
    if (isSame) {
      made.corners.push_back(made.corners.front());
      continue;
    }
    const Place &before = places_[(k + count - 1) % count], &after = places_[k % count];
    const bool isLast = k == count;
    const gp_Pnt corner = isLast ? pointAt(before, before.to) : pointAt(after, after.from);
    // The sides and the outline may miss each other slightly at a corner. The vertex sits on one
    // side, with twice the largest distance as its tolerance: 3e-6 apart gives 6e-6.
    double gap = k > 0 || isRing_ ? corner.Distance(pointAt(before, before.to)) : 0;
    if (end.outline) {
      const std::vector<Stretch>& stretches = end.outline->Stretches();
      if (!isLast) gap = std::max(gap, corner.Distance(stretches[k].Start()));
      if (k > 0 || isRing_) gap = std::max(gap, corner.Distance(stretches[(k + count - 1) % count].End()));
    }
    made.corners.push_back(MakeVertex(corner, 2 * gap));
  }
  for (std::size_t k = 0; k < count; ++k) {
    const TopoDS_Vertex &start = made.corners[k], &stop = made.corners[k + 1];
    if (end.point) {
      made.edges.push_back(MakePointEdge(start));
    } else if (end.outline) {
      made.edges.push_back(MakeEdge(end.outline->Stretches()[k], start, stop));
    } else {
      const Handle(Geom_BSplineSurface)& spline = sides_[places_[k].side].spline;
      double from, to, first, last;
      spline->Bounds(from, to, first, last);
      const Handle(Geom_BSplineCurve) curve = Handle(Geom_BSplineCurve)::DownCast(spline->VIso(at ? last : first));
      // VIso returns a new curve, so cutting it leaves the side's spline as it is.
      curve->Segment(places_[k].from, places_[k].to);
      made.edges.push_back(MakeEdge(curve, start, stop));
    }
  }
  return made;
}

// `place` is the index of the side's first place, and so of its first edge at both ends. The loop
// starts at corner `a`, goes along the first section, up the next border, back along the last
// section and down the side's own border.
TopoDS_Face Skin::MakeFace(std::size_t side, std::size_t place) const {
  const auto& [spline, corners, simple] = sides_[side];
  LoftSide::Simple on = simple;
  // A flat ring would need two loops.
  if (on.surface.IsNull() && !(isRing_ && sides_.size() == 1)) on = PlaneOf(spline);
  if (on.surface.IsNull()) {
    double from, to, start, end;
    spline->Bounds(from, to, start, end);
    on = {Handle(Geom_Surface)(spline), {from, start}, {to, end}};
  }
  const bool isFlat = on.surface->IsKind(STANDARD_TYPE(Geom_Plane));
  const auto& [surface, a, c, isSwapped] = on;
  const std::size_t count = corners.size() - 1;
  const auto cornerAt = [&](std::size_t i, double y) {
    // Corners are carried over by their share of the range: with corners 0, 1 and 4 and a surface
    // range from 2 to 10, the middle one comes to 2 + 0.25 · 8 = 4.
    const double share = (corners[i] - corners.front()) / (corners.back() - corners.front());
    return gp_Pnt2d(a.X() + share * (c.X() - a.X()), y);
  };
  std::vector<Use> uses;
  for (std::size_t i = 0; i < count; ++i) {
    uses.push_back({ends_[0].edges[place + i], cornerAt(i, a.Y()), cornerAt(i + 1, a.Y())});
  }
  uses.push_back({borders_[side + 1], cornerAt(count, a.Y()), c});
  for (std::size_t i = count; i > 0; --i) {
    uses.push_back(
        {TopoDS::Edge(ends_[1].edges[place + i - 1].Reversed()), cornerAt(i, c.Y()), cornerAt(i - 1, c.Y())});
  }
  uses.push_back({TopoDS::Edge(borders_[side].Reversed()), cornerAt(0, c.Y()), a});
  for (auto& [edge, from, to] : uses) {
    if (isSwapped) from.SetCoord(from.Y(), from.X()), to.SetCoord(to.Y(), to.X());
  }
  // Round a face its edges run counter-clockwise.
  const bool isTurned = ((c.X() - a.X()) * (c.Y() - a.Y()) < 0) != isSwapped;
  // The loop is mirrored when just one of its two ranges falls, and once more when the parameters
  // are swapped. From (0, 5) to (2, 0), not swapped, it runs clockwise; so the order, the edges
  // and their ends are all turned round.
  if (isTurned) {
    std::ranges::reverse(uses);
    for (auto& [edge, from, to] : uses) edge.Reverse(), std::swap(from, to);
  }
  const BRep_Builder builder;
  TopoDS_Face face;
  TopoDS_Wire wire;
  builder.MakeFace(face, surface, kExact);
  builder.MakeWire(wire);
  for (const Use& use : uses) {
    // A plane has no parameter gap to close at a point, so the edge without a curve is left out.
    if (!isFlat || !BRep_Tool::Degenerated(use.edge)) builder.Add(wire, use.edge);
  }
  wire.Closed(true);
  if (!isFlat) PutOnSurface(uses, face);
  builder.Add(face, wire);
  // Reversing the face makes up for the turned loop: its normal again follows from the way round
  // the section and the way along the loft. This comes after PutOnSurface, which works on the
  // forward face.
  if (isTurned) face.Reverse();
  return face;
}

// The wire holds the very edges of the side faces, so a face made on it shares them.
TopoDS_Wire Skin::BorderAt(int end) const {
  const BRep_Builder builder;
  TopoDS_Wire wire;
  builder.MakeWire(wire);
  for (const TopoDS_Edge& edge : ends_[static_cast<std::size_t>(end)].edges) builder.Add(wire, edge);
  wire.Closed(isRing_);
  return wire;
}

}  // namespace zox
