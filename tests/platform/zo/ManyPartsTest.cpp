#include <gtest/gtest.h>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <cmath>

#include "Shapes.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"

using namespace zox;

// Where the kernel has its own functions for large bodies replaced, these give what it would have given.

// Expects that the curves of edges in the parameters of plane faces run along them, and that the bounds of the faces go
// just as far.
static void ExpectFlatCurves(const TopoDS_Shape& shape) {
  for (TopExp_Explorer it(shape, TopAbs_FACE); it.More(); it.Next()) {
    const TopoDS_Face& face = TopoDS::Face(it.Current());
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    if (!surface->IsKind("Geom_Plane")) continue;
    double low[2] = {1e9, 1e9}, high[2] = {-1e9, -1e9}, u0, u1, v0, v1;
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
      double first, last, from, to;
      TopLoc_Location place;
      const Handle(Geom_Surface) own = BRep_Tool::Surface(face, place);
      const TopoDS_Edge& one = TopoDS::Edge(edge.Current());
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(one, first, last);
      const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnPlane(one, own, place, from, to);
      ASSERT_FALSE(flat.IsNull());
      for (int i = 0; i <= 360; ++i) {
        const gp_Pnt2d at = flat->Value(from + (to - from) * i / 360);
        EXPECT_LT(surface->Value(at.X(), at.Y()).Distance(curve->Value(first + (last - first) * i / 360)), 1e-9);
        for (const int axis : {0, 1}) {
          low[axis] = std::min(low[axis], at.Coord(axis + 1));
          high[axis] = std::max(high[axis], at.Coord(axis + 1));
        }
      }
    }
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    EXPECT_LT(std::abs(u0 - low[0]) + std::abs(v0 - low[1]) + std::abs(u1 - high[0]) + std::abs(v1 - high[1]), 1e-2);
  }
}

TEST(ManyParts, HaveTheCurvesOfTheirPlaneFaces) {
  gp_Trsf move, turn, mirror;
  move.SetTranslation({3, -2, 7});
  turn.SetRotation(gp_Ax1({1, 2, 3}, {1, 1, 0.3}), 0.7);
  mirror.SetMirror(gp_Ax2({5, 1, 0}, {1, 0.2, 0}));
  const TopoDS_Shape hole = BRepPrimAPI_MakeCylinder(Axis(5, 5, -1, 0, 0, 1), 2, 20).Solid();
  const TopoDS_Shape notch = BRepPrimAPI_MakeCylinder(Axis(10, 5, -1, 0, 0, 1), 2, 20).Solid();
  const TopoDS_Shape shape = Without(Without(Box(), hole), notch);
  for (const gp_Trsf& place : {gp_Trsf(), move, turn, mirror, mirror * turn}) {
    ExpectFlatCurves(shape.Moved(place, false));
    // The kernel may keep the places of edges and of their face apart.
    const TopoDS_Shape moved = Without(Box().Moved(move), BRepPrimAPI_MakeBox(5, 5, 5).Solid().Moved(move));
    ExpectFlatCurves(moved.Moved(place, false));
  }
}

// A bar with a row of cubes that lie within it, poke out of it, or stand beside it
TEST(ManyParts, AreCutAndUnitedAtOnce) {
  constexpr int kEach = 20;
  TopologyPtr bar;
  ASSERT_TRUE(MakeCuboid(1, 300, 10, 10, bar, {150, 0, 0}).IsOk());
  std::vector<TopologyPtr> cubes;
  for (int i = 0; i < 3 * kEach; ++i) {
    const double height = i % 3 == 0 ? 0 : i % 3 == 1 ? 5 : 20;
    ASSERT_TRUE(MakeCuboid(2 + i, 2, 2, 2, cubes.emplace_back(), {5.0 * i + 2, 0, height}).IsOk());
  }
  const struct {
    EBoolean operation;
    double volume;
    std::size_t faces, lumps;
  } cases[] = {{EBoolean::Subtract, 30000 - kEach * (8 + 4), 6 + kEach * (6 + 5), 1},
               {EBoolean::Unite, 30000 + kEach * (4 + 8), 6 + kEach * (5 + 6), 1 + kEach},
               {EBoolean::Intersect, kEach * (8 + 4), kEach * (6 + 6), 2 * kEach}};
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    TopologyPtr made;
    Measures measures;
    ASSERT_TRUE(Combine(100, test.operation, *bar, cubes, made).IsOk());
    ASSERT_TRUE(Measure(*made, measures).IsOk());
    EXPECT_NEAR(measures.volume, test.volume, 1e-6);
    EXPECT_EQ(made->Faces().size(), test.faces);
    EXPECT_EQ(made->Lumps().size(), test.lumps);
  }
}
