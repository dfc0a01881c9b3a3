/*
 * Bends a plate of 10 x 4 x 0.5, with its top at z = 0, and checks volume, parts, face names and
 * surfaces of the result. A BendForm gives a point on the line, the direction towards the part
 * that moves, the upward normal, a radius whose sign tells up from down, and an angle. Lengths at
 * the top stay as they are, while the material below is stretched or squeezed, and the expected
 * volumes follow from this.
 */
#include "zo/details/Bend.h"

#include <BRepCheck_Analyzer.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineSurface.hxx>

#include "Made.h"

using namespace zox;

TEST(Bend, HasTheVolumeOfItsFormula) {
  const TopologyPtr plate = Published(1, Block(10, 4, 0.5, {0, 0, -0.5}));
  const TopologyPtr drilled = Cut(EBoolean::Subtract, plate, Published(2, Rod(0.5, 9, {5.5, 2, -3})));
  const gp_Ax2 toLine(gp_Pnt(4.5, 2, -3), gp::DZ(), -gp::DX());  // the seam of the hole lies on the line
  const TopologyPtr touched =
      Cut(EBoolean::Subtract, plate, Published(2, BRepPrimAPI_MakeCylinder(toLine, 0.5, 9).Solid()));
  const WrgVector3d right = WrgVector3d::kXAxis, up = WrgVector3d::kZAxis;
  const double right4 = kPi / 2;
  // The plate holds 20. Bending adds angle * width * thickness² / 2, here kPi / 2 * 4 * 0.125 =
  // kPi / 4, or takes it away when bent down. Past the end only 2 of the plate are left for radius
  // 2, so the angle is 1 and 0.5 is added. With a hole, the bent area 4 * kPi - kPi / 4 counts,
  // divided by 16. The touching hole lies wholly in the bend too, so its volume is the same.
  const struct {
    const char* name;
    TopologyPtr body;
    BendForm form;
    double volume;  // 0: refused
  } cases[] = {
      {"up", plate, {{4, 0, 0}, right, up, 2, right4}, 20 + kPi / 4},
      {"down", plate, {{4, 0, 0}, right, up, -2, right4}, 20 - kPi / 4},
      {"the other part", plate, {{4, 1, 0}, right * -1, up, 2, right4}, 20 + kPi / 4},
      {"past the end", plate, {{8, 0, 0}, right, up, 2, right4}, 20 + 0.25 * 2 * 4 * 0.25},
      {"all beyond the line", plate, {{0, 0, 0}, right, up, 2, right4}, 20 + kPi / 4},
      {"all beyond the line, across", plate, {{5, 0, 0}, WrgVector3d::kYAxis, up, 2, right4}, 20 + 2.5 * kPi / 4},
      {"rolled up", plate, {{0, 0, 0}, right, up, 10 / (1.9 * kPi), 1.9 * kPi}, 20 + 0.95 * kPi},
      {"with a hole", drilled, {{4, 0, 0}, right, up, 2, right4}, 0.5 * (40 - kPi / 4) * 1 + (4 * kPi - kPi / 4) / 16},
      {"with a hole that touches the line", touched, {{4, 0, 0}, right, up, 2, right4}, 20.343612},
      {"thicker than the radius", plate, {{4, 0, 0}, right, up, -0.4, right4}, 0},
      {"into itself", plate, {{2, 0, 0}, right, up, 0.6, kPi * 1.4}, 0},
      {"beside the body", plate, {{14, 0, 0}, right, up, 2, right4}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr bent;
    const HWxResult done = Bend(7, *test.body, test.form, bent);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line() << ' ' << std::hex << done.Code();
    // A refused bend leaves no body to measure.
    if (!bent) continue;
    EXPECT_TRUE(bent->IsSolid());
    EXPECT_NEAR(Measured(bent).volume, test.volume, 1e-5);
    ExpectLinked(*bent);
  }
}

// Two holes that touch each other and the rim leave a piece between them that hangs on by three lines.
TEST(Bend, LeavesPartsThatTouchByThemselves) {
  TopologyPtr plate = Published(1, Block(10, 4, 0.5, {0, 0, -0.5}));
  // Both holes have radius 0.5 and their centres at y = 0.5, so they touch each other at x = 5.5
  // and the rim at x = 5 and 6.
  for (const double x : {5.0, 6.0}) plate = Cut(EBoolean::Subtract, plate, Published(2, Rod(0.5, 9, {x, 0.5, -3})));
  TopologyPtr bent;
  ASSERT_TRUE(Bend(7, *plate, {{4, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, 2, kPi / 2}, bent).IsOk());
  // The piece between the holes has no face in common with the rest, so it counts as a lump of its
  // own.
  EXPECT_EQ(bent->Lumps().size(), 2u);
  EXPECT_TRUE(BRepCheck_Analyzer(bent->Kernel().shape).IsValid());
}

TEST(Bend, FacesKeepTheirNames) {
  const TopologyPtr plate =
      Cut(EBoolean::Subtract, Published(1, Block(10, 4, 0.5, {0, 0, -0.5})), Published(2, Rod(0.5, 9, {5.5, 2, -3})));
  TopologyPtr bent[2];
  for (const int i : {0, 1}) {
    // The first bend has radius 2 and a quarter turn, the second starts 0.5 further on with radius
    // 3 and a third of kPi. Both take up a length of kPi and hold the whole hole, so the same
    // faces arise in other places and sizes.
    const BendForm form{{4.0 + 0.5 * i, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, 2.0 + i, kPi / (2 + i)};
    ASSERT_TRUE(Bend(7, *plate, form, bent[i]).IsOk());
  }
  EXPECT_EQ(CountLost(*bent[0], *bent[1]), 0u);
}

// Each later cut would take half a minute with a surface that is as fine both ways.
TEST(Bend, WallsOfHolesStayStraightOneWay) {
  const TopologyPtr plate =
      Cut(EBoolean::Subtract, Published(1, Block(10, 4, 0.5, {0, 0, -0.5})), Published(2, Rod(0.5, 9, {5.5, 2, -3})));
  TopologyPtr bent;
  ASSERT_TRUE(Bend(7, *plate, {{4, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, 2, kPi / 2}, bent).IsOk());
  int walls = 0;
  for (std::size_t i = 0; i < bent->Faces().size(); ++i) {
    // The cast gives null for planes, cylinders and other surfaces that are not B-splines.
    const auto surface = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(bent->Kernel().faces[i]));
    if (surface.IsNull()) continue;
    ++walls;
    // Either direction may be the straight one, so the smaller number counts.
    EXPECT_LT(std::min(surface->NbUPoles(), surface->NbVPoles()), 10);
  }
  // Without this the test would pass if no B-spline were found at all.
  EXPECT_GT(walls, 0);
}
