/*
 * Tells whether two shapes lie close together, with a cheap test of boxes ahead of the costly
 * distance.
 */
#include "zo/Touch.h"

#include <BRepBndLib.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <Bnd_Box.hxx>

namespace zox {

bool BoxesTouch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  Bnd_Box boxes[2];
  BRepBndLib::Add(a, boxes[0]);
  BRepBndLib::Add(b, boxes[1]);
  // Growing one box by the whole distance is enough; growing both would double it.
  boxes[0].Enlarge(within);
  return !boxes[0].IsOut(boxes[1]);
}

bool Touch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  return BoxesTouch(a, b, within) && BRepExtrema_DistShapeShape(a, b).Value() < within;
}

}  // namespace zox
