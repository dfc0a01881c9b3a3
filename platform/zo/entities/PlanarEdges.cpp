/*
 * Answers from a few sample points per edge whether edges are flat, share a plane or lie on one
 * line, and builds chains on that. edges_to_plane fits a plane through the samples and has
 * is_edge_on_plane confirm it for each edge. GetChainedEdgesOnSamePlane lets Next choose one edge
 * at a time, with the plane fitted anew to the chain so far.
 */
#include "zo/entities/PlanarEdges.h"

#include <algorithm>

#include "zo/entities/EdgePoints.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace zox {
namespace {

constexpr std::size_t kPoints = 9;

WrgVector3d MiddleDirection(const ZOxEDGE& edge) {
  const std::vector<WrgPoint3d> points = points_along_edge(edge, kPoints);
  // Of the nine points, number 4 is the middle; the chord from 3 to 5 gives the direction there.
  return points.empty() ? WrgVector3d() : (points[kPoints / 2 + 1] - points[kPoints / 2 - 1]).normal();
}

// The vertex to which the edge leads from one of its ends; null when it has no such end.
ZOxVERTEX OtherEnd(const ZOxEDGE& edge, const ZOxVERTEX& end) {
  const ZOxVERTEX from = get_start_vertex(edge), to = get_end_vertex(edge);
  return from == end ? to : to == end ? from : ZOxVERTEX();
}

// The only edge that goes on from the vertex; null when there is none, or a choice.
ZOxEDGE Next(const std::vector<ZOxEDGE>& edges, const std::vector<ZOxEDGE>& chain, const ZOxVERTEX& end) {
  WrgPlane plane;
  // A chain that is still straight has no plane yet, so any edge may follow; the first bend fixes
  // the plane.
  const bool hasPlane = edges_to_plane(chain, plane);
  ZOxEDGE next;
  for (const ZOxEDGE& edge : edges) {
    const bool goesOn = OtherEnd(edge, end) && (!hasPlane || is_edge_on_plane(edge, plane));
    if (!goesOn || std::ranges::count(chain, edge) > 0) continue;
    if (next) return {};
    next = edge;
  }
  return next;
}

}  // namespace

bool edges_to_plane(const std::vector<ZOxEDGE>& edges, WrgPlane& plane) {
  std::vector<WrgPoint3d> points;
  for (const ZOxEDGE& edge : edges) std::ranges::copy(points_along_edge(edge, kPoints), std::back_inserter(points));
  if (points.empty()) return false;
  const WrgPoint3d from = points.front();
  const auto to = std::ranges::max_element(points, {}, [&](const WrgPoint3d& p) { return from.distanceTo(p); });
  const auto across = [&](const WrgPoint3d& p) { return (*to - from).cross(p - from); };
  const auto aside = std::ranges::max_element(points, {}, [&](const WrgPoint3d& p) { return across(p).length(); });
  // The length of the cross product is the length of the base line times the distance from it:
  // with a base of 10 and a point 2 aside it is 20. Comparing it with the tolerance times the base
  // thus tests the distance alone. It also refuses points that all coincide, as 0 <= 0. The plane
  // of the caller is set only on success.
  if (across(*aside).length() <= get_resabs() * from.distanceTo(*to)) return false;
  const WrgPlane found(from, across(*aside).normal());
  if (!std::ranges::all_of(edges, [&](const ZOxEDGE& edge) { return is_edge_on_plane(edge, found); })) return false;
  plane = found;
  return true;
}

bool is_planar(const ZOxEDGE& edge) {
  WrgPlane plane;
  // Straight edges are asked for first, since edges_to_plane refuses them.
  return is_LinearEdge(edge) || edges_to_plane({edge}, plane);
}

bool is_edge_on_plane(const ZOxEDGE& edge, const WrgPlane& plane) {
  const std::vector<WrgPoint3d> points = points_along_edge(edge, kPoints);
  const auto isOn = [&](const WrgPoint3d& point) { return plane.distanceTo(point) < 10 * get_resabs(); };
  return !points.empty() && std::ranges::all_of(points, isOn);
}

bool are_collinear(const ZOxEDGE& a, const ZOxEDGE& b) {
  const WrgVector3d way = MiddleDirection(a), between = edge_mid_position(a) - edge_mid_position(b);
  // The direction has length 1, so its cross product with the line between the middles is how far
  // one middle lies off the line through the other.
  return way.cross(MiddleDirection(b)).length() <= get_resabs() && way.cross(between).length() <= get_resabs();
}

bool GetChainedEdgesOnSamePlane(const std::vector<ZOxEDGE>& edges, std::vector<ZOxEDGE>& chain) {
  if (edges.empty() || !edges.front()) return false;
  chain = {edges.front()};
  ZOxVERTEX start = get_start_vertex(edges.front()), end = get_end_vertex(edges.front());
  // Those that were given come first, on both sides.
  for (const std::vector<ZOxEDGE>& from : {edges, get_all_edges(get_body(edges.front()))}) {
    // Grows the chain at its end, then at its start: from b come b c, then a b c. It stops when
    // both ends are the same vertex, which also means that it is closed.
    for (ZOxEDGE next; start != end && (next = Next(from, chain, end)); end = OtherEnd(next, end)) {
      chain.push_back(next);
    }
    for (ZOxEDGE next; start != end && (next = Next(from, chain, start)); start = OtherEnd(next, start)) {
      chain.insert(chain.begin(), next);
    }
  }
  return start == end;
}

}  // namespace zox
