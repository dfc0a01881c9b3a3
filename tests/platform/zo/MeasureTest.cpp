#include <BRepBuilderAPI_MakeFace.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_ToroidalSurface.hxx>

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
