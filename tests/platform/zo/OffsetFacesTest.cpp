/*
 * Offsets, replaces and rounds faces of small solids, and compares the results with computed
 * volumes or with the same solid built at its final size. A positive distance leads out of the
 * material, so it raises a top but narrows a hole. For rounded bodies, TakeBlendsAway gives the
 * sharp body and a list of blends, and BlendAgain makes fillets from such a list.
 * OffsetBlendedFaces is held to the result that fresh fillets on the changed block would give.
 */
#include "zo/offset/OffsetFaces.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>
#include <cmath>
#include <gp_Circ.hxx>

#include "Made.h"
#include "zo/cut/Sheets.h"
#include "zo/faces/Blends.h"
#include "zo/faces/ReplaceFace.h"

using namespace zox;

TEST(OffsetFaces, GoPastWhatTheyMeet) {
  TopoDS_Shape drilled = Without(Without(Block(10, 6, 4), Rod(0.8, 9, {2, 2, -1})), Rod(0.8, 9, {5, 3, -1}));
  const TopologyPtr holed = Published(1, Without(drilled, Rod(0.5, 9, {8, 4, 2.5})));
  const TopologyPtr bossed = Cut(EBoolean::Unite, Published(1, Block(10, 6, 4)), Published(2, Rod(1, 6, {5, 3, 0})));
  // The two circles cross, as their centres are only 0.534 apart, and both rods are to rise
  // together. Raised by 0.34 from a height of 2, they have 2.34 / 2 = 1.17 times the volume.
  const TopologyPtr rods = Cut(EBoolean::Unite, Published(1, Rod(0.574, 2, {4.413, 2.865, 0})),
                               Published(2, Rod(0.276, 2, {4.319, 2.339, 0})));
  // A bore with a chamfer, on a block with and without a wall of another kind
  const TopoDS_Shape bored = Without(Block(10, 6, 4), Rod(1, 9, {3, 3, -1})),
                     sink = BRepPrimAPI_MakeCone(gp_Ax2(gp_Pnt(3, 3, 3.5), gp::DZ()), 1, 1.5, 0.5).Solid(),
                     odd = BRepBuilderAPI_NurbsConvert(Rod(0.5, 9, {8, 3, -1}));
  const TopologyPtr sunk = Published(1, Without(bored, sink)), mixed = Published(1, Without(Without(bored, sink), odd));
  // Beside the rim of the plate: a boss with a hole, and a round pocket with a pin
  const TopologyPtr screwed =
      Cut(EBoolean::Subtract, Cut(EBoolean::Unite, Published(1, Block(8, 4, 1)), Published(2, Rod(0.8, 2, {4, 3, 0}))),
          Published(3, Rod(0.4, 1, {4, 3, 1.5})));
  const TopologyPtr pinned = Cut(EBoolean::Subtract, Published(1, Block(8, 4, 1)),
                                 Published(2, Without(Rod(0.8, 1, {4, 3, 0.5}), Rod(0.2, 1, {4, 3, 0.5}))));
  // The axis is at y = 3 and the side of the plate at y = 4. A radius of 1.1 reaches past that
  // line by a segment of r^2 * acos(d / r) - d * sqrt(r^2 - d^2) with d = 1, about 0.0617. The
  // pocket finds no material there, so its case leaves the segment out.
  const double past = 1.1 * 1.1 * std::acos(1 / 1.1) - std::sqrt(0.21);  // of a circle with radius 1.1, over a line
  const double volume = Measured(holed).volume;
  // 240 less two bores of 0.64 * pi * 4 and a blind one of 0.25 * pi * 1.5. The cases below build
  // on this number, so a wrong start ends the test here.
  ASSERT_NEAR(volume, 222.736948, 1e-6);
  // With the top raised by 1 the three holes get longer too, so 60 less their sections is added.
  // The wall of a hole faces its axis: -0.2 widens 0.8 to 1 and takes away 0.36 * pi * 4, while
  // 0.8 would leave a radius of 0 and is refused. The top of the chamfered block lowered by 1.5 is
  // at 2.5, below the start of the chamfer at 3.5, so only a plain bore remains.
  const struct {
    const char* name;
    TopologyPtr body;
    WrgPoint3d at;
    double distance, volume;  // 0: refused
  } cases[] = {
      {"up", holed, {1, 5, 4}, 1, volume + 60 - kPi * (0.64 * 2 + 0.25)},
      {"down", holed, {1, 5, 4}, -1, volume - 60 + kPi * (0.64 * 2 + 0.25)},
      {"a wider hole", holed, {2.8, 2, 2}, -0.2, volume - kPi * 0.36 * 4},
      {"a narrower hole", holed, {2.8, 2, 2}, 0.2, volume + kPi * 0.28 * 4},
      {"a hole closed", holed, {2.8, 2, 2}, 0.8, 0},
      {"a blind hole goes through", holed, {8, 4, 2.5}, -3, volume - kPi * 0.25 * 2.5},
      {"over a boss", bossed, {1, 5, 4}, 3, 420},
      {"a boss with a hole past the side", screwed, {3.2, 3, 1.5}, 0.3, Measured(screwed).volume + kPi * 0.57},
      {"a pocket with a pin past the side",
       pinned,
       {3.2, 3, 0.8},
       -0.3,
       Measured(pinned).volume - (kPi * 0.57 - past) / 2},
      {"two rods in one", rods, {4.4, 2.8, 2}, 0.34, Measured(rods).volume * 1.17},
      {"below a chamfer", sunk, {8, 5, 4}, -1.5, 2.5 * (60 - kPi)},
      {"a bore as wide as its chamfer", sunk, {4, 3, 1}, -0.5, 240 - 9 * kPi},
      {"wider, where the kernel can't take the chamfer away", mixed, {4, 3, 1}, -1, 0},
      {"by what is no number", holed, {1, 5, 4}, std::nan(""), 0},
      {"a hole into the next one and out at the sides", holed, {2.8, 2, 2}, -1.8, 157.400157},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const FaceDistance face{FaceAt(*test.body, test.at.x, test.at.y, test.at.z), test.distance};
    TopologyPtr moved;
    const HWxResult done = OffsetFaces(7, *test.body, {&face, 1}, moved);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!moved) continue;
    EXPECT_NEAR(Measured(moved).volume, test.volume, 1e-5);
    ExpectLinked(*moved);
  }
}

TEST(OffsetFaces, LeaveNoLidWhereTheyGoOutAtTheOtherSide) {
  const TopologyPtr drilled = Published(1, Without(Block(10, 6, 4), Rod(1, 9, {3, 3, 2})));
  // The floor arrives exactly in the underside at z = 0, where both have to open up. The seven
  // faces are the six of the block and the wall of the bore, so a lid left over would show in the
  // count.
  const FaceDistance floor{FaceAt(*drilled, 3, 3, 2), -2};
  TopologyPtr through;
  ASSERT_TRUE(OffsetFaces(7, *drilled, {&floor, 1}, through).IsOk());
  EXPECT_NEAR(Measured(through).volume, 240 - 4 * kPi, 1e-6);
  EXPECT_EQ(through->Faces().size(), 7u);
}

TEST(OffsetFaces, MakeOneHoleOfASteppedOne) {
  const TopoDS_Shape bored = Without(Block(10, 6, 4), Rod(1, 9, {3, 3, -1}));
  const TopologyPtr stepped = Published(1, Without(bored, Rod(1.5, 9, {3, 3, 3})));
  const EntityName lower = FaceAt(*stepped, 4, 3, 1), upper = FaceAt(*stepped, 4.5, 3, 3.5);
  // Either the lower wall goes out from 1 to 1.5 or the upper one comes in from 1.5 to 1. The ring
  // between them then has no width, and the two walls must become one face for the count to be
  // seven.
  for (const auto& [wall, radius] : {std::pair{FaceDistance{lower, -0.5}, 1.5}, {FaceDistance{upper, 0.5}, 1.0}}) {
    TopologyPtr plain;
    ASSERT_TRUE(OffsetFaces(7, *stepped, {&wall, 1}, plain).IsOk());
    EXPECT_NEAR(Measured(plain).volume, 240 - 4 * kPi * radius * radius, 1e-6);
    EXPECT_EQ(plain->Faces().size(), 7u);
  }
}

// One wall of a pocket would run past the other when it goes first.
TEST(OffsetFaces, MoveAPocketOverEachSide) {
  const TopologyPtr body = Published(1, Without(Block(10, 6, 4), Block(2, 2, 2, {3, 2, 2})));
  const EntityName left = FaceAt(*body, 3, 3, 3), right = FaceAt(*body, 5, 3, 3), front = FaceAt(*body, 4, 2, 3),
                   back = FaceAt(*body, 4, 4, 3);
  // The walls face each other, so opposite signs move them the same way. In the first pair the
  // left one goes from 3 to -0.5 and the right one from 5 to 1.5, which leaves 1.5 of the pocket
  // inside the block.
  const FaceDistance ways[][2] = {{{left, -3.5}, {right, 3.5}},
                                  {{left, 5.5}, {right, -5.5}},
                                  {{front, -2.5}, {back, 2.5}},
                                  {{front, 2.5}, {back, -2.5}}};
  for (const auto& way : ways) {
    TopologyPtr moved;
    ASSERT_TRUE(OffsetFaces(7, *body, way, moved).IsOk());
    EXPECT_NEAR(Measured(moved).volume, 234, 1e-6);  // 2 x 1.5 x 2 are missing
  }
}

TEST(ReplaceFace, NeighboursReachTheNewFace) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const EntityName top = FaceAt(*block, 5, 3, 4);
  const double slope = std::tan(kPi / 18);
  // The patch is only 1 by 1, far smaller than the top it replaces, so its plane has to be carried
  // on beyond its edges.
  const auto plane = [](const gp_Pnt& point, const gp_Dir& normal) -> TopoDS_Shape {
    return BRepBuilderAPI_MakeFace(gp_Pln(point, normal), 0, 1, 0, 1).Face();
  };
  const TopoDS_Shape rising = plane({0, 0, 4}, {-slope, 0, 1}), falling = plane({10, 0, 4}, {slope, 0, 1}),
                     high = plane({0, 0, 7}, gp::DZ());
  // A sheet that is smaller than the block, and bent
  BRepBuilderAPI_MakeEdge arc(gp_Circ(gp_Ax2(gp_Pnt(5, 0, -20), gp::DY()), 25), gp_Pnt(3, 0, -20 + std::sqrt(621.)),
                              gp_Pnt(7, 0, -20 + std::sqrt(621.)));
  // The arc covers x from 3 to 7 only, while the block is 10 long. It is highest at z = 5 and ends
  // at about 4.92. Its continuation is not the circle, so the volume differs from a round top and
  // has a wider tolerance.
  const TopoDS_Shape bent = BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakePrism(arc.Edge(), gp_Vec(0, 6, 0))).Shape();
  const struct {
    const char* name;
    std::vector<TopoDS_Shape> surfaces;
    double volume;  // 0: refused
    double tolerance = 1e-5;
  } cases[] = {
      {"a slanted plane", {rising}, 240 + 6 * 50 * slope},
      {"the other way round", {rising.Reversed()}, 240 + 6 * 50 * slope},
      {"higher", {high}, 420},
      {"a sphere", {BRepPrimAPI_MakeSphere(gp_Pnt(5, 3, -20), 25).Face()}, 286.306705},
      {"a spline, which goes on straight", {bent}, 292.1408, 0.02},
      {"a roof", {rising, falling}, 240 + 6 * 25 * slope},
      {"one that stands upright", {plane({5, 0, 0}, gp::DX())}, 0},
      {"one too many", {rising, high}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    std::vector<TopologyPtr> surfaces;
    for (const TopoDS_Shape& surface : test.surfaces) surfaces.push_back(Published(3 + surfaces.size(), surface));
    TopologyPtr replaced;
    const HWxResult done = ReplaceFace(7, *block, top, surfaces, replaced);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!replaced) continue;
    EXPECT_NEAR(Measured(replaced).volume, test.volume, test.tolerance);
    EXPECT_EQ(replaced->Faces().size(), 5 + surfaces.size());
    EXPECT_EQ(CountLost(*block, *replaced), 0u);
  }
}

// The top of a block whose edges are rounded moves, and is rounded again.
TEST(Blends, FollowTheirFaces) {
  const TopologyPtr all = Published(1, Rounded(Block(10, 6, 4), 0.5));
  const EntityName top = FaceAt(*all, 5, 3, 4);
  TopologyPtr sharp;
  std::vector<Blend> blends;
  ASSERT_TRUE(TakeBlendsAway(2, *all, {&top, 1}, sharp, blends).IsOk());
  // A block has 12 edges and 8 corners, and the patches at the corners count as blends too.
  EXPECT_EQ(blends.size(), 12u + 8u);
  EXPECT_NEAR(Measured(sharp).volume, 240, 1e-6);
  for (const double distance : {2.0, -2.9, -3.1}) {
    const FaceDistance move{top, distance};
    TopologyPtr moved;
    const HWxResult done = OffsetBlendedFaces(3, *all, {&move, 1}, moved);
    // The fillets at the top and the bottom need 0.5 each: a height of 1.1 still has room for
    // them, 0.9 has not.
    EXPECT_EQ(done.IsOk(), 4 + distance > 2 * 0.5) << "the fillets need room";
    if (!moved) continue;
    const double section = 60 - 0.25 * (4 - kPi);
    EXPECT_NEAR(Measured(moved).volume - Measured(all).volume, distance * section, 1e-5);
    EXPECT_EQ(CountLost(*all, *moved), 0u);
  }
}

// Two rounded edges meet in a corner from which the third one runs on sharp.
TEST(Blends, LeaveSharpEdgesBesideThem) {
  // The same block built at the final height gives the volume to compare with, so no formula for
  // the rounded corner is needed.
  const auto made = [](double height) {
    const TopologyPtr block = Published(1, Block(10, 6, height));
    const EntityName end = FaceAt(*block, 10, 3, 2), top = FaceAt(*block, 5, 3, height), side = FaceAt(*block, 5, 0, 2);
    const Blend rims[] = {{101, 0.5, end, top, {10, 3, height}}, {102, 0.5, end, side, {10, 0, 2}}};
    TopologyPtr rounded;
    EXPECT_TRUE(BlendAgain(2, *block, rims, rounded).IsOk());
    return rounded;
  };
  const TopologyPtr body = made(4);
  const FaceDistance top{FaceAt(*body, 5, 3, 4), 1};
  TopologyPtr moved;
  ASSERT_TRUE(OffsetBlendedFaces(3, *body, {&top, 1}, moved).IsOk());
  EXPECT_NEAR(Measured(moved).volume, Measured(made(5)).volume, 1e-5);
  EXPECT_EQ(moved->Faces().size(), 8u);
}

// Over the narrow fillets of the upright edges runs a wide one.
TEST(Blends, OfDifferentWidthsFollowTheirFaces) {
  const auto made = [](double length) {
    const TopologyPtr block = Published(1, Block(length, 6, 4));
    const EntityName top = FaceAt(*block, 5, 3, 4), sides[] = {FaceAt(*block, 0, 3, 2), FaceAt(*block, 5, 0, 2),
                                                               FaceAt(*block, length, 3, 2), FaceAt(*block, 5, 6, 2)};
    const WrgPoint3d corners[] = {{0, 0, 2}, {length, 0, 2}, {length, 6, 2}, {0, 6, 2}};
    std::vector<Blend> uprights;
    // Sides and corners run round the block in the same order. Corner i lies between side i and
    // the next one, and % 4 leads the last one back to the side at x = 0.
    for (std::size_t i = 0; i < 4; ++i) uprights.push_back({101 + i, 0.1, sides[i], sides[(i + 1) % 4], corners[i]});
    const Blend rim{200, 0.6, top, sides[0], {0, 3, 4}};
    TopologyPtr rounded;
    EXPECT_TRUE(BlendAgain(2, *block, uprights, rounded).IsOk());
    // The rim names faces of the plain block although the body is already rounded, so those names
    // have to outlast the first round of fillets.
    EXPECT_TRUE(BlendAgain(3, *rounded, {&rim, 1}, rounded).IsOk());
    return rounded;
  };
  const TopologyPtr body = made(10);
  const FaceDistance end{FaceAt(*body, 10, 3, 2), 1};
  TopologyPtr moved;
  ASSERT_TRUE(OffsetBlendedFaces(3, *body, {&end, 1}, moved).IsOk());
  EXPECT_NEAR(Measured(moved).volume, Measured(made(11)).volume, 1e-4);
}

// A moulded block: its sides lean by 1 in 20.
TEST(Blends, FollowFacesBetweenSidesThatLean) {
  const auto moulded = [](double height) {
    // The height runs along y. The inset grows with it, 0.15 at 3 and 0.25 at 5, so the sides stay
    // in the same planes and a block built taller is just what a raised top should give.
    const double in = height / 20;
    return Published(1, Rounded(BRepPrimAPI_MakeWedge(8, height, 5, in, in, 8 - in, 5 - in).Solid(), 0.3));
  };
  const TopologyPtr body = moulded(3);
  for (const double distance : {2.0, -0.5, -2.0}) {
    const FaceDistance top{FaceAt(*body, 4, 3, 2.5), distance};
    TopologyPtr moved;
    const HWxResult done = OffsetBlendedFaces(3, *body, {&top, 1}, moved);
    ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
    EXPECT_NEAR(Measured(moved).volume, Measured(moulded(3 + distance)).volume, 1e-5);
    EXPECT_EQ(CountLost(*body, *moved), 0u);
  }
}
