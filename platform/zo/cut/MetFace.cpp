/*
 * Tells whether the space of a tool meets a face, and whether it only goes through the plain
 * inside of a plane one. With tries the cheap tests first: the box of the face, its plane, the
 * boxes of the edges, and last a point in Contains. Wires are shared and carry their own
 * classifier, made on first need, so faces built from the same wires need not measure them again.
 */
#include "zo/cut/MetFace.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <ElSLib.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "zo/body/Touch.h"
#include "zo/cut/Rims.h"

namespace zox {
namespace {

constexpr double kReach = 1e-3;  // of tools beyond themselves

// The point in which a plane goes through a box, if it does
std::optional<gp_Pnt> PointIn(const Bnd_Box& box, const gp_Pln& plane) {
  const gp_Pnt corners[] = {box.CornerMin(), box.CornerMax()};
  gp_Pnt lowest, highest;
  double least = 0, most = 0;
  for (int i = 0; i < 8; ++i) {
    // The bits of i choose the corner: 5 is 101, so X and Z come from the largest corner and Y
    // from the smallest.
    const gp_Pnt corner(corners[i & 1].X(), corners[i >> 1 & 1].Y(), corners[i >> 2].Z());
    const double height = gp_Vec(plane.Location(), corner).Dot(plane.Axis().Direction());
    if (i == 0 || height < least) least = height, lowest = corner;
    if (i == 0 || height > most) most = height, highest = corner;
  }
  if (least > 0 || most < 0) return {};
  // Heights of -2 and 6 give 0.25: the point lies a quarter of the way from the lowest corner to
  // the highest, at height 0.
  const double part = most > least ? -least / (most - least) : 0;
  return lowest.Translated(gp_Vec(lowest, highest) * part);
}

MetFace::Wires MeasuredWires(const TopoDS_Face& face) {
  MetFace::Wires wires;
  for (const TopoDS_Shape& wire : WiresOf(face)) wires.push_back(std::make_shared<const MetFace::Wire>(wire));
  const auto sizeOf = [](const auto& wire) { return wire->box.IsVoid() ? 0 : wire->box.SquareExtent(); };
  // The wire with the largest box is taken as the outer one; Contains relies on it being in front.
  if (!wires.empty()) std::iter_swap(wires.begin(), std::ranges::max_element(wires, {}, sizeOf));
  return wires;
}

}  // namespace

Bnd_Box SpaceOf(const TopoDS_Shape& tool) {
  Bnd_Box box;
  BRepBndLib::Add(tool, box, false);
  box.Enlarge(kReach);
  return box;
}

MetFace::Wire::Wire(const TopoDS_Shape& wire) : shape(wire) {
  for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next()) {
    AddAround(TopoDS::Edge(edge.Current()), edges.emplace_back());
    box.Add(edges.back());
  }
  box.Enlarge(kReach);  // that of a plane face is flat
}

bool MetFace::Wire::ComesNear(const Bnd_Box& space) const {
  return !box.IsOut(space) && std::ranges::any_of(edges, [&](const Bnd_Box& edge) { return !edge.IsOut(space); });
}

MetFace::MetFace(const TopoDS_Face& face) : MetFace(face, MeasuredWires(face)) {}

MetFace::MetFace(const TopoDS_Face& face, Wires wires) : face_(face), wires_(std::move(wires)) {
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() == GeomAbs_Plane) {
    plane_ = surface.Plane();
    for (const auto& wire : wires_) box_.Add(wire->box);
  } else {
    BRepBndLib::Add(face, box_, false);
  }
}

MetFace::Meeting MetFace::With(const Bnd_Box& space) const {
  if (box_.IsOut(space)) return Meeting::None;
  if (!plane_) return Meeting::Any;
  const std::optional<gp_Pnt> point = PointIn(space, *plane_);
  if (!point) return Meeting::None;
  if (std::ranges::any_of(wires_, [&](const auto& wire) { return wire->ComesNear(space); })) return Meeting::Any;
  // No edge is near the space by now, so the plane's section through it lies wholly inside or
  // outside the face, and one point answers for all of it.
  return Contains(*point) ? Meeting::Plain : Meeting::None;
}

bool MetFace::Contains(const gp_Pnt& point) const {
  double u, v;
  ElSLib::Parameters(*plane_, point, u, v);
  const auto isWithin = [&](const auto& wire) {
    // A point outside the box of the outer wire is outside the face, but outside the box of a hole
    // it is merely not in that hole.
    if (wire->box.IsOut(point)) return wire != wires_.front();
    if (!wire->inside) {
      const TopoDS_Face alone = TopoDS::Face(WithWires(face_, {wire->shape}));
      wire->inside = std::make_shared<BRepTopAdaptor_FClass2d>(alone, kReach / 1000);
    }
    return wire->inside->Perform({u, v}) != TopAbs_OUT;
  };
  return std::ranges::all_of(wires_, isWithin);
}

}  // namespace zox
