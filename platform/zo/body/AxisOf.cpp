/*
 * Reads the axis of a face from its surface type, and gives none for types without a single one.
 */
#include "zo/body/AxisOf.h"

#include <BRepAdaptor_Surface.hxx>

namespace zox {

std::optional<gp_Ax1> AxisOf(const TopoDS_Face& face) {
  // The adaptor applies the face's location, so the axis comes out in the space of the shape.
  const BRepAdaptor_Surface surface(face);
  switch (surface.GetType()) {
    case GeomAbs_Cylinder:
      return surface.Cylinder().Axis();
    case GeomAbs_Cone:
      return surface.Cone().Axis();
    case GeomAbs_Torus:
      return surface.Torus().Axis();
    case GeomAbs_SurfaceOfRevolution:
      return surface.AxeOfRevolution();
    default:
      return std::nullopt;
  }
}

}  // namespace zox
