#include "zo/body/EdgeFrame.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zox {

EdgeFrame::EdgeFrame(const TopoDS_Edge& edge, const TopoDS_Face& face, double share) {
  double first, last;
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
  const double at = isReversed ? last + (first - last) * share : first + (last - first) * share;
  BRepAdaptor_Curve(edge).D1(at, point, along);
  if (isReversed) along.Reverse();
  along.Normalize();
  const gp_Pnt2d parameters = curve->Value(at);
  gp_Pnt same;
  BRepGProp_Face(face).Normal(parameters.X(), parameters.Y(), same, normal);
  normal.Normalize();
  out = along.Crossed(normal);
}

}  // namespace zox
