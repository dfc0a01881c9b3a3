/*
 * Picks a point inside a face and crosses the surface's derivatives there for the normal, swapping
 * them when the face is reversed.
 */
#include "zo/offset/FindPoint.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <IntTools_Context.hxx>
#include <TopoDS_Face.hxx>

namespace zox {

bool FindPoint(const TopoDS_Face& face, gp_Pnt& point, gp_Vec& out) {
  gp_Pnt2d at;
  if (BOPTools_AlgoTools3D::PointInFace(face, point, at, new IntTools_Context) != 0) return false;
  gp_Vec u, v;
  BRepAdaptor_Surface(face, false).D1(at.X(), at.Y(), point, u, v);
  out = face.Orientation() == TopAbs_REVERSED ? v.Crossed(u) : u.Crossed(v);
  // Refuses a vanishing normal, and one that is not a number.
  if (!(out.Magnitude() > 1e-12)) return false;
  out.Normalize();
  return true;
}

}  // namespace zox
