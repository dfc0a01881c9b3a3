/*
 * Decides the side of a solid first by topology: a face that it has from the tool shows by its
 * orientation where the solid lies. Only without such a face is the middle of its first face
 * measured against the tool, by classifying it in a solid or by the normal of the nearest face of
 * a sheet. The constructor asks the operation for the pieces, so that must have run before.
 */
#include "zo/cut/Sides.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <cmath>

namespace zox {

bool Sides::IsInFront(const TopoDS_Shape& solid) const {
  for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
    // The face is found whatever its orientation, which is then compared: when alike, the tool's
    // normal leads out of the solid, so the solid is behind.
    const TopoDS_Shape* cut = pieces_.Seek(face.Current());
    if (cut) return face.Current().Orientation() != cut->Orientation();
  }
  const TopExp_Explorer face(solid, TopAbs_FACE);
  return !face.More() || IsInFront(MiddleOf(TopoDS::Face(face.Current())).point);
}

bool Sides::IsInFront(const gp_Pnt& point) const {
  if (tool_.IsSolid()) return BRepClass3d_SolidClassifier(tool_.Kernel().shape, point, 1e-7).State() == TopAbs_OUT;
  // The face that tells is, where several are equally near at an edge, the one that looks most towards the point or
  // away from it.
  const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
  double least = 1e100, height = 0;
  for (const TopoDS_Face& face : tool_.Kernel().faces) {
    const BRepExtrema_DistShapeShape distance(vertex, face);
    if (distance.NbSolution() == 0 || distance.Value() > least + 1e-7) continue;
    const gp_Pnt nearest = distance.PointOnShape2(1);
    double u, v;
    GeomAPI_ProjectPointOnSurf(nearest, BRep_Tool::Surface(face)).LowerDistanceParameters(u, v);
    gp_Pnt at;
    gp_Vec normal;
    BRepGProp_Face(face).Normal(u, v, at, normal);
    const double above = normal.Magnitude() > 0 ? normal.Normalized().Dot(gp_Vec(nearest, point)) : 0;
    // A face nearer by more than 1e-7 replaces the height, an equally near one only if steeper:
    // 0.2 and then -3 give -3, which is behind.
    if (distance.Value() < least - 1e-7 || std::abs(above) > std::abs(height)) height = above;
    least = std::min(least, distance.Value());
  }
  return height > 0;
}

}  // namespace zox
