#include "zo/body/EdgeFrame.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "zo/body/Kernel.h"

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

TopoDS_Edge EdgeInFace(const Topology& body, std::uint32_t edge, std::uint32_t face) {
  for (TopExp_Explorer own(body.Kernel().faces[face], TopAbs_EDGE); own.More(); own.Next()) {
    if (own.Current().IsSame(body.Kernel().edges[edge])) return TopoDS::Edge(own.Current());
  }
  return {};
}

}  // namespace zox
