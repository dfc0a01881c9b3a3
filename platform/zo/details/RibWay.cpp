/*
 * Holds a wire as a row of directed, named edges and edits it at its ends. Read has to come first:
 * it fills the row and settles its direction, on which the meaning of first, last and right then
 * rests. GoOn and Shorten replace or add end pieces, so Edges, Wire and Parallel give the row as
 * it stands after them. At is the shared way to get a point and a direction, and it respects the
 * orientation of the edge.
 */
#include "zo/details/RibWay.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\RibWay"};

double Distance(const gp_Pnt& point, const TopoDS_Shape& shape) {
  return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), shape).Value();
}

// Goes by the type of the curve, so a spline that happens to be straight doesn't count.
bool IsLine(const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line; }

}  // namespace

// The share is one of the parameter range, not of the length, and counts in the direction of the
// edge. The curve itself ignores the orientation, so a reversed edge is read from its other end:
// with parameters 2 to 6 and a share of 0.25 that is 2 + 4 * 0.75 = 5, and the tangent is turned
// round.
RibWay::Place RibWay::At(const TopoDS_Edge& edge, double share) {
  const BRepAdaptor_Curve curve(edge);
  const bool isTurned = edge.Orientation() == TopAbs_REVERSED;
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  Place place;
  curve.D1(first + (last - first) * (isTurned ? 1 - share : share), place.point, place.along);
  place.along = place.along.Normalized() * (isTurned ? -1 : 1);
  return place;
}

HWxResult RibWay::Read(const RibWire& source) {
  if (!source.wire || !source.wire->IsWire() || source.wire->Wires().size() != 1) return Fail(E_BadInput, 48);
  TopologyPtr own;
  HWX_TRY(WritableCopy(*source.wire, own));
  const zox::Wire& wire = own->Wires().front();
  closed_ = wire.closed;
  for (std::uint32_t c = wire.coedges.first; c < wire.coedges.End(); ++c) {
    const Coedge& coedge = own->Coedges()[c];
    const TopoDS_Edge& edge = own->Kernel().edges[coedge.edge];
    if (edge.IsNull()) return Fail(E_BadInput, 56);
    // The edge takes over the direction in which the wire uses it, for At and the order of the row
    // depend on that.
    const TopAbs_Orientation way = coedge.reversed ? TopAbs_REVERSED : TopAbs_FORWARD;
    pieces_.push_back({TopoDS::Edge(edge.Oriented(way)), own->Edges()[coedge.edge].name});
  }
  const gp_Pnt middle(source.middle.x, source.middle.y, source.middle.z);
  const auto away = [&](const Piece& piece) { return At(piece.edge, 0.5).point.Distance(middle); };
  // The piece whose middle is nearest to the given one is compared with the given direction.
  const Place known = At(std::ranges::min_element(pieces_, {}, away)->edge, 0.5);
  if (known.along.Dot({source.along.x, source.along.y, source.along.z}) < 0) {
    // Both steps belong together: with the order alone turned, each edge would no longer begin
    // where the one before it ends.
    std::ranges::reverse(pieces_);
    for (Piece& piece : pieces_) piece.edge.Reverse();
  }
  return {};
}

// Lengthens a line, so that its wall stays one face; a curve gets a line at its end.
void RibWay::GoOn(bool last, const gp_Vec& by) {
  Piece& piece = last ? pieces_.back() : pieces_.front();
  const Place end = End(last);
  const gp_Pnt far = end.point.Translated(by);
  // At the front the tangent points into the way, so its opposite leads outwards. The limit allows
  // an angle of about 1.4e-6 radians.
  const bool goesStraight = IsLine(piece.edge) && by.Normalized().Dot(end.along * (last ? 1 : -1)) > 1 - 1e-12;
  const gp_Pnt from = goesStraight ? At(piece.edge, last ? 0 : 1).point : end.point;
  const TopoDS_Edge edge = last ? BRepBuilderAPI_MakeEdge(from, far).Edge() : BRepBuilderAPI_MakeEdge(far, from).Edge();
  if (goesStraight) {
    piece.edge = edge;
  } else {
    // The numbers keep the names apart when a single curve is lengthened at both ends.
    pieces_.insert(last ? pieces_.end() : pieces_.begin(), {edge, Mix(piece.name, last ? 2 : 1)});
  }
}

void RibWay::Shorten(bool last, double by) {
  Piece& piece = last ? pieces_.back() : pieces_.front();
  const gp_Pnt from = At(piece.edge, last ? 0 : 1).point;
  const gp_Vec all(from, End(last).point);
  if (!IsLine(piece.edge) || all.Magnitude() - by < 1e-6) return;
  // A line of length 10 that loses 4 keeps 0.6 of itself, measured from its inner end.
  const gp_Pnt to = from.Translated(all * (1 - by / all.Magnitude()));
  piece.edge = last ? BRepBuilderAPI_MakeEdge(from, to).Edge() : BRepBuilderAPI_MakeEdge(to, from).Edge();
}

EntityName RibWay::NameAt(const gp_Pnt& point, double& distance) const {
  const auto away = [&](const Piece& piece) { return Distance(point, piece.edge); };
  // At a corner two pieces are equally near, and the earlier one gives the name.
  const auto nearest = std::ranges::min_element(pieces_, {}, away);
  distance = away(*nearest);
  return nearest->name;
}

std::vector<TopoDS_Edge> RibWay::Edges() const {
  std::vector<TopoDS_Edge> edges;
  for (const Piece& piece : pieces_) edges.push_back(piece.edge);
  return edges;
}

TopoDS_Wire RibWay::Wire() const {
  TopTools_ListOfShape edges;
  for (const Piece& piece : pieces_) edges.Append(piece.edge);
  BRepBuilderAPI_MakeWire wire;
  // Added as a list, edges are joined where their ends coincide. Those from GoOn and Shorten have
  // vertices of their own and share none with their neighbours.
  wire.Add(edges);
  return wire.IsDone() ? wire.Wire() : TopoDS_Wire();
}

TopoDS_Wire RibWay::Parallel(const gp_Dir& normal, double right) const {
  const TopoDS_Wire wire = Wire();
  if (wire.IsNull() || right == 0) return wire;
  const auto beside = [&](const Place& place) {
    // Along X with the normal Z this gives -Y, so a positive value goes to the right and a
    // negative one to the left.
    return place.point.Translated(place.along.Crossed(gp_Vec(normal)) * right);
  };
  if (!BRepBuilderAPI_FindPlane(wire).Found()) {  // straight: the kernel can't offset it
    gp_Trsf shift;
    shift.SetTranslation(End(false).point, beside(End(false)));
    return TopoDS::Wire(wire.Moved(TopLoc_Location(shift)));
  }
  // Both signs are tried: which side the kernel takes hangs on a normal that it finds itself.
  for (const double by : {std::abs(right), -std::abs(right)}) {
    BRepOffsetAPI_MakeOffset offset;
    offset.Init(GeomAbs_Intersection, !closed_);
    offset.AddWire(wire);
    offset.Perform(by);
    if (!offset.IsDone() || offset.Shape().IsNull() || offset.Shape().ShapeType() != TopAbs_WIRE) continue;
    const auto isBeside = [&](const Place& place) { return Distance(beside(place), offset.Shape()) < 1e-6; };
    // The corners of a closed way don't move straight sideways: in a square of side 10 that
    // shrinks by 2, (0, 0) goes to (2, 2), but the middle (5, 0) goes to (5, 2). So middles are
    // tested there, and one that fits is enough.
    const bool isIt = closed_ ? std::ranges::any_of(pieces_, isBeside, [](const Piece& p) { return At(p.edge, 0.5); })
                              : isBeside(End(false)) && isBeside(End(true));
    if (isIt) return TopoDS::Wire(offset.Shape());
  }
  return {};
}

}  // namespace zox
