/*
 * Scales a body unevenly through the kernel's general transformation and then repairs its geometry
 * in place. Even matrices go to Transform, so that only the others pay for it. In each reshaped
 * copy, flat faces get planes first, and then the edges that have only such faces beside them get
 * lines. Reshaped runs this through a function that it is given and makes the new body.
 */
#include "zo/cut/Stretch.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_GTransform.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <cmath>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Stretch"};

// Makes a face plane again, if it is flat. The kernel makes splines of everything, but planes are cut faster, and can
// be picked as such.
bool MakeFlat(const TopoDS_Face& face) {
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const GeomLib_IsPlanarSurface flat(surface, Precision::Confusion());
  if (!flat.IsPlanar()) return false;
  double u, v, end;
  // Only the lower corner is wanted; end takes both upper bounds and isn't used.
  surface->Bounds(u, end, v, end);
  gp_Pnt at;
  gp_Vec alongU, alongV;
  surface->D1(u, v, at, alongU, alongV);
  gp_Ax3 place = flat.Plan().Position();
  // A face's orientation refers to the normal of its surface. If the plane looked the other way
  // than the spline did, the face would be turned over.
  if (gp_Vec(place.Direction()).Dot(alongU ^ alongV) < 0) place.SetDirection(place.Direction().Reversed());
  BRep_Builder builder;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    // Takes away the edges' curves in the parameters of the spline, which mean nothing on the
    // plane. This has to come before the surface is replaced, since they are found by the old one.
    // On a plane the kernel can do without them.
    builder.UpdateEdge(TopoDS::Edge(edge.Current()), Handle(Geom2d_Curve)(), face, Precision::Confusion());
  }
  builder.UpdateFace(face, new Geom_Plane(place), TopLoc_Location(), Precision::Confusion());
  return true;
}

void MakeStraight(const TopoDS_Edge& edge) {
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  if (curve.IsNull()) return;
  const gp_Pnt start = curve->Value(first), end = curve->Value(last);
  const double length = start.Distance(end);
  // Also stops at closed edges, such as a full circle: start and end coincide there and give no
  // direction for a line.
  if (length < Precision::Confusion()) return;
  const gp_Lin line(start, gp_Vec(start, end));
  for (int i = 1; i < 8; ++i) {
    // Looks at the seven points between the ends that divide the range into eighths; one off the
    // line keeps the curve.
    if (line.Distance(curve->Value(first + (last - first) * i / 8)) > Precision::Confusion()) return;
  }
  BRep_Builder builder;
  builder.UpdateEdge(edge, new Geom_Line(line), TopLoc_Location(), Precision::Confusion());
  // A line's parameter is the distance from its start, so the range becomes 0 to the length,
  // whatever it was before.
  builder.Range(edge, 0, length);
}

void Simplify(const TopoDS_Shape& shape) {
  TopTools_IndexedDataMapOfShapeListOfShape faces;
  TopExp::MapShapesAndAncestors(shape, TopAbs_EDGE, TopAbs_FACE, faces);
  TopTools_IndexedMapOfShape flat;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    if (MakeFlat(TopoDS::Face(face.Current()))) flat.Add(face.Current());
  }
  for (int i = 1; i <= faces.Extent(); ++i) {
    // A curved face still holds a curve for the edge that runs by the old parameter, and a new
    // range would part the two. So one such face is enough to keep the edge as it is.
    bool betweenFlat = true;
    for (const TopoDS_Shape& face : faces(i)) betweenFlat = betweenFlat && flat.Contains(face);
    if (betweenFlat) MakeStraight(TopoDS::Edge(faces.FindKey(i)));
  }
}

// Even means equally long and perpendicular axes, relative to their size. Lengths 2, 2 and 3 give
// 9 - 4 = 5, far above 4e-9, so they are uneven. A mirrored system passes, as handedness isn't
// tested.
bool IsEven(const WrgVector3d& x, const WrgVector3d& y, const WrgVector3d& z) {
  const double square = x.dot(x);
  const double differences[] = {y.dot(y) - square, z.dot(z) - square, x.dot(y), y.dot(z), z.dot(x)};
  return std::ranges::all_of(differences, [&](double by) { return std::abs(by) <= 1e-9 * square; });
}
}  // namespace

HWxResult Stretch(const Topology& body, const WrgMatrix3d& matrix, TopologyPtr& stretched) {
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  if (IsEven(x, y, z)) return Transform(body, matrix, stretched);
  // The product is the volume of the three axes, which is 0 when the matrix flattens everything.
  // Its sign only tells of mirroring.
  if (!IsNear(origin) || !IsLength(std::abs(x.dot(y.cross(z))))) return Fail(E_BadInput, 88);
  return KernelCall([&]() -> HWxResult {
    gp_GTrsf transform;
    for (int row = 0; row < 3; ++row) {
      // The kernel counts rows and columns from 1; the fourth column is the shift.
      for (int column = 0; column < 4; ++column) transform.SetValue(row + 1, column + 1, matrix(row, column));
    }
    const auto stretch = [&](const TopoDS_Shape& shape) {
      // The last argument demands a copy of the geometry. Simplify changes shapes in place and
      // would otherwise reach those of the original body.
      const TopoDS_Shape made = BRepBuilderAPI_GTransform(shape, transform, true).Shape();  // throws when it can't
      Simplify(made);
      return made;
    };
    return Reshaped(body, stretch, stretched);
  });
}

}  // namespace zox
