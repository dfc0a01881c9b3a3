/*
 * Turns shares of an edge's parameter range into points and back, on the kernel's curves.
 * PointOnEdge and PointAtVertex take indices that must be valid, while the functions by handle
 * answer an empty list, the origin or 0 for an edge that is gone.
 */
#include "zo/entities/EdgePoints.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Extrema_ExtPC.hxx>

#include "zo/body/Kernel.h"
#include "zo/entities/Geometry.h"

namespace zox {

std::vector<WrgPoint3d> points_along_edge(const ZOxEDGE& edge, std::size_t count) {
  const std::uint32_t index = edge.Index();
  // Fewer than two points would leave no step: five give the shares 0, 0.25, 0.5, 0.75 and 1.
  if (index == kNoIndex || count < 2) return {};
  const TopologyPtr body = edge.Topology();
  const TopoDS_Edge& shape = body->Kernel().edges[index];
  if (shape.IsNull()) return {};
  std::vector<WrgPoint3d> points;
  const bool walked = Attempt([&]() -> HWxResult {
    const BRepAdaptor_Curve curve(shape);
    const double first = curve.FirstParameter(), length = curve.LastParameter() - first;
    for (std::size_t i = 0; i < count; ++i) {
      const gp_Pnt at = curve.Value(first + length * static_cast<double>(i) / static_cast<double>(count - 1));
      points.emplace_back(at.X(), at.Y(), at.Z());
    }
    return {};
  });
  if (!walked) return {};
  // Edges meet in their vertices exactly.
  WrgPoint3d start = edge_start_position(edge), end = edge_end_position(edge);
  // The curve may run against the edge's start and end, so the nearer vertex goes to the first
  // point.
  if ((points.front() - start).length() > (points.front() - end).length()) std::swap(start, end);
  points.front() = start;
  points.back() = end;
  return points;
}

WrgPoint3d PointAtVertex(const Topology& body, std::uint32_t vertex) {
  const gp_Pnt at = BRep_Tool::Pnt(body.Kernel().vertices[vertex]);
  return {at.X(), at.Y(), at.Z()};
}

WrgPoint3d PointOnEdge(const Topology& body, std::uint32_t edge, double share) {
  const BRepAdaptor_Curve curve(body.Kernel().edges[edge]);
  const gp_Pnt at = curve.Value(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * share);
  return {at.X(), at.Y(), at.Z()};
}

WrgPoint3d edge_rel_param_position(const ZOxEDGE& edge, double share) {
  return edge ? PointOnEdge(*edge.Topology(), edge.Index(), share) : WrgPoint3d();
}

double edge_rel_param(const ZOxEDGE& edge, const WrgPoint3d& point) {
  const std::uint32_t index = edge.Index();
  double share = 0;
  const auto find = [&]() -> HWxResult {
    const BRepAdaptor_Curve curve(edge.Topology()->Kernel().edges[index]);
    const gp_Pnt at(point.x, point.y, point.z);
    const double first = curve.FirstParameter(), length = curve.LastParameter() - first;
    // The ends are measured first because Extrema_ExtPC finds feet at right angles to the curve.
    // On a line from 0 to 10, a point beyond it at 12 has none, and the end wins with 4 against
    // 144: the share is 1.
    double least = curve.Value(first).SquareDistance(at);
    if (const double atEnd = curve.Value(first + length).SquareDistance(at); atEnd < least) least = atEnd, share = 1;
    const Extrema_ExtPC feet(at, curve);
    for (int i = 1; feet.IsDone() && i <= feet.NbExt(); ++i) {
      if (feet.SquareDistance(i) >= least) continue;
      least = feet.SquareDistance(i);
      share = (feet.Point(i).Parameter() - first) / length;
    }
    return {};
  };
  // A failed search answers 0, even if `share` was already set.
  return index != kNoIndex && Attempt(find) ? share : 0;
}

}  // namespace zox
