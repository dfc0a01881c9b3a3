#include "zo/body/Patience.h"

#include <dlfcn.h>

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgo_Loop.hxx>
#include <BRep_Tool.hxx>
#include <BSplSLib_Cache.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS_Builder.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <exception>
#include <limits>
#include <map>

namespace zox {
namespace {

// One is a fortieth of a microsecond, and all of them about five seconds, with a second more for forty surfaces: large
// bodies would else be refused for their size. Nearly all that succeeds takes less than a quarter.
constexpr long kPoints = 200'000'000, kPointsOfSurface = 2'000'000, kPointsOfTool = 500'000;
constexpr long kFree = 4;  // a point of a free form, while that of a plain one takes almost no time

struct Account {
  bool isOpen = false;
  long left = 0, floor = 0;
  // Surfaces with their places. Keeps them, or a new one may have the address.
  std::map<std::pair<const Geom_Surface*, int>, Handle(Geom_Surface)> known;
};
thread_local Account account;

void Take(long points) {
  if (!account.isOpen) return;
  account.left -= points;
  // What the kernel catches all the same is thrown again at the next point.
  if (account.left < account.floor && std::uncaught_exceptions() == 0) throw Patience::Gone();
}

void Meet(const TopoDS_Face& face) {
  if (!account.isOpen) return;
  TopLoc_Location place;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(face, place);  // with the place applied it is new each time
  if (surface.IsNull()) return;
  const std::pair key(surface.get(), place.HashCode(std::numeric_limits<int>::max()));
  if (account.known.try_emplace(key, surface).second) account.left += kPointsOfSurface;
}

}  // namespace

Patience::Patience(EShare share) : floor_(account.isOpen ? account.floor : -1) {
  if (!account.isOpen) account = {true, kPoints, 0, {}};
  else if (share == EShare::Half && !IsGone()) account.floor += (account.left - account.floor) / 2;
}

Patience::~Patience() {
  if (floor_ < 0) account = {};
  else account.floor = floor_;
}

bool Patience::IsGone() const { return account.left < account.floor; }

void Patience::AddFor(std::size_t tools) { account.left += kPointsOfTool * static_cast<long>(tools); }

void Patience::GiveUp() {
  account.left = std::min(account.left, account.floor - 1);
  throw Gone();
}

}  // namespace zox

// The functions below stand in for the kernel's own, since the dynamic linker finds them first. They count, and pass
// on.
namespace {

template <class Function>
Function* Next(const char* symbol) {
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, symbol));
}

}  // namespace

void GeomAdaptor_Curve::D0(const Standard_Real u, gp_Pnt& point) const {
  static const auto next =
      Next<void(const GeomAdaptor_Curve*, double, gp_Pnt&)>("_ZNK17GeomAdaptor_Curve2D0EdR6gp_Pnt");
  if (myTypeCurve >= GeomAbs_BezierCurve) zox::Take(2 * zox::kFree);
  next(this, u, point);
}

void GeomAdaptor_Curve::D1(const Standard_Real u, gp_Pnt& point, gp_Vec& along) const {
  static const auto next =
      Next<void(const GeomAdaptor_Curve*, double, gp_Pnt&, gp_Vec&)>("_ZNK17GeomAdaptor_Curve2D1EdR6gp_PntR6gp_Vec");
  if (myTypeCurve >= GeomAbs_BezierCurve) zox::Take(2 * zox::kFree);
  next(this, u, point, along);
}

void GeomAdaptor_Surface::D0(const Standard_Real u, const Standard_Real v, gp_Pnt& point) const {
  static const auto next =
      Next<void(const GeomAdaptor_Surface*, double, double, gp_Pnt&)>("_ZNK19GeomAdaptor_Surface2D0EddR6gp_Pnt");
  zox::Take(mySurfaceType >= GeomAbs_BezierSurface ? zox::kFree : 1);
  next(this, u, v, point);
}

void GeomAdaptor_Surface::D1(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV) const {
  static const auto next = Next<void(const GeomAdaptor_Surface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&)>(
      "_ZNK19GeomAdaptor_Surface2D1EddR6gp_PntR6gp_VecS3_");
  zox::Take(mySurfaceType >= GeomAbs_BezierSurface ? zox::kFree : 1);
  next(this, u, v, point, alongU, alongV);
}

void GeomAdaptor_Surface::D2(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV, gp_Vec& bendU, gp_Vec& bendV, gp_Vec& twist) const {
  static const auto next =
      Next<void(const GeomAdaptor_Surface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&)>(
          "_ZNK19GeomAdaptor_Surface2D2EddR6gp_PntR6gp_VecS3_S3_S3_S3_");
  zox::Take(mySurfaceType >= GeomAbs_BezierSurface ? zox::kFree : 1);
  next(this, u, v, point, alongU, alongV, bendU, bendV, twist);
}

// Fillets and what is offset ask the surface itself. Where its normal vanishes, the kernel looks for a direction in
// dozens of higher derivatives.
void Geom_BSplineSurface::D1(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV) const {
  static const auto next = Next<void(const Geom_BSplineSurface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&)>(
      "_ZNK19Geom_BSplineSurface2D1EddR6gp_PntR6gp_VecS3_");
  zox::Take(40 * zox::kFree);
  next(this, u, v, point, alongU, alongV);
}

void Geom_BSplineSurface::D3(const Standard_Real u, const Standard_Real v, gp_Pnt& point, gp_Vec& alongU,
                             gp_Vec& alongV, gp_Vec& bendU, gp_Vec& bendV, gp_Vec& twist, gp_Vec& thirdU,
                             gp_Vec& thirdV, gp_Vec& thirdUUV, gp_Vec& thirdUVV) const {
  static const auto next = Next<void(const Geom_BSplineSurface*, double, double, gp_Pnt&, gp_Vec&, gp_Vec&, gp_Vec&,
                                     gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&, gp_Vec&)>(
      "_ZNK19Geom_BSplineSurface2D3EddR6gp_PntR6gp_VecS3_S3_S3_S3_S3_S3_S3_S3_");
  zox::Take(32 * zox::kFree);
  next(this, u, v, point, alongU, alongV, bendU, bendV, twist, thirdU, thirdV, thirdUUV, thirdUVV);
}

gp_Vec Geom_BSplineSurface::DN(const Standard_Real u, const Standard_Real v, const Standard_Integer timesU,
                               const Standard_Integer timesV) const {
  static const auto next =
      Next<gp_Vec(const Geom_BSplineSurface*, double, double, int, int)>("_ZNK19Geom_BSplineSurface2DNEddii");
  zox::Take(8 * zox::kFree);
  return next(this, u, v, timesU, timesV);
}

gp_Vec Geom_BSplineSurface::LocalDN(const Standard_Real u, const Standard_Real v, const Standard_Integer fromU,
                                    const Standard_Integer toU, const Standard_Integer fromV,
                                    const Standard_Integer toV, const Standard_Integer timesU,
                                    const Standard_Integer timesV) const {
  static const auto next = Next<gp_Vec(const Geom_BSplineSurface*, double, double, int, int, int, int, int, int)>(
      "_ZNK19Geom_BSplineSurface7LocalDNEddiiiiii");
  zox::Take(75 * zox::kFree);
  return next(this, u, v, fromU, toU, fromV, toV, timesU, timesV);
}

void BRepAdaptor_Surface::Initialize(const TopoDS_Face& face, const Standard_Boolean restriction) {
  static const auto next = Next<void(BRepAdaptor_Surface*, const TopoDS_Face&, bool)>(
      "_ZN19BRepAdaptor_Surface10InitializeERK11TopoDS_Faceb");
  next(this, face, restriction);
  if (GetType() >= GeomAbs_BezierSurface) zox::Meet(face);
}

// The kernel goes round the edges of faces that it unites, and never comes back when it misses the first one. It notes
// each edge that it passes.
void TopoDS_Builder::Add(TopoDS_Shape& whole, const TopoDS_Shape& part) const {
  static const auto next = Next<void(const TopoDS_Builder*, TopoDS_Shape&, const TopoDS_Shape&)>(
      "_ZNK14TopoDS_Builder3AddER12TopoDS_ShapeRKS0_");
  zox::Take(10 * zox::kFree);
  next(this, whole, part);
}

// So it does with the edges that go on in each other when it rounds them. It asks for the faces beside each.
void TopExp::MapShapesAndAncestors(const TopoDS_Shape& shape, const TopAbs_ShapeEnum kind, const TopAbs_ShapeEnum above,
                                   TopTools_IndexedDataMapOfShapeListOfShape& found) {
  static const auto next =
      Next<void(const TopoDS_Shape&, TopAbs_ShapeEnum, TopAbs_ShapeEnum, TopTools_IndexedDataMapOfShapeListOfShape&)>(
          "_ZN6TopExp21MapShapesAndAncestorsERK12TopoDS_Shape16TopAbs_ShapeEnumS3_R26NCollection_IndexedDataMapIS0_"
          "16NCollection_ListIS0_E23TopTools_ShapeMapHasherE");
  const int known = found.Extent();
  next(shape, kind, above, found);
  zox::Take(8 * zox::kFree * (found.Extent() - known));
}

// What is offset may come in thousands of pieces, whose ends are compared with each other.
gp_Pnt BRep_Tool::Pnt(const TopoDS_Vertex& vertex) {
  static const auto next = Next<gp_Pnt(const TopoDS_Vertex&)>("_ZN9BRep_Tool3PntERK13TopoDS_Vertex");
  zox::Take(1);
  return next(vertex);
}

// An edge that runs along another may be cut at thousands of points. The kernel walks through them from each to each.
void BRepAlgo_Loop::CutEdge(const TopoDS_Edge& edge, const TopTools_ListOfShape& vertices,
                            TopTools_ListOfShape& parts) const {
  static const auto next =
      Next<void(const BRepAlgo_Loop*, const TopoDS_Edge&, const TopTools_ListOfShape&, TopTools_ListOfShape&)>(
          "_ZNK13BRepAlgo_Loop7CutEdgeERK11TopoDS_EdgeRK16NCollection_ListI12TopoDS_ShapeERS5_");
  const long count = vertices.Extent();
  zox::Take(count * count * count / 40);
  next(this, edge, vertices, parts);
}

// Each span of a free form has numbers of its own, which the kernel makes ready for one point or for many.
void BSplSLib_Cache::BuildCache(const Standard_Real& u, const Standard_Real& v, const TColStd_Array1OfReal& knotsU,
                                const TColStd_Array1OfReal& knotsV, const TColgp_Array2OfPnt& poles,
                                const TColStd_Array2OfReal* weights) {
  static const auto next =
      Next<void(BSplSLib_Cache*, const double&, const double&, const TColStd_Array1OfReal&, const TColStd_Array1OfReal&,
                const TColgp_Array2OfPnt&, const TColStd_Array2OfReal*)>(
          "_ZN14BSplSLib_Cache10BuildCacheERKdS1_RK18NCollection_Array1IdES5_RK18NCollection_Array2I6gp_PntEPKS6_IdE");
  zox::Take(6 * zox::kFree);
  next(this, u, v, knotsU, knotsV, poles, weights);
}

// Where two faces lie close to each other, all triangles of one are compared with all of the other. The kernel has no
// header for these comparisons.
struct IntPolyh_BoxBndTreeSelector {
  bool Accept(int one, int other);
};
bool IntPolyh_BoxBndTreeSelector::Accept(int one, int other) {
  static const auto next =
      Next<bool(IntPolyh_BoxBndTreeSelector*, int, int)>("_ZN27IntPolyh_BoxBndTreeSelector6AcceptEii");
  zox::Take(2 * zox::kFree);
  return next(this, one, other);
}

// What ends here leaves a class whose destructor counts on all faces, and would end the program.
void IntCurvesFace_ShapeIntersector::Load(const TopoDS_Shape& shape, const Standard_Real tolerance) {
  static const auto next = Next<void(IntCurvesFace_ShapeIntersector*, const TopoDS_Shape&, double)>(
      "_ZN30IntCurvesFace_ShapeIntersector4LoadERK12TopoDS_Shaped");
  try {
    next(this, shape, tolerance);
  } catch (...) {
    nbfaces = PtrIntersector.Length();
    throw;
  }
}
