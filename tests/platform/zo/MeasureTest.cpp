#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "Made.h"
#include "zo/body/ExactBox.h"
#include "zo/body/Moments.h"

using namespace zox;

// The hole takes off the integral of 2 * sqrt(9 - x * x) over its disc.
TEST(Measure, IsRightWhereCylindersCross) {
  const TopoDS_Shape crossed = Without(Rod(3, 10), BRepPrimAPI_MakeCylinder(Axis(0, -5, 5, 0, 1, 0), 2.9, 10));
  gp_Trsf away;
  away.SetTranslation({0, 1e4, 0});
  EXPECT_NEAR(VolumeIn(crossed), 146.11685946, 1e-6);
  EXPECT_NEAR(VolumeIn(crossed.Moved(away)), 146.11685946, 1e-6);
}

// One of the holes parts the seam of the ring, the other one does not.
TEST(Measure, IsRightWhereARingIsDrilled) {
  const TopologyPtr ring = Published(1, BRepPrimAPI_MakeTorus(10, 3).Solid()),
                    drill = Published(2, BRepPrimAPI_MakeCylinder(Axis(0, 0, 0, 0, 1, 0), 1, 20).Solid());
  TopologyPtr drilled;
  ASSERT_TRUE(Combine(3, EBoolean::Subtract, *ring, {&drill, 1}, drilled).IsOk());
  EXPECT_NEAR(VolumeIn(drilled->Kernel().shape), 1757.919080577, 1e-6);
}

// Fillets and files may leave edges that end a little before their vertices.
TEST(Measure, IsRightWhereEdgesStopShort) {
  const struct {
    TopoDS_Shape shape;
    double volume, area;
  } cases[] = {{Box(), 1000, 600}, {Rod(), 500 * kPi, 250 * kPi}};
  for (const auto& test : cases) {
    constexpr double kShort = 1e-4;
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(test.shape, TopAbs_EDGE, edges);
    for (int i = 1; i <= edges.Extent(); ++i) {
      const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
      double first, last;
      BRep_Tool::Range(edge, first, last);
      BRep_Builder().Range(edge, first + kShort, last - kShort);
    }
    EXPECT_NEAR(VolumeIn(test.shape), test.volume, 1e-6);
    EXPECT_NEAR(AreaOf(test.shape), test.area, 1e-6);
  }
}

// The walls of what is hollow are such surfaces.
TEST(Measure, IsRightBesideASpline) {
  const Handle(Geom_Surface) ring =
      GeomConvert::SurfaceToBSplineSurface(new Geom_ToroidalSurface(gp_Ax3(gp::Origin(), gp::DY()), 10, 2));
  const TopoDS_Face wider = BRepBuilderAPI_MakeFace(new Geom_OffsetSurface(ring, 3), 1e-7).Face();
  EXPECT_NEAR(AreaOf(wider), 200 * kPi * kPi, 1e-5);
  EXPECT_NEAR(VolumeIn(wider), 500 * kPi * kPi, 1e-5);
  const BBox box = BoxOf(wider);
  EXPECT_LT(box.Min().distanceTo({-15, -5, -15}), 1e-6);
  EXPECT_LT(box.Max().distanceTo({15, 5, 15}), 1e-6);
}
