/*
 * Replaces the one face of a sheet by a face on its whole surface, large enough for a given box.
 * Planes, cylinders, cones and the like are made anew from a copy of their surface, with the seam
 * turned away from a given point; other surfaces become splines and are prolonged at their open
 * sides. The new face keeps name and orientation. Apart from that, a sheet can be tested for
 * whether a movement leaves it in its own surface.
 */
#include "zo/cut/WholeSurface.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\WholeSurface"};

// The surface of the face, made longer by this length on each side where it is open
BRepBuilderAPI_MakeFace Prolonged(const TopoDS_Face& face, double length) {
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  const Handle(Geom_Surface) cut = new Geom_RectangularTrimmedSurface(BRep_Tool::Surface(face), u0, u1, v0, v1);
  // The extension needs a bounded surface, and a spline can grow while its old part stays in
  // place.
  Handle(Geom_BoundedSurface) surface = GeomConvert::SurfaceToBSplineSurface(cut);
  for (const bool inU : {true, false}) {
    // A closed direction has no end at which it could be prolonged.
    if (inU ? surface->IsUClosed() : surface->IsVClosed()) continue;
    for (const bool after : {true, false}) GeomLib::ExtendSurfByLength(surface, length, 1, inU, after);
  }
  return {surface, 1e-7};
}

HWxResult Make(FeatureName feature, const Topology& sheet, const BBox& around, const gp_Pnt& middle,
               TopologyPtr& whole) {
  const TopoDS_Face& face = sheet.Kernel().faces.front();
  const double size = (around.Max() - around.Min()).length();
  const auto publish = [&](const BRepBuilderAPI_MakeFace& made) -> HWxResult {
    if (!made.IsDone()) return Fail(E_KernelFailed, 59);
    Naming naming(feature);
    naming.Keep(made.Face(), sheet.Faces().front().name);
    // The new face comes with the surface's own orientation; that of the old face keeps front and
    // back as they were.
    return naming.Publish(made.Face().Oriented(face.Orientation()), whole);
  };
  Handle(Geom_Surface) own = BRep_Tool::Surface(face);
  // A trimmed surface hides the kind of what it was cut from, and the cast below would miss it.
  if (const auto part = Handle(Geom_RectangularTrimmedSurface)::DownCast(own)) own = part->BasisSurface();
  // The position is changed later, so this must be a copy: the sheet still uses its own surface.
  auto surface = Handle(Geom_ElementarySurface)::DownCast(own->Copy());
  if (surface.IsNull()) return publish(Prolonged(face, size));
  gp_Ax3 axes = surface->Position();
  // Counted from the surface's origin, which may be far from the box. A size of 10 and a distance
  // of 5 give 2 * 15 + 1 = 31 to each side.
  const double reach = 2 * (size + axes.Location().Distance(middle)) + 1;
  BRepBuilderAPI_MakeFace made;
  if (sheet.Faces().front().kind == SurfaceKind::Plane) {
    made = BRepBuilderAPI_MakeFace(surface, -reach, reach, -reach, reach, 1e-7);
  } else {
    // The seam runs where the X axis points. Led from the given point through the origin, that is
    // the far side.
    gp_Vec away(middle, axes.Location());
    // A point at the origin gives no direction in which to turn the seam.
    if (away.Magnitude() < 1e-9) return Fail(E_BadInput, 42);
    if (sheet.Faces().front().kind == SurfaceKind::Sphere) {
      const bool direct = axes.Direct();
      const gp_Dir side = gp_Ax2(axes.Location(), gp_Dir(away)).XDirection();
      // The main axis is set across the line of sight, so that the poles lie sideways and neither
      // faces the point.
      axes = gp_Ax3(axes.Location(), side, gp_Dir(away));
      // New axes are always right-handed. A left-handed surface has to be mirrored again, or its
      // normal would flip.
      if (!direct) axes.YReverse();
    } else if (!gp_Dir(away).IsParallel(axes.Direction(), 1e-6)) {
      // Here the main axis must stay, so the surface only turns about it. With the point on that
      // axis no turn is better than another, and the axes remain.
      const bool direct = axes.Direct();
      axes = gp_Ax3(axes.Location(), axes.Direction(), gp_Dir(away));
      if (!direct) axes.YReverse();
    }
    surface->SetPosition(axes);
    double u0, u1, v0, v1;
    surface->Bounds(u0, u1, v0, v1);
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface); !cone.IsNull()) {  // to its apex
      double from, to, least, most;
      BRepTools::UVBounds(face, from, to, least, most);
      // Along the cone the radius shrinks to 0 here: a reference radius of 5 and a half angle of
      // 30 degrees give -10. The middle of the old face tells which side of the apex to keep; a
      // range from 0 to 4 lies above it, so v0 becomes -10.
      const double apex = -cone->RefRadius() / std::sin(cone->SemiAngle());
      (least + most > 2 * apex ? v0 : v1) = apex;
    }
    // Cylinders and cones go on endlessly and are cut off at the reach.
    v0 = std::max(v0, -reach), v1 = std::min(v1, reach);
    made = BRepBuilderAPI_MakeFace(surface, u0, u1, v0, v1, 1e-7);
  }
  return publish(made);
}

}  // namespace

HWxResult WholeSurface(FeatureName feature, const Topology& sheet, const BBox& around, const WrgPoint3d& seenFrom,
                       TopologyPtr& whole) {
  // The code below takes the first face as the whole sheet, so there must be exactly one.
  if (sheet.Faces().size() != 1 || around.IsEmpty()) return Fail(E_BadInput, 60);
  return KernelCall([&] { return Make(feature, sheet, around, {seenFrom.x, seenFrom.y, seenFrom.z}, whole); });
}

bool StaysInSurface(const Topology& sheet, const WrgMatrix3d& move) {
  bool stays = true;
  const auto look = [&]() -> HWxResult {
    const TopoDS_Face& face = sheet.Kernel().faces.front();
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    // Tries a grid of three by three points over the face's bounds: i = 5 is at the end of u and
    // the middle of v. The first one that leaves the surface ends the search.
    for (int i = 0; i < 9 && stays; ++i) {
      const gp_Pnt at = surface->Value(u0 + (u1 - u0) * (i % 3) / 2, v0 + (v1 - v0) * (i / 3) / 2);
      const WrgPoint3d moved = move * WrgPoint3d(at.X(), at.Y(), at.Z());
      // Measures against the surface, not the face, so the sheet may slide beyond its own borders.
      const GeomAPI_ProjectPointOnSurf nearest({moved.x, moved.y, moved.z}, surface);
      stays = nearest.NbPoints() > 0 && nearest.LowerDistance() < kNearest;
    }
    return {};
  };
  // Since stays begins as true, a look that broke off would leave it so; the result of Attempt has
  // to count as well.
  return Attempt(look) && stays;
}

}  // namespace zox
