#include <BRep_Tool.hxx>
#include <ChFi3d.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS_Face.hxx>
#include <cmath>

#include "zo/body/EdgeFrame.h"
#include "zo/body/standins/KernelsOwn.h"

static bool IsPlain(const TopoDS_Face& face) {
  TopLoc_Location place;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, place);
  return surface->IsKind(STANDARD_TYPE(Geom_Plane)) || surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface));
}

// Stands in for the kernel's own function, since the dynamic linker finds it first. The kernel asks it of all edges
// that end where one is rounded, and it goes through all edges of both faces before it looks whether they meet smoothly
// in some places. Most are plainly sharp in the first.
Standard_Boolean ChFi3d::IsTangentFaces(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other,
                                        const GeomAbs_Shape order) {
  const auto own =
      zox::KernelsOwn<"_ZN6ChFi3d14IsTangentFacesERK11TopoDS_EdgeRK11TopoDS_FaceS5_13GeomAbs_Shape",
                      bool(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&, GeomAbs_Shape)>::Get();
  constexpr double kSharp = 0.3;  // much more than the kernel takes for smooth
  const bool mayTell =
      IsPlain(one) && IsPlain(other) && !BRep_Tool::Degenerated(edge) && !BRep_Tool::HasContinuity(edge, one, other);
  if (mayTell) {
    const gp_Vec normal = zox::EdgeFrame(edge, one, 0.5).normal;
    if (normal.Crossed(zox::EdgeFrame(edge, other, 0.5).normal).Magnitude() > kSharp) return false;
  }
  return own(edge, one, other, order);
}
