/*
 * Checks that work in the geometry kernel is given up when it takes too long, and that ordinary
 * work isn't. KernelCall runs a piece of work with limited patience, and Attempt runs a part of it
 * that may fail without ending the whole. The tests nest attempts so deeply that the innermost has
 * little patience left, then use it up by evaluating surfaces. Others run costly kernel algorithms
 * directly in a call, and the last one measures processor time without any call.
 */
#include <gtest/gtest.h>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgo_Loop.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Builder.hxx>
#include <GeomAPI_PointsToBSpline.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <IntTools_BeanFaceIntersector.hxx>
#include <IntTools_Range.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <cmath>
#include <ctime>

#include "zo/body/KernelCall.h"

using namespace zox;

namespace {

long Take(const GeomAdaptor_Surface& surface, long points) {
  gp_Pnt point;
  long taken = 0;
  // The loop has no check of its own, so within a call it can end early only from inside the
  // evaluation.
  for (; taken < points; ++taken) surface.D0(0.1, 0.1, point);
  return taken;
}

}  // namespace

// Each attempt within another has half of its patience, so the innermost one is at its end soon.
TEST(Patience, EndsAWayAndLeavesTheNextItsTurn) {
  const Handle(Geom_Surface) ball = new Geom_SphericalSurface(gp_Ax3(), 1);
  const GeomAdaptor_Surface plain(ball);
  const GeomAdaptor_Surface spline(
      GeomConvert::SurfaceToBSplineSurface(new Geom_RectangularTrimmedSurface(ball, 0.0, 1.0, 0.0, 1.0)));
  constexpr long kEndless = 1'000'000'000;
  for (const GeomAdaptor_Surface* surface : {&plain, &spline}) {
    const std::function<HWxResult(int)> attempt = [&](int depth) -> HWxResult {
      // If the evaluations ever came to their end, this would report success, so a failed attempt
      // at depth 1 shows that patience ran out.
      if (depth == 0) return Take(*surface, kEndless), HWxResult();
      // Only the innermost attempt is required to fail. Twelve are nested, so after eleven
      // halvings it has 1/2048 of the outermost one's patience.
      EXPECT_FALSE(Attempt([&] { return attempt(depth - 1); }) && depth == 1);
      // This runs in the surrounding attempt, which must still have patience left after the inner
      // one has used up its own.
      Take(*surface, 1000);  // the next way
      return {};
    };
    EXPECT_TRUE(KernelCall([&] { return attempt(12); }).IsOk());
  }
  EXPECT_EQ(Take(spline, 1000), 1000) << "outside a call nobody counts";
  EXPECT_TRUE(KernelCall([&]() -> HWxResult {
                Take(plain, 10000000);
                return {};
              }).IsOk())
      << "plain surfaces are quick";
  const TopoDS_Shape face = BRepBuilderAPI_MakeFace(gp_Pln(), 0, 1, 0, 1).Face();
  EXPECT_TRUE(KernelCall([&]() -> HWxResult {
                // This explores topology without evaluating a surface, and many small steps of
                // that kind must not add up to a refusal.
                for (int i = 0; i < 200'000; ++i) {
                  TopTools_IndexedDataMapOfShapeListOfShape beside;
                  TopExp::MapShapesAndAncestors(face, TopAbs_EDGE, TopAbs_FACE, beside);
                }
                return {};
              }).IsOk())
      << "as for a ring of 300 holes that meet";
}

// The kernel asks an offset surface itself how far a curve is from it. At a pole that takes a hundred times as long.
TEST(Patience, CountsWhatADirectionAtThePoleTakes) {
  // The patch of the ball reaches up to the pole at π / 2, where the derivative along the circles
  // vanishes and the normal that an offset needs can't be had from the first derivatives.
  const Handle(Geom_Surface) cap = GeomConvert::SurfaceToBSplineSurface(
      new Geom_RectangularTrimmedSurface(new Geom_SphericalSurface(gp_Ax3(), 1), 0.0, 1.0, 1.0, M_PI_2));
  const Handle(Geom_Surface) around = new Geom_OffsetSurface(cap, 0.1);
  const std::function<HWxResult(int)> attempt = [&](int depth) -> HWxResult {
    const bool isDone = Attempt([&]() -> HWxResult {
      if (depth > 1) return attempt(depth - 1);
      // Just 20000 evaluations have to exhaust the innermost of nine attempts, which has 1/256 of
      // the outermost one's patience. Counted like ordinary points they would weigh far too
      // little.
      for (int i = 0; i < 20000; ++i) around->Value(0.1, M_PI_2);
      return {};
    });
    // The innermost attempt must fail. The ones around it ignore that and return success, so they
    // count as done.
    EXPECT_EQ(isDone, depth > 1);
    return {};
  };
  EXPECT_TRUE(KernelCall([&] { return attempt(9); }).IsOk());
}

// The kernel asks for the surface of a face that was moved again and again, and gets a new one each time.
TEST(Patience, GivesMoreForASurfaceOnlyOnce) {
  const Handle(Geom_Surface) ball = new Geom_SphericalSurface(gp_Ax3(), 1);
  const Handle(Geom_Surface) spline =
      GeomConvert::SurfaceToBSplineSurface(new Geom_RectangularTrimmedSurface(ball, 0.0, 1.0, 0.0, 1.0));
  gp_Trsf along;
  along.SetTranslation({5, 0, 0});
  const TopoDS_Shape moved = BRepBuilderAPI_MakeFace(spline, 1e-7).Face().Moved(along);
  const std::function<HWxResult(int)> attempt = [&](int depth) -> HWxResult {
    const bool isDone = Attempt([&]() -> HWxResult {
      if (depth > 1) return attempt(depth - 1);
      // Each round makes a new adaptor for the same face. If every one brought patience of its
      // own, all 1000 rounds would go through and the innermost attempt would be done.
      for (int i = 0; i < 1000; ++i) Take(BRepAdaptor_Surface(TopoDS::Face(moved)).Surface(), 10000);
      return {};
    });
    EXPECT_EQ(isDone, depth > 1);
    return {};
  };
  EXPECT_TRUE(KernelCall([&] { return attempt(12); }).IsOk());
}

// The faces that a line may cross are made ready one by one.
TEST(Patience, MayEndWhileFacesAreMadeReady) {
  const Handle(Geom_Surface) surface = GeomConvert::SurfaceToBSplineSurface(
      new Geom_RectangularTrimmedSurface(new Geom_SphericalSurface(gp_Ax3(), 1), 0.0, 1.0, 0.0, 1.0));
  TopoDS_Compound faces;
  BRep_Builder().MakeCompound(faces);
  BRep_Builder().Add(faces, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 1, 0, 1).Face());
  BRep_Builder().Add(faces, BRepBuilderAPI_MakeFace(surface, 1e-7).Face());
  EXPECT_EQ(KernelCall([&]() -> HWxResult {
              Take(GeomAdaptor_Surface(surface), 49'000'000);
              // This loop has no exit, so the call can return only when patience ends. The
              // evaluations before it leave less to be used up here.
              for (;;) IntCurvesFace_ShapeIntersector().Load(faces, 1e-7);
            }),
            E_TooIntricate);
}

// Where an edge runs along another the kernel may find thousands of points, and walks from each to each.
TEST(Patience, EndsWithAnEdgeThatIsCutAtThousandsOfPoints) {
  const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(100, 0, 0));
  const auto cut = [&](int count) {
    TopTools_ListOfShape points, parts;
    for (int i = 1; i <= count; ++i) {
      const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex({i * 0.01, 0, 0});
      // The edge is a line from the origin along x, so its parameter equals the length, and point
      // i lies at i * 0.01. The vertex must know this parameter for the edge to be cut there.
      BRep_Builder().UpdateVertex(point, i * 0.01, edge, 1e-7);
      points.Append(point.Oriented(TopAbs_INTERNAL));
    }
    // Only the cutting is inside the call; making the points isn't counted.
    return KernelCall([&]() -> HWxResult {
      BRepAlgo_Loop().CutEdge(edge, points, parts);
      return {};
    });
  };
  EXPECT_TRUE(cut(100).IsOk());
  // Walking from each point to each takes 10,000 steps for 100 points, but 16 million for 4000.
  EXPECT_EQ(cut(4000), E_TooIntricate);
}

// The kernel compares all pieces that may meet with each other: here it would take half a minute.
TEST(Patience, LastsForAnEdgeThatIsOnlyKnownByAndLarge) {
  TColgp_Array2OfPnt places(1, 9, 1, 9);
  for (int i = 1; i <= 9; ++i) {
    for (int j = 1; j <= 9; ++j) places(i, j) = {1.0 * i, 1.0 * j, 0.3 * std::sin(0.8 * i) * std::sin(0.7 * j)};
  }
  const Handle(Geom_BSplineSurface) waves = GeomAPI_PointsToBSplineSurface(places, 3, 5, GeomAbs_C2, 1e-3).Surface();
  TColgp_Array1OfPnt row(1, 20);
  // The edge follows the surface 1.1 below it. That is about twice the tolerance of 0.56 given to
  // the edge, so many pieces look near although nothing meets.
  for (int i = 1; i <= 20; ++i) row(i) = waves->Value(0.1 + i * 0.04, 0.2 + i * 0.025).Translated({0, 0, -1.1});
  const TopoDS_Edge below = BRepBuilderAPI_MakeEdge(GeomAPI_PointsToBSpline(row).Curve());
  const TopoDS_Face face = BRepBuilderAPI_MakeFace(waves, 1e-7);
  IntTools_BeanFaceIntersector meeting(BRepAdaptor_Curve(below), BRepAdaptor_Surface(face), 0.56, 1e-7);
  const std::clock_t start = std::clock();
  meeting.Perform();
  // No call surrounds this, so nothing is counted and the processor time itself is the measure.
  EXPECT_LT(std::clock() - start, 8 * CLOCKS_PER_SEC);
  // Being quick isn't enough: the search must finish and find no common range.
  EXPECT_TRUE(meeting.IsDone() && meeting.Result().IsEmpty());
}
