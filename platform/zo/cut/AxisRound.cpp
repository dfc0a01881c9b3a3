/*
 * Finds the axis of a body by taking that of its first round face and testing all faces against
 * it. A lone whole ball is handled before that, as it would fit any axis. Nothing comes back for a
 * body without a round face, such as a box.
 */
#include "zo/cut/AxisRound.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numbers>

#include "zo/body/AxisOf.h"
#include "zo/body/Kernel.h"

namespace zox {
namespace {

constexpr double kTurn = 2 * std::numbers::pi, kNear = 1e-7;

bool IsWholeCircle(const TopoDS_Edge& edge, const gp_Ax1& axis) {
  const BRepAdaptor_Curve curve(edge);
  return curve.GetType() == GeomAbs_Circle && curve.LastParameter() - curve.FirstParameter() > kTurn - kNear &&
         curve.Circle().Axis().IsCoaxial(axis, kNear, kNear);
}

// A face with an axis of its own has to make the full turn: half a cylinder spans only pi and
// fails. A plane face passes when all its edges are whole circles round the axis, as on a washer;
// a bolt hole beside the axis rules it out.
bool GoesRound(const TopoDS_Face& face, const gp_Ax1& axis) {
  if (const std::optional<gp_Ax1> own = AxisOf(face)) {
    const BRepAdaptor_Surface surface(face);
    return own->IsCoaxial(axis, kNear, kNear) && surface.LastUParameter() - surface.FirstUParameter() > kTurn - kNear;
  }
  if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane) return false;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    if (!IsWholeCircle(TopoDS::Edge(edge.Current()), axis)) return false;
  }
  return true;
}

// A ball goes round any axis: one that takes its poles elsewhere.
std::optional<gp_Ax1> AxisOfBall(const std::vector<TopoDS_Face>& faces) {
  if (faces.size() != 1) return {};
  const BRepAdaptor_Surface surface(faces[0]);
  if (surface.GetType() != GeomAbs_Sphere || surface.LastUParameter() - surface.FirstUParameter() < kTurn - kNear ||
      surface.LastVParameter() - surface.FirstVParameter() < kTurn / 2 - kNear) {
    return {};
  }
  const gp_Ax3 place = surface.Sphere().Position();
  // The poles lie along the main direction, at 90 degrees. This axis leaves the ball at atan(0.3),
  // about 17 degrees above the equator, and so keeps away from them.
  return gp_Ax1(place.Location(), gp_Vec(place.XDirection()) + gp_Vec(place.Direction()) * 0.3);
}

}  // namespace

std::optional<gp_Ax1> AxisRound(const Topology& body) {
  const std::vector<TopoDS_Face>& faces = body.Kernel().faces;
  if (const std::optional<gp_Ax1> axis = AxisOfBall(faces)) return axis;
  const auto hasAxis = [](const TopoDS_Face& face) { return AxisOf(face).has_value(); };
  const auto first = std::ranges::find_if(faces, hasAxis);
  if (first == faces.end()) return {};
  const gp_Ax1 axis = *AxisOf(*first);
  const auto goesRound = [&](const TopoDS_Face& face) { return GoesRound(face, axis); };
  return std::ranges::all_of(faces, goesRound) ? std::optional(axis) : std::nullopt;
}

}  // namespace zox
