#include "zo/offset/skins/LostRounds.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numeric>

#include "zo/body/Kernel.h"
#include "zo/offset/skins/MovedSurface.h"

namespace zox {
namespace {

// Of a length that shrinks. The bends of the kernel's fillets waver by as much.
constexpr double kNothing = 0.03;

// What is left of lengths at one place of a face that moves, as a share; below 0 they run back.
struct Change {
  Change(const TopoDS_Face& face, double distance, const gp_Pnt2d& at)
      : before(MovedSurface(face, 0).At(at)), after(MovedSurface(face, distance).At(at)) {}

  // In the way in which least is left, and across that
  std::array<double, 2> Ends() const {
    const double uu = before.u.Dot(before.u), uv = before.u.Dot(before.v), vv = before.v.Dot(before.v);
    const auto parts = [&](const gp_Vec& way) {
      const double u = way.Dot(before.u), v = way.Dot(before.v);
      return gp_XY(u * vv - v * uv, v * uu - u * uv) / (uu * vv - uv * uv);
    };
    const gp_XY u = parts(after.u), v = parts(after.v);
    const double middle = (u.X() + v.Y()) / 2, off = std::sqrt(std::max(0.0, middle * middle - u.Crossed(v)));
    return {middle - off, middle + off};
  }
  // Whether a way runs along the round rather than across it.
  bool RunsAlong(const gp_Vec2d& way) const {
    const gp_Vec old = before.u * way.X() + before.v * way.Y(), now = after.u * way.X() + after.v * way.Y();
    const auto [least, most] = Ends();
    return most > kNothing && now.Dot(old) / old.SquareMagnitude() - least > 0.9 * (most - least);
  }

  MovedSurface::Place before, after;
};

bool IsLost(const TopoDS_Face& face, double distance) {
  double u0, u1, v0, v1, all = 0;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  for (const double u : {0.5, 0.02, 0.98}) {
    for (const double v : {0.5, 0.02, 0.98}) {
      const double left = Change(face, distance, {u0 + u * (u1 - u0), v0 + v * (v1 - v0)}).Ends()[0];
      if (left > kNothing) return false;
      all += left;
    }
  }
  return all / 9 < kNothing / 10;
}

}  // namespace

LostRounds::LostRounds(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances) {
  std::vector<std::uint32_t> lost;
  std::ranges::copy_if(faces, std::back_inserter(lost), [&](std::uint32_t face) {
    return distances[face] != 0 && body.Faces()[face].kind != SurfaceKind::Plane &&
           IsLost(body.Kernel().faces[face], distances[face]);
  });
  if (lost.empty()) return;
  lost_.resize(body.Faces().size());
  corners_.resize(body.Vertices().size());
  std::iota(corners_.begin(), corners_.end(), 0);
  for (const std::uint32_t face : lost) lost_[face] = true;
  for (const std::uint32_t face : lost) areKnown_ = areKnown_ && Take(body, face, distances[face]);
}

std::vector<std::uint32_t> LostRounds::Without(std::span<const std::uint32_t> faces) const {
  std::vector<std::uint32_t> rest;
  std::ranges::copy_if(faces, std::back_inserter(rest), [&](std::uint32_t face) { return !Hold(face); });
  return rest;
}

TopoDS_Edge LostRounds::Across(const TopoDS_Edge& edge) const {
  const TopoDS_Edge* other = across_.Seek(edge);
  return other ? *other : TopoDS_Edge();
}

// An edge that runs from one side of the round to the other is a point afterwards. What is left are those two sides; a
// corner between rounds has none.
bool LostRounds::Take(const Topology& body, std::uint32_t index, double distance) {
  const TopoDS_Face& face = body.Kernel().faces[index];
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));  // as for its edges
  std::vector<TopoDS_Edge> sides;
  for (TopExp_Explorer edges(forward, TopAbs_EDGE); edges.More(); edges.Next()) {
    const TopoDS_Edge edge = TopoDS::Edge(edges.Current());
    if (BRep_Tool::Degenerated(edge)) continue;
    double from, to;
    gp_Pnt2d at;
    gp_Vec2d way;
    BRep_Tool::CurveOnSurface(edge, forward, from, to)->D1((from + to) / 2, at, way);
    if (Change(face, distance, at).RunsAlong(way)) {
      sides.push_back(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)));
    } else {
      Join(body, edge);
    }
  }
  if (sides.size() == 1) Join(body, sides[0]);  // the other one is a point, as this one is then
  if (sides.size() < 2) return true;
  if (sides.size() != 2 || across_.IsBound(sides[0]) || across_.IsBound(sides[1])) return false;
  across_.Bind(sides[0], sides[1]);
  across_.Bind(sides[1], sides[0]);
  return !points_.Contains(sides[0]) && !points_.Contains(sides[1]);
}

void LostRounds::Join(const Topology& body, const TopoDS_Edge& edge) {
  points_.Add(edge);
  const auto cornerAt = [&](const TopoDS_Vertex& vertex) {
    const std::vector<TopoDS_Vertex>& all = body.Kernel().vertices;
    const auto isIt = [&](const TopoDS_Vertex& other) { return other.IsSame(vertex); };
    return corners_[static_cast<std::size_t>(std::ranges::find_if(all, isIt) - all.begin())];
  };
  const std::uint32_t gone = cornerAt(TopExp::LastVertex(edge)), stays = cornerAt(TopExp::FirstVertex(edge));
  std::ranges::replace(corners_, gone, stays);
}

}  // namespace zox
