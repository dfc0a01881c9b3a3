/*
 * Makes wires from two kinds of input: curves given by points and axes, and edges that bodies
 * already have. MakeWire checks a curve with IsInReach, has MakeEdge build its edge and passes the
 * row to JoinRow, which first tries to share vertices directly and else leaves the joining to the
 * kernel. JoinEdges looks up names for JoinPicked, which sorts edges into chains by their end
 * points and makes a wire of each. Both ways tell a Naming the source of an edge before the wire
 * is published, so sources and names must stand in the order of the edges.
 */
#include "zo/wires/Wires.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <array>
#include <cmath>
#include <gp_Circ.hxx>
#include <map>
#include <numbers>
#include <vector>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/Naming.h"
#include "zo/wires/Chains.h"
#include "zo/wires/EdgeRow.h"
#include "zo/wires/PickedEdges.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Wires"};
constexpr double kFullTurn = 2 * std::numbers::pi;
constexpr double kMostTurns = 1000;

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }
gp_Dir ToDir(const WrgVector3d& v) { return {v.x, v.y, v.z}; }

// The axes of an arc or helix: X points at the start of the curve. The kernel throws when there is no such direction.
gp_Ax3 AxesOf(const SpaceCurve& curve) {
  const WrgVector3d axis = curve.axis.normal(), out = curve.Start() - curve.centre;
  // The centre may lie anywhere on the axis, so it is moved level with the start. With the centre
  // at 0,0,0, the axis along Z and the start at 3,0,5 the foot is 0,0,5 and the radius 3; from the
  // centre itself it would be 5.83.
  const WrgPoint3d foot = curve.centre + axis * out.dot(axis);
  return {ToPnt(foot), ToDir(axis), ToDir(curve.Start() - foot)};
}

double RadiusOf(const SpaceCurve& curve, const gp_Ax3& axes) { return ToPnt(curve.Start()).Distance(axes.Location()); }

TopoDS_Edge MakeArc(const SpaceCurve& curve) {
  const gp_Ax3 axes = AxesOf(curve);
  const gp_Circ circle(axes.Ax2(), RadiusOf(curve, axes));
  const gp_Pnt start = ToPnt(curve.Start()), end = ToPnt(curve.End());
  // Equal ends mean a full circle, not an arc of no length. The kernel gets the very same point
  // twice, so that the edge closes on itself.
  if (curve.Start() == curve.End()) return BRepBuilderAPI_MakeEdge(circle, start, start);
  return BRepBuilderAPI_MakeEdge(circle, start, end);
}

TopoDS_Edge MakeSpline(const SpaceCurve& curve) {
  const bool closed = curve.points.size() > 2 && curve.Start() == curve.End();
  // A closed spline of the points A, B, C, A is passed on as three points and marked periodic. Two
  // equal points don't count as closed.
  const int count = static_cast<int>(curve.points.size()) - closed;  // the kernel closes it itself
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, count);
  for (int i = 0; i < count; ++i) points->SetValue(i + 1, ToPnt(curve.points[static_cast<std::size_t>(i)]));
  GeomAPI_Interpolate spline(points, closed, 1e-7);
  spline.Perform();
  return BRepBuilderAPI_MakeEdge(spline.Curve());
}

// Makes a helix as a straight line on the unrolled cylinder.
TopoDS_Edge MakeHelix(const SpaceCurve& curve) {
  const gp_Ax3 axes = AxesOf(curve);
  const Handle(Geom_Surface) cylinder = new Geom_CylindricalSurface(axes, RadiusOf(curve, axes));
  const Handle(Geom2d_Curve) line = new Geom2d_Line(gp_Pnt2d(0, 0), gp_Dir2d(kFullTurn, curve.pitch));
  // The line runs over angle and height, and its direction has length 1, so this is the length in
  // that plane and not in space. For 2 turns of pitch 5 it is 2 * 8.03 = 16.06, which ends at the
  // angle 4 pi and the height 10.
  const double length = curve.turns * std::hypot(kFullTurn, curve.pitch);
  const TopoDS_Edge onCylinder = BRepBuilderAPI_MakeEdge(line, cylinder, 0, length);
  const int spans = 20 + 10 * static_cast<int>(std::ceil(curve.turns));
  // An edge drawn on a surface has no curve in space until this builds one. The spans allowed grow
  // with the turns, 50 for 2.5 of them. A null edge tells MakeWire that it failed.
  if (!BRepLib::BuildCurves3d(onCylinder, 1e-7, GeomAbs_C1, 14, spans)) return {};
  double first, last;
  const Handle(Geom_Curve) inSpace = BRep_Tool::Curve(onCylinder, first, last);
  return BRepBuilderAPI_MakeEdge(inSpace, first, last);
}

bool IsInReach(const SpaceCurve& curve) {
  if (!std::ranges::all_of(curve.points, IsNear) || !IsNear(curve.centre)) return false;
  switch (curve.kind) {
    case SpaceCurve::Kind::Line:
      return curve.points.size() == 2 && !(curve.Start() == curve.End());
    case SpaceCurve::Kind::Arc:
      return curve.points.size() == 2;
    case SpaceCurve::Kind::Spline:
      return curve.points.size() > 1;
    case SpaceCurve::Kind::Helix:
      // The end of a helix is computed rather than given, so it needs a check of its own. Turns
      // must be above zero, while the pitch may be negative for a helix that goes down.
      return curve.points.size() == 1 && curve.turns > 0 && curve.turns <= kMostTurns && IsNear(curve.End());
  }
  return false;
}

TopoDS_Edge MakeEdge(const SpaceCurve& curve) {
  switch (curve.kind) {
    case SpaceCurve::Kind::Line:
      return BRepBuilderAPI_MakeEdge(ToPnt(curve.Start()), ToPnt(curve.End()));
    case SpaceCurve::Kind::Arc:
      return MakeArc(curve);
    case SpaceCurve::Kind::Spline:
      return MakeSpline(curve);
    case SpaceCurve::Kind::Helix:
      return MakeHelix(curve);
  }
  return {};
}

// Gives edges that follow each other common vertices, and makes their wire. The kernel does so for edges in any order,
// but it looks at all vertices for each. False when they are not in a row.
bool ShareVertices(std::vector<TopoDS_Edge>& edges, TopoDS_Wire& wire) {
  // Vertices are shared only where the coordinates are exactly equal. Ends that differ in the last
  // digit become two vertices, the row counts as broken, and JoinRow goes on with the kernel's
  // slower way, which allows for tolerance.
  std::map<std::array<double, 3>, TopoDS_Vertex> vertices;
  const auto at = [&](const TopoDS_Vertex& vertex) {
    const gp_Pnt point = BRep_Tool::Pnt(vertex);
    return vertices.try_emplace({point.X(), point.Y(), point.Z()}, vertex).first->second;
  };
  BRep_Builder builder;
  builder.MakeWire(wire);
  TopoDS_Vertex first, last;
  for (TopoDS_Edge& edge : edges) {
    const TopoDS_Vertex start = at(TopExp::FirstVertex(edge)), end = at(TopExp::LastVertex(edge));
    if (!last.IsNull() && !start.IsSame(last)) return false;
    if (first.IsNull()) first = start;
    last = end;
    double from, to;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, from, to);
    // This puts a new edge in place of the old one, which keeps its own vertices. The curve and
    // its range have to be read before, and the range set again after.
    builder.MakeEdge(edge, curve, BRep_Tool::Tolerance(edge));
    builder.Add(edge, start.Oriented(TopAbs_FORWARD));
    builder.Add(edge, end.Oriented(TopAbs_REVERSED));
    builder.Range(edge, from, to);
    builder.Add(wire, edge);
  }
  // A single full circle starts and ends at the same vertex and so closes its wire too.
  wire.Closed(first.IsSame(last));
  return true;
}

// Whether the row goes on at the start of its first edge. The kernel turns all others by itself.
bool BeginsBackwards(const std::vector<TopoDS_Edge>& edges) {
  if (edges.size() < 2) return false;
  const auto touches = [&](const TopoDS_Vertex& vertex) {
    const gp_Pnt point = BRep_Tool::Pnt(vertex);
    return point.Distance(BRep_Tool::Pnt(TopExp::FirstVertex(edges[1]))) < kNearest ||
           point.Distance(BRep_Tool::Pnt(TopExp::LastVertex(edges[1]))) < kNearest;
  };
  // With a first edge from 0 to 1 and a second from 0 to 5 the start touches and the end doesn't,
  // so the first must be turned. Where both ends touch, as in a loop of two edges, it stays.
  return touches(TopExp::FirstVertex(edges[0])) && !touches(TopExp::LastVertex(edges[0]));
}

// An edge of a body as a piece of a chain
struct Piece {
  const EdgeOf* source;
  TopoDS_Edge edge;
  WrgPoint3d start, end;

  const WrgPoint3d& GetStartPosition() const { return start; }
  const WrgPoint3d& GetEndPosition() const { return end; }
  // Only the positions change places, for Chains to compare. The edge goes to the kernel as it is.
  Piece Turned() const { return {source, edge, end, start}; }
};

WrgPoint3d VertexAt(const Topology& body, std::uint32_t vertex) {
  const gp_Pnt at = BRep_Tool::Pnt(body.Kernel().vertices[vertex]);
  return {at.X(), at.Y(), at.Z()};
}

}  // namespace

WrgPoint3d SpaceCurve::End() const {
  if (kind != Kind::Helix) return points.empty() ? WrgPoint3d() : points.back();
  // Half a turn about Z with pitch 4 takes 1,0,0 to -1,0,2.
  return WrgMatrix3d::rotation(turns * kFullTurn, axis, centre) * Start() + axis.normal() * (pitch * turns);
}

HWxResult JoinRow(FeatureName feature, const std::vector<TopoDS_Edge>& edges, std::span<const std::uint64_t> sources,
                  TopologyPtr& wire) {
  if (edges.empty()) return Fail(E_BadInput, 148);
  Naming naming(feature);
  TopoDS_Wire row;
  // Works on a copy, since ShareVertices replaces edges as it goes and may give up halfway; the
  // way below needs them unchanged. There must be a source for each edge, which isn't checked
  // here.
  if (std::vector<TopoDS_Edge> inRow = edges; ShareVertices(inRow, row)) {
    for (std::size_t i = 0; i < inRow.size(); ++i) naming.Derive(inRow[i], sources[i], EntityKind::Edge);
    return naming.Publish(row, wire);
  }
  BRepBuilderAPI_MakeWire chain;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    chain.Add(i == 0 && BeginsBackwards(edges) ? TopoDS::Edge(edges[i].Reversed()) : edges[i]);
    if (!chain.IsDone()) return Fail(E_BadInput, 145);
    // The name belongs to the edge as the wire holds it, which may differ from the one put in, as
    // the kernel gives neighbours a common vertex.
    naming.Derive(chain.Edge(), sources[i], EntityKind::Edge);
  }
  return naming.Publish(chain.Wire(), wire);
}

HWxResult MakeWire(FeatureName feature, std::span<const SpaceCurve> curves, TopologyPtr& wire) {
  return KernelCall([&]() -> HWxResult {
    std::vector<TopoDS_Edge> edges;
    std::vector<std::uint64_t> sources;
    for (const SpaceCurve& curve : curves) {
      if (!IsInReach(curve)) return Fail(E_BadInput, 141);
      edges.push_back(MakeEdge(curve));
      sources.push_back(curve.source);
      if (edges.back().IsNull()) return Fail(E_BadInput, 143);
    }
    return JoinRow(feature, edges, sources, wire);
  });
}

HWxResult JoinEdges(FeatureName feature, std::span<const EdgeOf> edges, std::vector<TopologyPtr>& wires) {
  std::vector<EntityName> names;
  for (const auto& [body, edge] : edges) names.push_back(body ? body->Name(EntityKind::Edge, edge) : 0);
  return JoinPicked(feature, edges, names, wires);
}

HWxResult JoinPicked(FeatureName feature, std::span<const EdgeOf> edges, std::span<const EntityName> names,
                     std::vector<TopologyPtr>& wires) {
  return KernelCall([&]() -> HWxResult {
    std::vector<Piece> pieces;
    for (const EdgeOf& one : edges) {
      if (!one.body || one.edge >= one.body->Edges().size()) return Fail(E_BadInput, 156);
      const TopoDS_Edge& edge = one.body->Kernel().edges[one.edge];
      if (edge.IsNull()) return Fail(E_BadInput, 158);
      const Edge& ends = one.body->Edges()[one.edge];
      pieces.push_back({&one, edge, VertexAt(*one.body, ends.start), VertexAt(*one.body, ends.end)});
    }
    // Collected apart, so that the caller's list stays as it was when a later chain fails.
    std::vector<TopologyPtr> made;
    for (const std::vector<Piece>& chain : Chains(std::move(pieces))) {
      Naming naming(feature);
      BRepBuilderAPI_MakeWire wire;
      for (const Piece& piece : chain) {
        wire.Add(piece.edge);
        if (!wire.IsDone()) return Fail(E_BadInput, 168);
        // Chains changes the order of the pieces, so the place of an edge among the names is found
        // from its address in the span that came in.
        const auto place = static_cast<std::size_t>(piece.source - edges.data());
        naming.DeriveFrom(*piece.source->body, EntityKind::Edge, names[place], wire.Edge());
      }
      HWX_TRY(naming.Publish(wire.Wire(), made.emplace_back()));
    }
    if (made.empty()) return Fail(E_BadInput, 173);
    wires.insert(wires.end(), made.begin(), made.end());
    return {};
  });
}

}  // namespace zox
