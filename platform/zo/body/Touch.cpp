#include "zo/body/Touch.h"

#include <BRepBndLib.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <TopoDS_Edge.hxx>

namespace zox {

void AddAround(const TopoDS_Edge& edge, Bnd_Box& box) {
  TopLoc_Location location;
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, location, first, last);
  if (const auto circle = Handle(Geom_Circle)::DownCast(curve); !circle.IsNull() && location.IsIdentity()) {
    const gp_XYZ centre = circle->Location().XYZ(), out(circle->Radius(), circle->Radius(), circle->Radius());
    box.Add(Bnd_Box(centre - out, centre + out));
  } else if (!curve.IsNull() && curve->IsKind(STANDARD_TYPE(Geom_Line))) {
    for (const double end : {first, last}) box.Add(curve->Value(end).Transformed(location));
  } else {
    BRepBndLib::Add(edge, box, false);
  }
}

bool BoxesTouch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  Bnd_Box boxes[2];
  BRepBndLib::Add(a, boxes[0]);
  BRepBndLib::Add(b, boxes[1]);
  boxes[0].Enlarge(within);
  return !boxes[0].IsOut(boxes[1]);
}

bool Touch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  return BoxesTouch(a, b, within) && BRepExtrema_DistShapeShape(a, b).Value() < within;
}

}  // namespace zox
