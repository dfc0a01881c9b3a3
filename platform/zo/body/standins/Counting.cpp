#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgo_Loop.hxx>
#include <BRep_Tool.hxx>
#include <BSplSLib_Cache.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <Standard_Version.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS_Builder.hxx>

#include "zo/body/Patience.h"
#include "zo/body/standins/KernelsOwn.h"

// These functions count for Patience what the kernel does, and pass on.
using zox::Patience;

void GeomAdaptor_Curve::D0(const Standard_Real u, gp_Pnt& point) const {
  const auto own =
      zox::KernelsOwn<"_ZNK17GeomAdaptor_Curve2D0EdR6gp_Pnt", void(const GeomAdaptor_Curve*, double, gp_Pnt&)>::Get();
  if (myTypeCurve >= GeomAbs_BezierCurve) Patience::Take(2 * Patience::kFree);
  own(this, u, point);
}

void GeomAdaptor_Curve::D1(const Standard_Real u, gp_Pnt& point, gp_Vec& along) const {
  const auto own = zox::KernelsOwn<"_ZNK17GeomAdaptor_Curve2D1EdR6gp_PntR6gp_Vec",
                                   void(const GeomAdaptor_Curve*, double, gp_Pnt&, gp_Vec&)>::Get();
  if (myTypeCurve >= GeomAbs_BezierCurve) Patience::Take(2 * Patience::kFree);
  own(this, u, point, along);
}

void GeomAdaptor_Surface::D0(const Standard_Real u, const Standard_Real v, gp_Pnt& point) const {
  const auto own = zox::KernelsOwn<"_ZNK19GeomAdaptor_Surface2D0EddR6gp_Pnt",
                                   void(const GeomAdaptor_Surface*, double, double, gp_Pnt&)>::Get();
  Patience::Take(mySurfaceType >= GeomAbs_BezierSurface ? Patience::kFree : 1);
  own(this, u, v, point);
}

void GeomAdaptor_Surface::D1(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV) const {
  const auto own = zox::KernelsOwn<"_ZNK19GeomAdaptor_Surface2D1EddR6gp_PntR6gp_VecS3_",
                                   void(const GeomAdaptor_Surface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&)>::Get();
  Patience::Take(mySurfaceType >= GeomAbs_BezierSurface ? Patience::kFree : 1);
  own(this, u, v, point, alongU, alongV);
}

void GeomAdaptor_Surface::D2(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV, gp_Vec& bendU, gp_Vec& bendV, gp_Vec& twist) const {
  const auto own = zox::KernelsOwn<"_ZNK19GeomAdaptor_Surface2D2EddR6gp_PntR6gp_VecS3_S3_S3_S3_",
                                   void(const GeomAdaptor_Surface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&, gp_Vec&,
                                        gp_Vec&, gp_Vec&)>::Get();
  Patience::Take(mySurfaceType >= GeomAbs_BezierSurface ? Patience::kFree : 1);
  own(this, u, v, point, alongU, alongV, bendU, bendV, twist);
}

// Fillets and what is offset ask the surface itself. Where its normal vanishes, the kernel looks for a direction in
// dozens of higher derivatives.
void Geom_BSplineSurface::D1(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV) const {
  const auto own = zox::KernelsOwn<"_ZNK19Geom_BSplineSurface2D1EddR6gp_PntR6gp_VecS3_",
                                   void(const Geom_BSplineSurface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&)>::Get();
  Patience::Take(40 * Patience::kFree);
  own(this, u, v, point, alongU, alongV);
}

void Geom_BSplineSurface::D3(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV, gp_Vec& bendU, gp_Vec& bendV, gp_Vec& twist, gp_Vec& thirdU,
                             gp_Vec& thirdV, gp_Vec& thirdUUV, gp_Vec& thirdUVV) const {
  const auto own = zox::KernelsOwn<"_ZNK19Geom_BSplineSurface2D3EddR6gp_PntR6gp_VecS3_S3_S3_S3_S3_S3_S3_S3_",
                                   void(const Geom_BSplineSurface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&, gp_Vec&,
                                        gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&)>::Get();
  Patience::Take(32 * Patience::kFree);
  own(this, u, v, point, alongU, alongV, bendU, bendV, twist, thirdU, thirdV, thirdUUV, thirdUVV);
}

gp_Vec Geom_BSplineSurface::DN(const Standard_Real u, const Standard_Real v, const Standard_Integer timesU,
                               const Standard_Integer timesV) const {
  const auto own = zox::KernelsOwn<"_ZNK19Geom_BSplineSurface2DNEddii",
                                   gp_Vec(const Geom_BSplineSurface*, double, double, int, int)>::Get();
  Patience::Take(8 * Patience::kFree);
  return own(this, u, v, timesU, timesV);
}

gp_Vec Geom_BSplineSurface::LocalDN(const Standard_Real u, const Standard_Real v, const Standard_Integer fromU,
                                    const Standard_Integer toU, const Standard_Integer fromV,
                                    const Standard_Integer toV, const Standard_Integer timesU,
                                    const Standard_Integer timesV) const {
  const auto own =
      zox::KernelsOwn<"_ZNK19Geom_BSplineSurface7LocalDNEddiiiiii",
                      gp_Vec(const Geom_BSplineSurface*, double, double, int, int, int, int, int, int)>::Get();
  Patience::Take(75 * Patience::kFree);
  return own(this, u, v, fromU, toU, fromV, toV, timesU, timesV);
}

void BRepAdaptor_Surface::Initialize(const TopoDS_Face& face, const Standard_Boolean restriction) {
  const auto own = zox::KernelsOwn<"_ZN19BRepAdaptor_Surface10InitializeERK11TopoDS_Faceb",
                                   void(BRepAdaptor_Surface*, const TopoDS_Face&, bool)>::Get();
  own(this, face, restriction);
  if (GetType() >= GeomAbs_BezierSurface) Patience::Meet(face);
}

// The kernel goes round the edges of faces that it unites, and never comes back when it misses the first one. It notes
// each edge that it passes.
void TopoDS_Builder::Add(TopoDS_Shape& whole, const TopoDS_Shape& part) const {
  const auto own = zox::KernelsOwn<"_ZNK14TopoDS_Builder3AddER12TopoDS_ShapeRKS0_",
                                   void(const TopoDS_Builder*, TopoDS_Shape&, const TopoDS_Shape&)>::Get();
  Patience::Take(10 * Patience::kFree);
  own(this, whole, part);
}

// Before that it goes round them to move their curves into one range of the surface, and asks where each one ends.
void TopExp::Vertices(const TopoDS_Edge& edge, TopoDS_Vertex& first, TopoDS_Vertex& last,
                      const Standard_Boolean oriented) {
  const auto own = zox::KernelsOwn<"_ZN6TopExp8VerticesERK11TopoDS_EdgeR13TopoDS_VertexS4_b",
                                   void(const TopoDS_Edge&, TopoDS_Vertex&, TopoDS_Vertex&, bool)>::Get();
  Patience::Take(10 * Patience::kFree);
  own(edge, first, last, oriented);
}

// So it does with the edges that go on in each other when it rounds them. It asks for the faces beside each.
void TopExp::MapShapesAndAncestors(const TopoDS_Shape& shape, const TopAbs_ShapeEnum kind, const TopAbs_ShapeEnum above,
                                   TopTools_IndexedDataMapOfShapeListOfShape& found) {
  const auto own = zox::KernelsOwn<
      "_ZN6TopExp21MapShapesAndAncestorsERK12TopoDS_Shape16TopAbs_ShapeEnumS3_R26NCollection_IndexedDataMapIS0_"
      "16NCollection_ListIS0_E23TopTools_ShapeMapHasherE",
      void(const TopoDS_Shape&, TopAbs_ShapeEnum, TopAbs_ShapeEnum, TopTools_IndexedDataMapOfShapeListOfShape&)>::Get();
  const int known = found.Extent();
  own(shape, kind, above, found);
  Patience::Take(8 * Patience::kFree * (found.Extent() - known));
}

// What is offset may come in thousands of pieces, whose ends are compared with each other.
gp_Pnt BRep_Tool::Pnt(const TopoDS_Vertex& vertex) {
  const auto own = zox::KernelsOwn<"_ZN9BRep_Tool3PntERK13TopoDS_Vertex", gp_Pnt(const TopoDS_Vertex&)>::Get();
  Patience::Take(1);
  return own(vertex);
}

// An edge that runs along another may be cut at thousands of points. The kernel walks through them from each to each.
void BRepAlgo_Loop::CutEdge(const TopoDS_Edge& edge, const TopTools_ListOfShape& vertices,
                            TopTools_ListOfShape& parts) const {
  const auto own =
      zox::KernelsOwn<"_ZNK13BRepAlgo_Loop7CutEdgeERK11TopoDS_EdgeRK16NCollection_ListI12TopoDS_ShapeERS5_",
                      void(const BRepAlgo_Loop*, const TopoDS_Edge&, const TopTools_ListOfShape&,
                           TopTools_ListOfShape&)>::Get();
  const long count = vertices.Extent();
  Patience::Take(count * count * count / 40);
  own(this, edge, vertices, parts);
}

// Each span of a free form has numbers of its own, which the kernel makes ready for one point or for many.
void BSplSLib_Cache::BuildCache(const Standard_Real& u, const Standard_Real& v, const TColStd_Array1OfReal& knotsU,
                                const TColStd_Array1OfReal& knotsV, const TColgp_Array2OfPnt& poles,
                                const TColStd_Array2OfReal* weights) {
  const auto own = zox::KernelsOwn<
      "_ZN14BSplSLib_Cache10BuildCacheERKdS1_RK18NCollection_Array1IdES5_RK18NCollection_Array2I6gp_PntEPKS6_IdE",
      void(BSplSLib_Cache*, const double&, const double&, const TColStd_Array1OfReal&, const TColStd_Array1OfReal&,
           const TColgp_Array2OfPnt&, const TColStd_Array2OfReal*)>::Get();
  Patience::Take(6 * Patience::kFree);
  own(this, u, v, knotsU, knotsV, poles, weights);
}

// Where two faces lie close to each other, all triangles of one are compared with all of the other. The kernel has no
// header for these comparisons.
struct IntPolyh_BoxBndTreeSelector {
  bool Accept(int one, int other);
};
bool IntPolyh_BoxBndTreeSelector::Accept(int one, int other) {
  const auto own = zox::KernelsOwn<"_ZN27IntPolyh_BoxBndTreeSelector6AcceptEii",
                                   bool(IntPolyh_BoxBndTreeSelector*, int, int)>::Get();
  Patience::Take(2 * Patience::kFree);
  return own(this, one, other);
}

#if OCC_VERSION_HEX < 0x070800
// What ends here leaves a class whose destructor counts on all faces, and would end the program.
void IntCurvesFace_ShapeIntersector::Load(const TopoDS_Shape& shape, const Standard_Real tolerance) {
  const auto own = zox::KernelsOwn<"_ZN30IntCurvesFace_ShapeIntersector4LoadERK12TopoDS_Shaped",
                                   void(IntCurvesFace_ShapeIntersector*, const TopoDS_Shape&, double)>::Get();
  try {
    own(this, shape, tolerance);
  } catch (...) {
    nbfaces = PtrIntersector.Length();
    throw;
  }
}
#endif
