#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <BndLib.hxx>
#include <Bnd_Box2d.hxx>
#include <ElCLib.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax22d.hxx>
#include <gp_Circ.hxx>
#include <gp_Circ2d.hxx>
#include <gp_Lin2d.hxx>
#include <optional>

#include "zo/body/Reach.h"
#include "zo/body/standins/KernelsOwn.h"

// Edges of plane faces may have no curve in the parameters of their face. The kernel makes one whenever it asks, and to
// learn how far a face reaches it asks for all of them, once for each edge that it looks at. The functions at the end
// of this file stand in for its own, since the dynamic linker finds them first. They give the same curves and boxes of
// lines and circles at a fraction of the cost, and leave all others to the kernel.
namespace {

// The line or circle of an edge in the parameters of a plane along which it runs
struct FlatCurve {
  double first = 0, last = 0;
  std::optional<gp_Lin2d> line;
  std::optional<gp_Circ2d> circle;

  FlatCurve(const TopoDS_Edge& edge, const Handle(Geom_Surface) & surface, const TopLoc_Location& place) {
    const auto plane = Handle(Geom_Plane)::DownCast(surface);
    if (plane.IsNull()) return;
    TopLoc_Location ownPlace;
    Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, ownPlace, first, last);
    if (const auto whole = Handle(Geom_TrimmedCurve)::DownCast(curve); !whole.IsNull()) curve = whole->BasisCurve();
    const auto straight = Handle(Geom_Line)::DownCast(curve);
    const auto round = Handle(Geom_Circle)::DownCast(curve);
    axes_ = plane->Position();
    if (!place.IsEqual(ownPlace)) {
      toPlane_ = place.Transformation().Inverted() * ownPlace.Transformation();
      if (toPlane_.ScaleFactor() != 1) return;
    }
    constexpr double kInPlane = 1e-12;
    const auto lean = [&](const gp_Dir& direction) {
      return std::abs(direction.Transformed(toPlane_).Dot(axes_.Direction()));
    };
    if (!straight.IsNull() && lean(straight->Position().Direction()) < kInPlane) {
      line.emplace(Flat(straight->Position().Location()), Flat(straight->Position().Direction()));
    } else if (!round.IsNull() && 1 - lean(round->Position().Direction()) < kInPlane) {
      const gp_Ax2& of = round->Position();
      circle.emplace(gp_Ax22d(Flat(of.Location()), Flat(of.XDirection()), Flat(of.YDirection())), round->Radius());
    }
  }

 private:
  gp_Dir2d Flat(const gp_Dir& direction) const {
    const gp_Dir in = direction.Transformed(toPlane_);
    return {in.Dot(axes_.XDirection()), in.Dot(axes_.YDirection())};
  }
  gp_Pnt2d Flat(const gp_Pnt& point) const {
    const gp_Vec from(axes_.Location(), point.Transformed(toPlane_));
    return {from.Dot(axes_.XDirection()), from.Dot(axes_.YDirection())};
  }

  gp_Ax3 axes_;
  gp_Trsf toPlane_;  // for the kernel may have moved the edge and the face each by itself
};

}  // namespace

Handle(Geom2d_Curve) BRep_Tool::CurveOnPlane(const TopoDS_Edge& edge, const Handle(Geom_Surface) & surface,
                                             const TopLoc_Location& place, double& first, double& last) {
  using Function =
      Handle(Geom2d_Curve)(const TopoDS_Edge&, const Handle(Geom_Surface)&, const TopLoc_Location&, double&, double&);
  const auto own = zox::KernelsOwn<
      "_ZN9BRep_Tool12CurveOnPlaneERK11TopoDS_EdgeRKN11opencascade6handleI12Geom_SurfaceEERK15TopLoc_LocationRdSC_",
      Function>::Get();
  const FlatCurve flat(edge, surface, place);
  if (!flat.line && !flat.circle) return own(edge, surface, place, first, last);
  first = flat.first, last = flat.last;
  if (flat.line) return new Geom2d_Line(*flat.line);
  return new Geom2d_Circle(*flat.circle);
}

void BRepTools::AddUVBounds(const TopoDS_Face& face, const TopoDS_Edge& edge, Bnd_Box2d& box) {
  const auto own = zox::KernelsOwn<"_ZN9BRepTools11AddUVBoundsERK11TopoDS_FaceRK11TopoDS_EdgeR9Bnd_Box2d",
                                   void(const TopoDS_Face&, const TopoDS_Edge&, Bnd_Box2d&)>::Get();
  TopLoc_Location place;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, place);
  const FlatCurve flat(edge, surface, place);
  if (flat.circle) {
    BndLib::Add(*flat.circle, flat.first, flat.last, 0, box);
  } else if (flat.line && std::max(std::abs(flat.first), std::abs(flat.last)) < zox::kFarthest) {
    for (const double end : {flat.first, flat.last}) box.Add(ElCLib::Value(end, *flat.line));
  } else {
    own(face, edge, box);
  }
}
