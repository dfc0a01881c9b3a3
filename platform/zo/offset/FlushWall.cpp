/*
 * Builds a wall on a flat face whose sides run on in the planes of neighbours that are almost
 * square to it. The constructor walks the outer loop, stores a corner with the plane normal of the
 * wall for each edge it accepts, and finds out whether a plain square wall would do. Make
 * intersects those planes to get the far corners, adds square walls round the holes, sews it all
 * into one closed shell and makes a solid of it. Then near, far and sides hold the faces as they
 * are in that solid.
 */
#include "zo/offset/FlushWall.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ShapeFix_Face.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Mat.hxx>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\FlushWall"};
constexpr double kThinnest = 1e-3;  // what is thinner at its end counts as a crack or a fin

TopoDS_Wire Outline(const std::vector<gp_Pnt>& corners) {
  BRepBuilderAPI_MakePolygon outline;
  for (const gp_Pnt& corner : corners) outline.Add(corner);
  outline.Close();
  return outline.Wire();
}

}  // namespace

FlushWall::FlushWall(const Topology& body, const FaceDistance& face, std::span<const FaceDistance> moved)
    : body_(body), face_(body.Kernel().faces[body.Find(EntityKind::Face, face.face)]) {
  const Face& base = body.Faces()[body.Find(EntityKind::Face, face.face)];
  const gp_Vec normal = MiddleOf(face_).normal;
  up_ = normal * face.distance;
  for (std::uint32_t l = base.loops.first; l < base.loops.End(); ++l) {
    const Loop& loop = body.Loops()[l];
    if (!loop.external) continue;
    for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
      const Coedge& use = body.Coedges()[c];
      if (body.Edges()[use.edge].kind != CurveKind::Line || use.partner == kNoIndex) return;
      const gp_Pnt start = BRep_Tool::Pnt(body.Kernel().vertices[body.Links()->StartOf(use)]),
                   end = BRep_Tool::Pnt(body.Kernel().vertices[body.Links()->EndOf(use)]);
      // Until a neighbour replaces it, the wall stands square: with the normal (0, 0, 1) and an
      // edge along (1, 0, 0) its plane has the normal (0, 1, 0).
      Corner& corner = corners_.emplace_back(use.edge, start, normal.Crossed(gp_Vec(start, end)).Normalized());
      const std::uint32_t beside = body.Links()->FaceOf(body.Coedges()[use.partner]);
      const bool moves = std::ranges::find(moved, body.Faces()[beside].name, &FaceDistance::face) != moved.end();
      if (moves || body.Faces()[beside].kind != SurfaceKind::Plane) continue;
      const gp_Vec side = MiddleOf(body.Kernel().faces[beside]).normal;
      // How far a square wall and the neighbour's plane are apart at the far end. With a distance
      // of 10 and a dot product of 0.00005 it is 0.0005, so the wall follows the neighbour; at a
      // distance of 100 it is 0.005, a gap wide enough to stay.
      const double gap = std::abs(face.distance * side.Dot(normal)) / side.Crossed(normal).Magnitude();
      if (gap < 1e-9 || gap > kThinnest) continue;
      corner.normal = side;
      isNeeded_ = true;
    }
  }
}

HWxResult FlushWall::Make(TopoDS_Shape& solid) {
  std::vector<gp_Pnt> from, to;
  for (std::size_t i = 0; i < corners_.size(); ++i) {
    const gp_Vec &a = corners_[i].normal, &b = corners_[(i + corners_.size() - 1) % corners_.size()].normal;
    const gp_Mat normals(a.X(), a.Y(), a.Z(), b.X(), b.Y(), b.Z(), up_.X(), up_.Y(), up_.Z());
    // The determinant is the height times the sine of the angle between the two planes. Where
    // edges go on almost straight, the planes have no well-defined line in common.
    if (std::abs(normals.Determinant()) < 1e-3 * up_.Magnitude()) return Fail(E_KernelFailed, 1);
    from.push_back(corners_[i].point);
    // Solves a·x = 0, b·x = 0, up·x = |up|²: the way x stays in both wall planes and ends at the
    // full height. For two square walls and up = (0, 0, 5) it is (0, 0, 5) itself.
    to.push_back(from.back().Translated(gp_XYZ(0, 0, up_.SquareMagnitude()).Multiplied(normals.Inverted())));
  }
  BRepBuilderAPI_Sewing sewing(1e-6);
  sewing.Add(face_);
  BRepBuilderAPI_MakeFace cover(Outline(to), true);
  for (std::size_t i = 0; i < from.size(); ++i) {
    const std::size_t next = (i + 1) % from.size();
    sides.push_back({corners_[i].edge, BRepBuilderAPI_MakeFace(Outline({from[i], from[next], to[next], to[i]}), true)});
  }
  const TopoDS_Wire outer = BRepTools::OuterWire(face_);
  for (TopoDS_Iterator hole(face_); hole.More(); hole.Next()) {
    if (hole.Value().IsSame(outer)) continue;
    BRepPrimAPI_MakePrism prism(hole.Value(), up_);
    cover.Add(TopoDS::Wire(prism.LastShape()));
    for (std::uint32_t edge = 0; edge < body_.Edges().size(); ++edge) {
      for (const TopoDS_Shape& side : prism.Generated(body_.Kernel().edges[edge])) sides.push_back({edge, side});
    }
  }
  // The rims of the holes must run against the outer outline, or they would not bound openings in
  // the cover.
  ShapeFix_Face holes(cover.Face());
  holes.FixOrientation();
  far = holes.Face();
  sewing.Add(far);
  for (const Side& side : sides) sewing.Add(side.face);
  sewing.Perform();
  const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
  if (shells.size() != 1 || !BRep_Tool::IsClosed(shells.front())) return Fail(E_KernelFailed, 3);
  // Sewing may replace faces to make them share edges, so the members have to be mapped to those
  // that are in the shell.
  const auto sewn = [&](const TopoDS_Shape& face) {
    return sewing.IsModifiedSubShape(face) ? sewing.ModifiedSubShape(face) : face;
  };
  near = sewn(face_);
  far = sewn(far);
  for (Side& side : sides) side.face = sewn(side.face);
  TopoDS_Solid made;
  BRep_Builder().MakeSolid(made);
  BRep_Builder().Add(made, shells.front());
  if (!BRepLib::OrientClosedSolid(made)) return Fail(E_KernelFailed, 4);
  solid = made;
  return {};
}

}  // namespace zox
