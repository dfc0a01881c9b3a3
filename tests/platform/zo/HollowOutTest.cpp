/*
 * Checks the hollowing of solid bodies, and the offset, thicken, loft and round operations it
 * builds on, by measuring the results. A test builds a body, picks the faces to open through a
 * point on them, runs the operation and compares the volume with a formula or with a second body
 * made independently. Other checks cover the count of shells and faces, faces of the body that
 * went missing, and ExpectLinked on the result. Bodies are passed on as TopologyPtr, which an
 * operation fills or replaces. For some hard bodies a refusal is accepted in place of a right
 * result, and for others a refusal is demanded.
 */
#include "zo/offset/HollowOut.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <functional>
#include <numeric>

#include "Made.h"
#include "Spring.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Inside.h"
#include "zo/body/Moments.h"
#include "zo/details/Hole.h"
#include "zo/edges/Chamfer.h"
#include "zo/edges/Fillet.h"
#include "zo/faces/HollowRounded.h"
#include "zo/loft/Loft.h"
#include "zo/offset/MayMoveSplines.h"
#include "zo/offset/OffsetBody.h"
#include "zo/offset/Thicken.h"
#include "zo/offset/WallsBetween.h"
#include "zo/offset/skins/Breaks.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

// Uses EXPECT, since ASSERT needs a function that returns nothing. If the wire can't be made, the
// failure is recorded and the caller goes on with whatever `made` holds.
static TopologyPtr WireAt(const std::vector<PlaneCurve>& curves, double height) {
  TopologyPtr made;
  EXPECT_TRUE(MakeWire(7, curves, WrgMatrix3d::translation({0, 0, height}), made).IsOk());
  return made;
}

// Rounds all edges whose lowest and highest points are like this.
static void RoundEdges(TopologyPtr& body, double radius, const std::function<bool(double low, double high)>& isIt) {
  // The edges are gathered by index from the body as it is now, so they have to be complete before
  // Fillet replaces the body.
  FilletEdges round{{}, radius};
  for (std::uint32_t edge = 0; edge < body->Edges().size(); ++edge) {
    const auto around = BoxOf(*body, EntityKind::Edge, edge);
    if (isIt(around.Min().z, around.Max().z)) round.edges.push_back(edge);
  }
  // The feature name depends on the radius, so several calls on one body need different radii to
  // keep their names apart: 0.2 gives 22 and 0.3 gives 32. A failing ASSERT leaves only this
  // helper, and the test that called it goes on with the body it has.
  ASSERT_TRUE(Fillet(2 + static_cast<FeatureName>(radius * 100), *body, {&round, 1}, body).IsOk());
}

TEST(HollowOut, LeavesTheWalls) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const EntityName top = FaceAt(*block, 5, 3, 4), floor = FaceAt(*block, 5, 3, 0), end = FaceAt(*block, 10, 3, 2);
  // The second block stands apart at x = 20, so the union stays two lumps with 240 + 8 = 248 in
  // volume. Only the first has an open top, so the walls have three shells: one for the open lump,
  // two for the closed one.
  const TopologyPtr two = Cut(EBoolean::Unite, block, Published(2, Block(2, 2, 2, {20, 0, 0})));
  const TopologyPtr ball = Published(1, BRepPrimAPI_MakeSphere(2).Solid());
  // The slot runs from x = 4 to 6 above z = 2 and takes away 2 * 6 * 2 = 24, which leaves 216.
  // Walls of 1.2 outside fill its width of 2 from both sides. Of the two tops only the left one is
  // open, so the right one gets a layer of 1.2 that is 4 + 2 * 1.2 = 6.4 wide.
  const TopologyPtr notched = Published(1, Without(Block(10, 6, 4), Block(2, 9, 3, {4, -1, 2})));
  const TopologyPtr rounded = Published(1, Rounded(Block(10, 6, 4), 1));
  // The hole is in the middle of a block 1 wide. With walls of 0.16 the one round it reaches to
  // 0.5 - 0.25 - 0.16 = 0.09 from the side, so it runs into the side walls, which are 0.16 thick.
  const HolePlace below{{0.5, 1, 0}, {0, 0, 1}, 1};
  TopologyPtr drilled;
  ASSERT_TRUE(
      DrillHoles(2, *Published(1, Block(1, 2, 1)), {.radius = 0.25, .depth = 0.5}, {&below, 1}, nullptr, drilled)
          .IsOk());
  TopologyPtr pointed;
  const HolePlace above{{1, 1.5, 2}, {0, 0, -1}, 1};
  ASSERT_TRUE(DrillHoles(2, *Published(1, Block(4, 3, 2)), {.radius = 0.2, .depth = 0.3, .tip = kPi / 2}, {&above, 1},
                         nullptr, pointed)
                  .IsOk());
  const auto drill = [](double grown, double from) {  // that much wider, below this depth
    // The tip has a right angle, so its cone is as high as the radius, and the point lies at 0.3 +
    // 0.2 = 0.5. When both flanks of such a cone move by `grown`, the point moves by that times
    // the root of 2.
    const double radius = 0.2 + grown, tip = 0.5 + grown * std::sqrt(2);
    // A cylinder of length tip - from - radius and a cone of height radius add up to this, as the
    // cone counts for a third of its height. For drill(0, 0) that is pi * 0.04 * (0.5 - 0.1333),
    // about 0.046.
    return kPi * radius * radius * (tip - from - radius * 2 / 3);
  };
  // The volumes are the difference of two boxes. With walls of 0.2 inside and an open top, the
  // hollow is 0.4 shorter each way but only 0.2 lower: 240 - 9.6 * 5.6 * 3.8 = 35.712. With no
  // open face the hollow is a shell of its own, so there are two.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<EntityName> removed;
    double thickness;
    // These replace the common thickness for single faces: with 1 for the floor the hollow is 4 -
    // 1 = 3 high, while the sides keep their 0.2.
    std::vector<FaceDistance> own;
    EWallSide side;
    double volume;                 // 0: refused
    std::size_t shells, lost = 0;  // faces of the body that are gone as a whole
  } cases[] = {
      {"inside", block, {top}, 0.2, {}, EWallSide::Inside, 240 - 9.6 * 5.6 * 3.8, 1},
      {"outside", block, {top}, 0.2, {}, EWallSide::Outside, 10.4 * 6.4 * 4.2 - 240, 1},
      {"both", block, {top}, 0.2, {}, EWallSide::Both, 10.2 * 6.2 * 4.1 - 9.8 * 5.8 * 3.9, 1},
      {"a floor of 1", block, {top}, 0.2, {{floor, 1}}, EWallSide::Inside, 240 - 9.6 * 5.6 * 3, 1},
      {"two open faces", block, {top, end}, 0.2, {}, EWallSide::Inside, 240 - 9.8 * 5.6 * 3.8, 1},
      {"closed", block, {}, 0.2, {}, EWallSide::Inside, 240 - 9.6 * 5.6 * 3.6, 2},
      {"smooth all round", rounded, {FaceAt(*rounded, 5, 3, 4)}, 0.2, {}, EWallSide::Inside, 33.877757, 1, 1},
      {"round a hole", drilled, {FaceAt(*drilled, 0.1, 0.1, 1)}, 0.16, {}, EWallSide::Inside, 1.184481, 1},
      {"round the tip of a drilled hole",
       pointed,
       {FaceAt(*pointed, 1, 1.5, 0)},
       0.2,
       {},
       EWallSide::Inside,
       24 - drill(0, 0) - 3.6 * 2.6 * 1.8 + drill(0.2, 0.2),
       1},
      {"on both sides of it",
       pointed,
       {},
       0.2,
       {},
       EWallSide::Both,
       4.2 * 3.2 * 2.2 - drill(-0.1, -0.1) - 3.8 * 2.8 * 1.8 + drill(0.1, 0.1),
       2},
      {"two lumps", two, {top}, 0.2, {}, EWallSide::Inside, 248 - 9.6 * 5.6 * 3.8 - 1.6 * 1.6 * 1.6, 3},
      {"a ball", ball, {}, 0.2, {}, EWallSide::Inside, kPi * 4 / 3 * (8 - 1.8 * 1.8 * 1.8), 2},
      {"round a ball", ball, {}, 0.2, {}, EWallSide::Outside, kPi * 4 / 3 * (2.2 * 2.2 * 2.2 - 8), 2},
      {"a whole ball", ball, {}, 2, {}, EWallSide::Inside, 0, 0},
      {"half the body", block, {}, 2, {}, EWallSide::Inside, 0, 0},
      {"more than the body", block, {top}, 5, {}, EWallSide::Inside, 0, 0},
      {"a slot that closes, with tops of two heights",
       notched,
       {FaceAt(*notched, 1, 3, 4)},
       1.2,
       {},
       EWallSide::Outside,
       12.4 * 8.4 * 5.2 + 6.4 * 8.4 * 1.2 - 216,
       1,
       2},
      {"walls that pass each other both ways", block, {top, floor}, 5.5, {}, EWallSide::Inside, 0, 0},
      {"no thickness", block, {top}, 0, {}, EWallSide::Inside, 0, 0},
      {"what a difference of equal lengths leaves", block, {top}, 5e-17, {}, EWallSide::Inside, 0, 0},
      {"a strange face", block, {7}, 0.2, {}, EWallSide::Inside, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr walls, thicker;
    const auto hollow = [&](double thickness, TopologyPtr& made) {
      return HollowOut(7, *test.body, test.removed, thickness, test.own, test.side, made);
    };
    // On a refusal `walls` has to stay null, because the loop uses that to skip the measurements.
    const HWxResult made = hollow(test.thickness, walls);
    // A volume of 0 in the table stands for a refusal, so success and a positive volume have to go
    // together.
    EXPECT_EQ(made.IsOk(), test.volume > 0) << made.Source() << ' ' << made.Line();
    if (!walls) continue;
    EXPECT_NEAR(Measured(walls).volume, test.volume, 1e-6);
    EXPECT_EQ(walls->Shells().size(), test.shells);
    EXPECT_EQ(CountLost(*test.body, *walls), test.lost);
    ExpectLinked(*walls);
    // Every body that can be hollowed must also take walls half as thick again, and no face of the
    // thinner walls may be lost there. What refers to a face thus outlives a change of the
    // thickness.
    ASSERT_TRUE(hollow(test.thickness * 1.5, thicker).IsOk());
    EXPECT_EQ(CountLost(*walls, *thicker), 0u);
  }
}

// Round walls that meet another face along two edges, walls as thick as a round, and bodies that run through each
// other.
TEST(HollowOut, FollowsRoundFacesRoundTheirNeighbours) {
  // This is the sector less the triangle in it, and needs `at` to be no more than the radius. For
  // segment(1, 0.5) it is 1.0472 - 0.4330 = 0.6142.
  const auto segment = [](double radius, double at) {  // of a disc, beyond a line at this distance
    return radius * radius * std::acos(at / radius) - at * std::sqrt(radius * radius - at * at);
  };
  // The flat takes the segment away only between `from` and `high`, so below `from` the rod is
  // whole. Moving all five numbers by the thickness gives the other side of the walls.
  const auto shaft = [&](double radius, double low, double high, double from, double at) {  // with a flat above `from`
    return kPi * radius * radius * (high - low) - segment(radius, at) * (high - from);
  };
  // At each y across both rods the section is a rectangle, 2 * sqrt(other² - y²) by 2 *
  // sqrt(radius² - y²). `other` must be the smaller radius, or the root turns negative.
  const auto shared = [](double radius, double other) {  // by two rods that cross
    double volume = 0;
    constexpr int kSteps = 64;
    // With y = other * sin(a) the integrand is smooth and repeats after half a turn, so plain
    // equal steps converge very fast and 64 of them are ample for the tolerance of 1e-5.
    for (int i = 0; i < kSteps; ++i) {
      const double a = kPi * i / kSteps, y = other * std::sin(a);
      volume += 4 * std::pow(other * std::cos(a), 2) * std::sqrt(radius * radius - y * y) * kPi / kSteps;
    }
    return volume;
  };
  // The rod lies along x at half the height of the upright rods and ends at x = 5. From -5 it goes
  // right through one, from 0 it is a branch on one side.
  const auto across = [](double from) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2({from, 0, 4}, gp::DX()), 1, 5 - from).Solid();
  };
  // The hollow has a radius of 2.9, and the lining of the bore is a rod of radius 1.1 left
  // standing across it. Hence shared(3, 1) is taken off the body, and shared(2.9, 1.1) is added to
  // the walls.
  const TopologyPtr bored = Published(1, Without(Rod(3, 8), across(-5)));
  // The branch starts on the axis, so only half of what two crossing rods share is counted twice.
  // Its end is the open face: the hollow of the branch keeps the full length of 5, while the
  // upright one shrinks to 7.8.
  const TopologyPtr tee = Cut(EBoolean::Unite, Published(1, Rod(2, 8)), Published(2, across(0)));
  const TopologyPtr flat = Published(1, Without(Rod(3, 3), Block(9, 18, 9, {1, -9, 2})));
  // The pin is centred on the side y = 2, so half of it sticks out, with a volume of pi / 2. Its
  // hollow of radius 0.9 starts at y = 1.9, so the area is a half disc and a strip 0.1 wide, which
  // is where the arc sine comes from.
  const TopologyPtr tray =
      Cut(EBoolean::Unite, Published(1, Block(6, 4, 3, {-3, -2, 0})), Published(2, Rod(1, 1, {0, 2, 0})));
  // Walls of 0.3 leave a radius of 0.05 in the ear, centred 0.3 beyond the inner side of the tray,
  // so the two don't meet. Arcs of 0.3 about the edges at x = -0.35 and 0.35 join them and leave a
  // neck of 0.7 - 0.6 = 0.1 between them.
  const TopologyPtr ear =
      Cut(EBoolean::Unite, Published(1, Block(6, 4, 3, {-3, -2, 0})), Published(2, Rod(0.35, 3, {0, -2, 0})));
  // The axes are 1 apart, so each pin ends at the plane halfway, and the section is twice a disc
  // without the segment beyond 0.5. That plane doesn't move with the walls, so the hollow uses
  // segment(0.9, 0.5).
  const TopologyPtr pins = Cut(EBoolean::Unite, Published(1, Rod(1, 3)), Published(2, Rod(1, 3, {1, 0, 0})));
  const TopoDS_Shape box = Block(6, 6, 4);
  BRepFilletAPI_MakeFillet fillet(box);
  for (TopExp_Explorer edge(box, TopAbs_EDGE); edge.More(); edge.Next()) {
    const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
    // Line() throws for a curve that is not straight, but a box has straight edges only.
    // IsParallel accepts both directions, so all four upright edges are found.
    if (line.Line().Direction().IsParallel(gp::DZ(), 1e-6)) fillet.Add(0.2, TopoDS::Edge(edge.Current()));
  }
  const TopologyPtr rounded = Published(1, fillet.Shape());
  const TopologyPtr softened = Published(1, Rounded(box, 0.1)), button = Published(1, Rounded(Rod(3, 4), 0.1));
  // Four rounded corners together take (4 - pi) * radius² from a section, here with 0.2² = 0.04.
  // The other side of walls that are just as thick has sharp corners, hence the plain 5.6 * 5.6
  // there.
  const double whole = shaft(3, 0, 3, 2, 1), corners = (4 - kPi) * 0.04;
  const struct {
    const char* name;
    TopologyPtr body;
    WrgPoint3d open;
    double thickness;
    EWallSide side;
    double volume;
  } cases[] = {
      {"inside a shaft with a flat", flat, {-1.5, 0, 3}, 0.1, EWallSide::Inside, whole - shaft(2.9, 0.1, 3, 1.9, 0.9)},
      {"round it", flat, {-1.5, 0, 3}, 0.1, EWallSide::Outside, shaft(3.1, -0.1, 3, 2.1, 1.1) - whole},
      {"a tray with half a pin at its side",
       tray,
       {-2, -1, 3},
       0.1,
       EWallSide::Inside,
       72 + kPi / 2 - 5.8 * 3.8 * 2.9 - 0.8 * (kPi * 0.81 / 2 + 0.1 * std::sqrt(0.8) + 0.81 * std::asin(1. / 9))},
      {"a wall nearly as thick as the ear at its side",
       ear,
       {-2, -1, 3},
       0.3,
       EWallSide::Inside,
       72 + 3 * kPi * 0.35 * 0.35 / 2 - 2.7 * (5.4 * 3.4 + 2 * 0.35 * 0.3 + kPi / 2 * (0.05 * 0.05 - 0.3 * 0.3))},
      {"two pins in one",
       pins,
       {-0.5, 0, 3},
       0.1,
       EWallSide::Inside,
       3 * 2 * (kPi - segment(1, 0.5)) - 2.9 * 2 * (kPi * 0.81 - segment(0.9, 0.5))},
      {"a rod with a bore across",
       bored,
       {0, 0, 8},
       0.1,
       EWallSide::Inside,
       kPi * (9 * 8 - 8.41 * 7.9) - shared(3, 1) + shared(2.9, 1.1)},
      {"a tee",
       tee,
       {5, 0, 4},
       0.1,
       EWallSide::Inside,
       kPi * (4 * 8 + 5 - 3.61 * 7.8 - 0.81 * 5) - (shared(2, 1) - shared(1.9, 0.9)) / 2},
      {"a wall as thick as the rounds",
       rounded,
       {3, 3, 4},
       0.2,
       EWallSide::Inside,
       144 - corners * 4 - 5.6 * 5.6 * 3.8},
      {"a wall thicker than the rounds about the opening",
       softened,
       {3, 3, 4},
       0.2,
       EWallSide::Inside,
       Measured(softened).volume - 5.6 * 5.6 * 3.8},
      {"the same in a rod", button, {0, 0, 4}, 0.2, EWallSide::Inside, Measured(button).volume - kPi * 2.8 * 2.8 * 3.8},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // The table gives a point on the face, since the names of faces are known only once the body
    // is made.
    const EntityName open = FaceAt(*test.body, test.open.x, test.open.y, test.open.z);
    TopologyPtr walls;
    const HWxResult made = HollowOut(7, *test.body, {&open, 1}, test.thickness, {}, test.side, walls);
    ASSERT_TRUE(made.IsOk()) << made.Source() << ' ' << made.Line();
    EXPECT_NEAR(Measured(walls).volume, test.volume, 1e-5);
    EXPECT_EQ(CountLost(*test.body, *walls), 0u);
    ExpectLinked(*walls);
  }
}

// The other side of the walls is such a housing itself, larger or smaller all round.
TEST(HollowOut, TakesEarsAlongThatStandOnARoundedEdge) {
  const struct {
    const char* name;
    // In the third case the round of the corner reaches x = 0.9 and the ear starts at 1.62 - 0.63
    // = 0.99. Grown by 0.2 the round still reaches 1.1 - 0.2 = 0.9, but the ear starts at 0.79 and
    // so runs into it.
    double ear, at, upright, low, growth;
  } cases[] = {
      {"the rounded edge goes on behind the ear", 0.48, 3, 0.6, 0.47, -0.1},
      {"the wall is thicker than the ear", 0.25, 3, 0.7, 0.6, -0.3},
      {"the ear outgrows the rounded corner", 0.63, 1.62, 0.9, 0.35, 0.2},
  };
  for (const auto& [name, ear, at, upright, low, growth] : cases) {
    SCOPED_TRACE(name);
    // Makes the housing from scratch with all sides and the bottom moved out by `more`, or in if
    // it is negative. The top stays at z = 3 because it is the open face. All radii grow by the
    // same amount, as those of parallel faces do.
    const auto housing = [&](double more) {
      TopologyPtr body = Published(1, Block(6 + 2 * more, 5 + 2 * more, 3 + more, {-more, -more, -more}));
      // Upright edges are at least 2.7 high even in the smallest housing, so 2.5 tells them from
      // the others. They are rounded before the bottom, so that the bottom round can follow the
      // curved corners.
      RoundEdges(body, upright + more, [&](double from, double to) { return to - from > 2.5; });
      RoundEdges(body, low + more, [&](double, double to) { return to < 1e-6 - more; });
      // With walls of 0.3 an ear of 0.25 has nothing left on the other side, and a rod can't have
      // a negative radius.
      if (ear + more <= 0) return body;
      return Cut(EBoolean::Unite, body, Published(4, Rod(ear + more, 3 + more, {at, 0, -more})));
    };
    const TopologyPtr body = housing(0);
    const EntityName open = FaceAt(*body, 3, 3, 3);
    TopologyPtr walls;
    const EWallSide side = growth < 0 ? EWallSide::Inside : EWallSide::Outside;
    ASSERT_TRUE(HollowOut(7, *body, {&open, 1}, std::abs(growth), {}, side, walls).IsOk());
    EXPECT_NEAR(Measured(walls).volume, std::abs(Measured(housing(growth)).volume - Measured(body).volume), 1e-5);
    ExpectLinked(*walls);
  }
}

// In large numbers the axes of a turned part differ by their last digits.
TEST(HollowOut, HollowsTurnedPartsOfAnySize) {
  const auto walls = [](double size) {
    BRepBuilderAPI_MakePolygon outline;
    // The outline starts and ends on the axis, so turning it gives a closed solid with a flat
    // bottom, two cones and a flat top.
    for (const auto& [radius, height] : {std::pair(0., 0.), {2., 0.}, {2.5, 2.5}, {4., 6.}, {0., 6.}})
      outline.Add(gp_Pnt(radius * size, 0, height * size));
    outline.Close();
    gp_Trsf tilt;
    // The turn by one radian about a skew axis leaves no axis of the part parallel to a main one,
    // and gives coordinates whose last digits are rounded.
    tilt.SetRotation(gp_Ax1(gp_Pnt(size, 2 * size, 3 * size), gp_Dir(0.3, -0.8, 0.4)), 1);
    const TopoDS_Shape turned = BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(outline.Wire()).Face(), gp::OZ());
    TopologyPtr made;
    // The thickness grows with the size, so all these walls are alike, and dividing the volume by
    // the cube of the size has to give the same number for each.
    EXPECT_TRUE(HollowOut(7, *Published(1, BRepBuilderAPI_Transform(turned, tilt, true)), {}, 0.03 * size, {},
                          EWallSide::Inside, made)
                    .IsOk());
    return made ? Measured(made).volume / std::pow(size, 3) : 0;
  };
  for (const double size : {30., 100., 200.}) EXPECT_NEAR(walls(size), walls(1), 1e-6) << size;
}

// The bore opens into the bottom, which is open, too: the lining never reaches that and ends on the lips.
TEST(HollowOut, LinesASlotWithThinLips) {
  const TopoDS_Shape bore = BRepPrimAPI_MakeCylinder(gp_Ax2({3, -1, 0.7}, gp::DY()), 0.75, 8).Solid();
  const TopologyPtr body = Published(1, Without(Block(6, 5, 3), bore));
  // The radius of 0.75 is more than the height of 0.7 over the bottom, so the bore cuts the bottom
  // in two, and both parts have to be opened.
  const EntityName open[] = {FaceAt(*body, 1, 2, 0), FaceAt(*body, 5, 2, 0)};
  // `half` is the angle from straight down to a lip, about 0.367. The slot is the part of the
  // circle above the bottom: a sector and two triangles. The lining is a ring over the same angle,
  // and its inner radius of 0.65 is less than 0.7, so it stays above the bottom.
  const double half = std::acos(0.7 / 0.75), radii = 0.75 * 0.75, lining = (kPi - half) * (radii - 0.65 * 0.65),
               slot = (kPi - half) * radii + 0.7 * std::sqrt(radii - 0.7 * 0.7);
  TopologyPtr walls;
  ASSERT_TRUE(HollowOut(7, *body, open, 0.1, {}, EWallSide::Outside, walls).IsOk());
  // The outer block grows by 0.1 at both ends, both sides and the top. Of the slot only what the
  // lining leaves stays empty, and the body itself is taken off.
  EXPECT_NEAR(Measured(walls).volume, 5.2 * (6.2 * 3.1 - slot + lining) - 5 * (18 - slot), 1e-5);
  ExpectLinked(*walls);
}

// The upright edge between the round and the open front ends at a slot, and with thicker walls farther in.
TEST(HollowOut, FollowsSmoothEdgesToTheirEnds) {
  const TopoDS_Shape block = Block(6, 5, 3);
  BRepFilletAPI_MakeFillet fillet(block);
  for (TopExp_Explorer edge(block, TopAbs_EDGE); edge.More(); edge.Next()) {
    const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
    const double middle = (line.FirstParameter() + line.LastParameter()) / 2;
    // Of the twelve middles only that of the upright edge at the origin is this close.
    if (line.Value(middle).Distance({0, 0, 1.5}) < 0.1) fillet.Add(0.4, TopoDS::Edge(edge.Current()));
  }
  // The slot spans x = 0.25 to 1.75, while the round meets the front at x = 0.4. That upright edge
  // is therefore interrupted between z = 0.15 and 1.05, where the circle of the slot crosses it.
  const TopoDS_Shape rod = BRepPrimAPI_MakeCylinder(gp_Ax2({1, -1, 0.6}, gp::DY()), 0.75, 8).Solid();
  const TopologyPtr body = Published(1, Without(fillet.Shape(), rod));
  const std::uint32_t front = body->Find(EntityKind::Face, FaceAt(*body, 4, 0, 2));
  // Thin walls have about the volume of the thickness times the area they stand on, and the open
  // front has none. This holds for walls on both sides as well, with half the thickness on each.
  const double closed = Measured(body).area - AreaOf(body->Kernel().faces[front]);
  for (const EWallSide side : {EWallSide::Outside, EWallSide::Both}) {
    TopologyPtr walls;
    ASSERT_TRUE(HollowOut(7, *body, {&body->Faces()[front].name, 1}, 0.1, {}, side, walls).IsOk());
    EXPECT_NEAR(Measured(walls).volume / (0.1 * closed), 1, 0.05);
  }
}

// The inner circle of the triangle has a radius of 0.117. The kernel would take half a minute to fail.
TEST(HollowOut, RefusesAtOnceWhatSplinesCannotDo) {
  const TopologyPtr spring = Spring(0.5, 2);
  std::vector<std::uint32_t> all(spring->Faces().size());
  std::iota(all.begin(), all.end(), 0);
  // Gives all faces one distance except the first. Another value for that one puts a step between
  // two faces that are smooth to each other, and such a step is refused even where 0.02 alone is
  // harmless.
  const auto mayMove = [&](double distance, double first) {
    std::vector<double> distances(all.size(), distance);
    distances.front() = first;  // it goes on smoothly in the next turn
    return MayMoveSplines(*spring, all, distances);
  };
  // -0.11 is just within the 0.117 of the inner circle and -0.12 just beyond it.
  EXPECT_TRUE(mayMove(-0.11, -0.11));
  EXPECT_TRUE(mayMove(0.02, 0.02));
  EXPECT_FALSE(mayMove(-0.12, -0.12));
  EXPECT_FALSE(mayMove(-0.02, 0));
  TopologyPtr walls;
  const EntityName end = FaceAt(*spring, 2.28, 0, 0.13);
  EXPECT_FALSE(HollowOut(7, *spring, {&end, 1}, 0.3, {}, EWallSide::Inside, walls).IsOk());
  TopologyPtr thicker;
  // Moving out is limited by the gap between the turns, not by the section: 0.01 still fits, 0.05
  // below does not.
  for (const double distance : {0.01, -0.05}) {
    EXPECT_TRUE(OffsetBody(7, *spring, distance, {}, EOffset::Moved, thicker).IsOk()) << distance;
  }
  EXPECT_FALSE(OffsetBody(7, *spring, 0.05, {}, EOffset::Moved, thicker).IsOk()) << "its turns meet";
}

// The loft goes from a triangle to a circle, into which its edges run out. The kernel never comes back from some of
// them.
TEST(HollowOut, FollowsEdgesThatRunOut) {
  const auto triangle = [&](double x, double height) {
    return WireAt({{1, {x, 0}, {x + 2, 0}}, {2, {x + 2, 0}, {x + 2, 2}}, {3, {x + 2, 2}, {x, 0}}}, height);
  };
  const auto circle = [&](double height) {
    return WireAt({{.source = 4, .start = {2, 0}, .end = {2, 0}, .isArc = true, .centre = {1, 0}}}, height);
  };
  const auto loft = [](const std::vector<LoftSection>& sections) {
    TopologyPtr made;
    EXPECT_TRUE(Loft(5, {.sections = sections}, made).IsOk());
    return made;
  };
  const auto offset = [](const Topology& body, double distance, std::span<const FaceDistance> own, TopologyPtr& made) {
    return OffsetBody(6, body, distance, own, EOffset::Moved, made);
  };
  TopologyPtr moved, walls;

  const TopologyPtr duct = loft({{triangle(0, 0)}, {circle(2)}}), rod = loft({{circle(0)}, {circle(2)}, {circle(5)}});
  for (const TopologyPtr& body : {duct, rod, loft({{triangle(0, 0)}, {circle(2)}, {triangle(0, 4)}})}) {
    const Measures before = Measured(body);
    ASSERT_TRUE(offset(*body, -0.001, {}, moved).IsOk());
    // For so small a step the loss of volume is the distance times the area. What curvature and
    // edges add is of the order of the distance squared.
    EXPECT_NEAR(before.volume - Measured(moved).volume, 0.001 * before.area, 1e-4);
    ExpectLinked(*moved);
    EXPECT_EQ(CountLost(*body, *moved), 0u);
    EXPECT_TRUE(offset(*body, -0.1, {}, moved).IsOk());
    // The circle has a radius of 1, so 1.1 inwards leaves no section there.
    EXPECT_FALSE(offset(*body, -1.1, {}, moved).IsOk()) << "nothing is left";
  }
  const EntityName top = FaceAt(*duct, 1, 0, 2);
  ASSERT_TRUE(HollowOut(7, *duct, {&top, 1}, 0.2, {}, EWallSide::Inside, walls).IsOk());
  // With 0 for the top only the other faces move in. The moved body is then exactly the hollow,
  // and the walls must be what it leaves of the duct.
  const FaceDistance open[] = {{top, 0}};
  ASSERT_TRUE(offset(*duct, -0.2, open, moved).IsOk());
  EXPECT_NEAR(Measured(walls).volume, Measured(duct).volume - Measured(moved).volume, 1e-4);

  // Sides that go over smoothly into the top, which can't leave them; and a corner that the sides no longer reach.
  LoftSection flat{circle(2)};
  flat.condition = {.way = LoftCondition::EWay::Angle, .angle = 0.002};
  const TopologyPtr dome = loft({{triangle(0, 0)}, flat});
  const FaceDistance raised[] = {{FaceAt(*dome, 1, 0, 2), 0.4}};
  EXPECT_FALSE(offset(*dome, 0, raised, moved).IsOk());
  EXPECT_FALSE(offset(*loft({{triangle(1, 0)}, {circle(2)}, {triangle(0, 4)}}), 0.5, {}, moved).IsOk());

  std::vector<FaceDistance> sides;
  const double capped = 2 + kPi;  // the areas of both ends
  for (const Face& face : duct->Faces()) {
    // The two ends are flat, so the kind of surface alone picks out the sides.
    if (face.kind == SurfaceKind::Spline) sides.push_back({face.name, 0.001});
  }
  ASSERT_TRUE(Thicken(7, *duct, sides, EThick::Solid, walls).IsOk());
  EXPECT_NEAR(Measured(walls).volume, 0.001 * (Measured(duct).area - capped), 1e-4);
  // Twelve is what three sides give: three as they were, three moved, and three narrow ones at
  // each of the two ends.
  EXPECT_EQ(walls->Faces().size(), 12u);
  ExpectLinked(*walls);
  for (FaceDistance& side : sides) side.distance = 0.1;
  EXPECT_TRUE(Thicken(7, *duct, sides, EThick::Centred, walls).IsOk());
  EXPECT_TRUE(Thicken(7, *duct, {sides.data(), 1}, EThick::Solid, walls).IsOk());  // a single one
}

// The wall would meet in the neck, and pass itself there.
// All sides of the loft are one face. The edges of the walls cross the lines on it where a flat part goes over into a
// round one.
TEST(HollowOut, FollowsOneFaceRoundItsCorners) {
  // Makes a rectangle with rounded corners as four lines and four arcs in turn, anticlockwise.
  // Lines get the odd sources and arcs the even ones, so the curves of both sections carry the
  // same sources.
  const auto plate = [](double length, double width, double radius, double height) -> LoftSection {
    const double x = length / 2, y = width / 2;
    const WrgPoint2d corners[] = {{x, -y}, {x, y}, {-x, y}, {-x, -y}}, ways[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    // Goes from a corner along one of the four ways. Way i leads to corner i, and way i + 1 leads
    // on from it.
    const auto beside = [&](int corner, int way, double along) -> WrgPoint2d {
      return {corners[corner].x + ways[way].x * along, corners[corner].y + ways[way].y * along};
    };
    std::vector<PlaneCurve> curves;
    for (int i = 0; i < 4; ++i) {
      const auto source = static_cast<std::uint64_t>(2 * i + 1);
      const WrgPoint2d start = beside(i, i, -radius), end = beside(i, (i + 1) % 4, radius);
      // Each line starts at the very end of the arc before. The first starts where the last arc
      // will end, beside(3, 0, radius), so the loop closes without a gap.
      curves.push_back({source, curves.empty() ? beside(3, 0, radius) : curves.back().end, start});
      // For the first corner of the lower plate, (1.35, -2.9), the arc goes from (0.85, -2.9) to
      // (1.35, -2.4) about (0.85, -2.4).
      const WrgPoint2d centre{end.x - ways[i].x * radius, end.y - ways[i].y * radius};
      curves.push_back({.source = source + 1, .start = start, .end = end, .isArc = true, .centre = centre});
    }
    return {WireAt(curves, height)};
  };
  TopologyPtr body, walls;
  ASSERT_TRUE(
      Loft(5, {.sections = {plate(2.7, 5.8, 0.5, 0), plate(4.6, 3.4, 0.6, 4)}, .mergesFaces = true}, body).IsOk());
  // The two ends and one side: without this the test would not reach the case of a single face
  // round all corners.
  ASSERT_EQ(body->Faces().size(), 3u);
  const EntityName top = FaceAt(*body, 0, 0, 4);
  const double closed = Measured(body).area - AreaOf(body->Kernel().faces[body->Find(EntityKind::Face, top)]);
  for (const EWallSide side : {EWallSide::Inside, EWallSide::Outside}) {
    ASSERT_TRUE(HollowOut(7, *body, {&top, 1}, 0.13, {}, side, walls).IsOk());
    // The tolerance is wide since the moved side is a little smaller or larger than the side
    // itself, depending on the direction.
    EXPECT_NEAR(Measured(walls).volume / (0.13 * closed), 1, 0.08);
    ExpectLinked(*walls);
  }
}

// A pin stands in a wide bore and has a ledge there, which sticks out through the lining of the bore.
TEST(HollowOut, CoversWhatSticksOutOfALining) {
  const auto hole = [](const gp_Pnt& at, const gp_Dir& way, double radius, double depth) {
    return BRepPrimAPI_MakeCylinder({at, way}, radius, depth).Solid();
  };
  const TopoDS_Shape block =
      Without(Block(4.28089, 5.59337, 5.63117), hole({2.582584, 2.817477, 3.470925}, gp::DY(), 0.461378, 3.936016));
  const TopologyPtr bored =
      Published(1, Without(block, hole({-0.449493, 1.908629, 3.05347}, gp::DX(), 0.746269, 3.778323)));
  const TopologyPtr pin = Published(2, Rod(0.781582, 4.283695, {2.345228, 3.069265, 3.373767}));
  TopologyPtr body, walls;
  ASSERT_TRUE(Combine(3, EBoolean::Unite, *bored, {&pin, 1}, body).IsOk());
  FilletEdges round{{}, 0.237382};  // where the pin meets the bore
  for (std::uint32_t edge = 0; edge < body->Edges().size(); ++edge) {
    const BBox box = BoxOf(*body, EntityKind::Edge, edge);
    // Picks the edges by where their boxes lie. The index of an edge depends on how the union was
    // made and is no safe hold.
    if (box.Max().y < 2.6 && box.Max().z > 3.6 && box.Max().z < 3.8 && box.Max().x < 3.2) round.edges.push_back(edge);
  }
  ASSERT_TRUE(Fillet(4, *body, {&round, 1}, body).IsOk()) << round.edges.size();
  const EntityName top = FaceAt(*body, 2.345, 3.069, 7.654);
  const bool isMade = HollowOut(7, *body, {&top, 1}, 0.176, {}, EWallSide::Outside, walls).IsOk();
  // A refusal is fine, but walls must contain this point. It is in the empty bore, 0.25 from its
  // side and so beyond the lining of 0.176, but only 0.07 below the pin and 0.05 outside its
  // radius. Only the cover of the pin can fill it.
  EXPECT_TRUE(!isMade || Inside(walls->Kernel().shape)({1.957, 2.339, 3.3}));
}

// Spans of a few nanometres would keep the kernel busy for minutes when it makes triangles of the face.
TEST(Breaks, DivideNoTinySpans) {
  Breaks breaks(0, 2);
  breaks.Add(1e-5, 5);
  // The break at 1e-5 makes two spans. Only the long one is divided in eight, which gives 0, 1e-5
  // and eight more. Dividing both would give 17.
  EXPECT_EQ(breaks.Finer(8).at.size(), 10u);
}

TEST(HollowOut, RefusesAWallThickerThanTheNeck) {
  std::vector<LoftSection> circles;
  for (const auto& [radius, height] : {std::pair(3.0, 0.0), {5.0, 6.0}, {2.0, 14.0}}) {
    circles.push_back({WireAt({{.source = 5, .start = {radius, 0}, .end = {radius, 0}, .isArc = true}}, height)});
  }
  TopologyPtr vase, walls;
  ASSERT_TRUE(Loft(5, {.sections = circles}, vase).IsOk());
  const EntityName top = FaceAt(*vase, 0, 0, 14);
  EXPECT_TRUE(HollowOut(7, *vase, {&top, 1}, 1.5, {}, EWallSide::Inside, walls).IsOk());
  EXPECT_EQ(HollowOut(7, *vase, {&top, 1}, 1.9, {}, EWallSide::Inside, walls).Code(), E_InvalidResult);
}

// The other side of the walls has other edges than the body: none of a rib that is thinner than two walls, and new ones
// where the wall round a hole runs into the narrow end of a loft.
TEST(HollowOut, HollowsLoftsWithThinRibsAndHolesNearTheSide) {
  // Takes the sections by value because it sets the condition of both.
  const auto loft = [](LoftSection low, LoftSection high) {
    low.condition = high.condition = {.way = LoftCondition::EWay::Angle};
    TopologyPtr made;
    EXPECT_TRUE(Loft(5, {.sections = {low, high}}, made).IsOk());
    return made;
  };
  const auto square = [](double x, double y, double height) -> LoftSection {
    return {
        WireAt({{1, {-x, -y}, {x, -y}}, {2, {x, -y}, {x, y}}, {3, {x, y}, {-x, y}}, {4, {-x, y}, {-x, -y}}}, height)};
  };
  const auto circle = [](double radius, double height) -> LoftSection {
    return {WireAt({{.source = 5, .start = {radius, 0}, .end = {radius, 0}, .isArc = true}}, height)};
  };
  const auto hollowed = [](const TopologyPtr& body) {
    // At x = -0.8 the point is on the top of every body used here and clear of the hole, which
    // spans 0.2 to 1.
    const EntityName top = FaceAt(*body, -0.8, 0, 4);
    TopologyPtr walls;
    EXPECT_TRUE(HollowOut(7, *body, {&top, 1}, 0.2, {}, EWallSide::Inside, walls).IsOk());
    return walls;
  };
  const TopologyPtr housing = loft(square(2, 1.5, 0), square(1, 0.8, 4));
  // The rib is 0.1 thick and the walls are 0.2, so nothing of it is hollow. The walls must gain
  // just the part of the rib that sticks out of the housing.
  const TopologyPtr ribbed = Cut(EBoolean::Unite, housing, Published(2, Block(3, 0.1, 2, {0, -0.05, 0})));
  const double rib = Measured(ribbed).volume - Measured(housing).volume;
  EXPECT_NEAR(Measured(hollowed(ribbed)).volume, Measured(hollowed(housing)).volume + rib, 1e-3);

  const TopologyPtr funnel = loft(circle(2, 0), circle(1, 4));
  // What the walls leave of the funnel is its hollow. With a rod of 0.4 + 0.2 = 0.6 taken out of
  // that, it is the hollow the drilled funnel should have.
  const TopologyPtr room = Cut(EBoolean::Subtract, funnel, hollowed(funnel));
  const TopologyPtr drilled = Cut(EBoolean::Subtract, funnel, Published(2, Rod(0.4, 6, {0.6, 0, -1})));
  // This rod reaches x = 1.2, while the hollow is only 0.8 wide at the top, so the wall round the
  // hole breaks through its side there.
  const TopologyPtr left = Cut(EBoolean::Subtract, room, Published(3, Rod(0.6, 6, {0.6, 0, -1})));
  EXPECT_NEAR(Measured(hollowed(drilled)).volume, Measured(drilled).volume - Measured(left).volume, 1e-4);
}

// A round that is no wider than the wall is thick has no other side: there is that of the sharp edge.
TEST(HollowOut, LeavesSmallRoundsOutOfTheOtherSide) {
  const auto square = [](double half, double height) -> LoftSection {
    return {WireAt({{1, {-half, -half}, {half, -half}},
                    {2, {half, -half}, {half, half}},
                    {3, {half, half}, {-half, half}},
                    {4, {-half, half}, {-half, -half}}},
                   height)};
  };
  const auto circle = [](double radius, double height) -> LoftSection {
    return {WireAt({{.source = 5, .start = {radius, 0}, .end = {radius, 0}, .isArc = true}}, height)};
  };
  const auto loft = [](const std::vector<LoftSection>& sections) {
    TopologyPtr made;
    EXPECT_TRUE(Loft(5, {.sections = sections}, made).IsOk());
    return made;
  };
  TopologyPtr drafted;
  const TopologyPtr outline = square(3, 0).wire;
  // The draft of one degree makes the sides lean, so their upright edges are not quite upright.
  // RoundEdges finds them by their height of more than 3.
  ASSERT_TRUE(Extrude(5, {&outline, 1}, {0, 0, 4}, kPi / 180, drafted).IsOk());
  RoundEdges(drafted, 0.6, [](double low, double high) { return high - low > 3; });
  const struct {
    const char* name;
    TopologyPtr sharp;
  } cases[] = {
      {"a drafted box with round corners", drafted},
      {"a square vase", loft({square(3, 0), square(2.5, 2), square(2.8, 4)})},
      {"a round one", loft({circle(3, 0), circle(4, 2), circle(3.5, 4)})},
  };
  for (const auto& [name, sharp] : cases) {
    const EntityName top = FaceAt(*sharp, 0, 0, 4);
    // RoundEdges puts a new body into `rounded` only. `sharp` still holds the old one, which is
    // needed for comparison.
    TopologyPtr rounded = sharp, walls, ofSharp;
    RoundEdges(rounded, 0.2, [](double, double high) { return high < 1e-6; });
    // The volume that the bottom round takes off the body.
    const double corners = Measured(sharp).volume - Measured(rounded).volume;
    for (const double thickness : {0.15, 0.2, 0.25}) {
      SCOPED_TRACE(::testing::Message() << name << ", " << thickness);
      ASSERT_TRUE(HollowOut(7, *sharp, {&top, 1}, thickness, {}, EWallSide::Inside, ofSharp).IsOk());
      ASSERT_TRUE(HollowOut(7, *rounded, {&top, 1}, thickness, {}, EWallSide::Inside, walls).IsOk());
      // The round on the other side has a radius of 0.2 - thickness, and what a round takes off a
      // corner goes with the radius squared. For 0.15 that leaves (1 - 0.75)² = 0.0625, for 0.2
      // and 0.25 nothing.
      const double left = std::pow(std::max(0.0, 1 - thickness / 0.2), 2);  // of them on the other side
      // Walls are the body less the hollow, so the round costs them its full volume outside but
      // gives back what the smaller round takes off the hollow.
      EXPECT_NEAR(Measured(ofSharp).volume - Measured(walls).volume, corners * (1 - left), 0.01 * corners);
      EXPECT_EQ(CountLost(*rounded, *walls), 0u);
      ExpectLinked(*walls);
    }
  }
}

// Four faces meet where the collar goes over into the funnel. Once moved, two of them have a short edge in common. The
// value comes from the distances of the tangent planes to the axis.
TEST(HollowOut, GoesFromACollarIntoAFunnel) {
  // Two lines and two half circles about the points at -half and half. The foot is 5.1 by 4.4 and
  // the upper end 6.6 by 1, so the funnel widens in x while it narrows in y.
  const auto slot = [](double half, double radius, double height) {
    return WireAt({{1, {-half, -radius}, {half, -radius}},
                   {2, {half, -radius}, {half, radius}, true, {half, 0}},
                   {3, {half, radius}, {-half, radius}},
                   {4, {-half, radius}, {-half, -radius}, true, {-half, 0}}},
                  height);
  };
  TopologyPtr collar, funnel, walls;
  const TopologyPtr foot = slot(0.35, 2.2, 0);
  ASSERT_TRUE(Extrude(5, {&foot, 1}, {0, 0, 3}, 0, collar).IsOk());
  ASSERT_TRUE(Loft(6, {.sections = {{slot(0.35, 2.2, 3)}, {slot(2.8, 0.5, 13.3)}}}, funnel).IsOk());
  const TopologyPtr body = Cut(EBoolean::Unite, collar, funnel);
  const EntityName ends[] = {FaceAt(*body, 0, 0, 0), FaceAt(*body, 0, 0, 13.3)};
  ASSERT_TRUE(HollowOut(7, *body, ends, 0.3, {}, EWallSide::Inside, walls).IsOk());
  EXPECT_NEAR(Measured(walls).volume, 55.938, 1e-3);
  ExpectLinked(*walls);
}

// The floor of the engraving is open, but round it the top has its wall, which is thicker than the engraving is deep.
TEST(HollowOut, RefusesAnOpeningWithoutTheWallRoundIt) {
  // The engraving is 0.05 deep and covers y from -0.325 to -0.025.
  const TopologyPtr body = Published(1, Without(Rod(0.75, 3), Block(0.6, 0.3, 1, {-0.3, -0.325, 2.95})));
  const EntityName floor = FaceAt(*body, 0, -0.2, 2.95);
  TopologyPtr walls;
  const bool isMade = HollowOut(7, *body, {&floor, 1}, 0.15, {}, EWallSide::Inside, walls).IsOk();
  // The point is 0.08 below the top and 0.095 beside the engraving, so the top wall of 0.15 must
  // cover it. A hollow that opens through there is wrong, while a refusal passes.
  EXPECT_TRUE(!isMade || Inside(walls->Kernel().shape)({0.15, 0.07, 2.92}));
}

// The sides set out upright from both ends of a low loft, so they bend more tightly there than the wall is thick.
TEST(HollowOut, RefusesAWallThickerThanTheBendsOfALowLoft) {
  const auto square = [](double half, double height) {
    LoftSection section{WireAt({{1, {-half, -half}, {half, -half}},
                                {2, {half, -half}, {half, half}},
                                {3, {half, half}, {-half, half}},
                                {4, {-half, half}, {-half, -half}}},
                               height)};
    section.condition = {.way = LoftCondition::EWay::Angle};
    return section;
  };
  TopologyPtr low, walls;
  ASSERT_TRUE(Loft(5, {.sections = {square(3, 0), square(1, 1)}}, low).IsOk());
  const EntityName ends[] = {FaceAt(*low, 0, 0, 0), FaceAt(*low, 0, 0, 1)};
  // The same body has to work with walls of 0.02, which shows that the refusal below is due to the
  // thickness and not to the loft or its two open ends.
  EXPECT_TRUE(HollowOut(7, *low, ends, 0.02, {}, EWallSide::Inside, walls).IsOk());
  EXPECT_EQ(HollowOut(7, *low, ends, 0.1, {}, EWallSide::Inside, walls).Code(), E_InvalidResult);
}

// All faces go over into each other at the corners between the loft and its neck.
TEST(HollowOut, GoesFromALoftIntoItsNeck) {
  const TopologyPtr square =
      WireAt({{1, {-3, -2}, {3, -2}}, {2, {3, -2}, {3, 2}}, {3, {3, 2}, {-3, 2}}, {4, {-3, 2}, {-3, -2}}}, 0);
  LoftSection circle{WireAt({{.source = 5, .start = {1, 0}, .end = {1, 0}, .isArc = true}}, 4)};
  // The loft arrives upright at the circle and thus goes over smoothly into the straight neck.
  // Without this there would be an edge, and the sum of the volumes below would no longer hold.
  circle.condition = {.way = LoftCondition::EWay::Angle};
  TopologyPtr shoulder, neck, walls, ofShoulder;
  ASSERT_TRUE(Loft(5, {.sections = {{square}, circle}}, shoulder).IsOk());
  ASSERT_TRUE(Extrude(6, {&circle.wire, 1}, {0, 0, 2}, 0, neck).IsOk());
  const TopologyPtr bottle = Cut(EBoolean::Unite, shoulder, neck);
  const EntityName bottom = FaceAt(*bottle, 0, 0, 0), ends[] = {bottom, FaceAt(*bottle, 0, 0, 6)},
                   endsOfShoulder[] = {bottom, FaceAt(*shoulder, 0, 0, 4)};
  ASSERT_TRUE(HollowOut(7, *bottle, ends, 0.1, {}, EWallSide::Inside, walls).IsOk());
  ASSERT_TRUE(HollowOut(7, *shoulder, endsOfShoulder, 0.1, {}, EWallSide::Inside, ofShoulder).IsOk());
  // Both hollows have a radius of 0.9 where they meet, so the bottle has the walls of the shoulder
  // and a plain tube 2 long, with an area of pi * (1 - 0.81).
  EXPECT_NEAR(Measured(walls).volume, Measured(ofShoulder).volume + kPi * (1 - 0.81) * 2, 1e-5);
}

// The sides of the cup meet ever more smoothly down to its round bottom, and so do the rounds there.
TEST(HollowOut, FollowsARoundedCup) {
  const LoftSection circle{WireAt({{.source = 5, .start = {2, 0}, .end = {2, 0}, .isArc = true}}, 0)},
      square{WireAt({{1, {-3, -3}, {3, -3}}, {2, {3, -3}, {3, 3}}, {3, {3, 3}, {-3, 3}}, {4, {-3, 3}, {-3, -3}}}, 5)};
  TopologyPtr sharp, cup, walls;
  ASSERT_TRUE(Loft(5, {.sections = {circle, square}}, sharp).IsOk());
  std::vector<std::uint32_t> bottom;
  for (std::uint32_t edge = 0; edge < sharp->Edges().size(); ++edge) {
    if (BoxOf(*sharp, EntityKind::Edge, edge).Max().z < 0.1) bottom.push_back(edge);
  }
  // The bottom edges touch each other smoothly, so rounding or chamfering one of them must spread
  // to the rest. The results for one edge and for all are compared by volume.
  const FilletEdges all{bottom, 0.3}, one{{bottom.front()}, 0.3};
  const EntityName floor = FaceAt(*sharp, 0, 0, 0);
  const ChamferEdges allFlat{bottom, 0.3, 0.2, 0, floor}, oneFlat{{bottom.front()}, 0.3, 0.2, 0, floor};
  TopologyPtr whole;
  ASSERT_TRUE(Chamfer(6, *sharp, {&allFlat, 1}, whole).IsOk());
  ASSERT_TRUE(Chamfer(6, *sharp, {&oneFlat, 1}, cup).IsOk());
  EXPECT_NEAR(Measured(cup).volume, Measured(whole).volume, 1e-4);
  ASSERT_TRUE(Fillet(6, *sharp, {&all, 1}, whole).IsOk());
  // `cup` held the chamfered body until here. The hollowing below works on the one with the round.
  ASSERT_TRUE(Fillet(6, *sharp, {&one, 1}, cup).IsOk());  // goes on all round
  EXPECT_NEAR(Measured(cup).volume, Measured(whole).volume, 1e-4);
  const EntityName top = FaceAt(*cup, 0, 0, 5);
  constexpr double kThickness = 0.01;
  ASSERT_TRUE(HollowOut(7, *cup, {&top, 1}, kThickness, {}, EWallSide::Inside, walls).IsOk());
  // The top is a square of 6 by 6 and open, so its 36 have no wall.
  EXPECT_NEAR(Measured(walls).volume, kThickness * (Measured(cup).area - 36), 0.005);
  EXPECT_TRUE(HollowOut(7, *cup, {&top, 1}, 0.15, {}, EWallSide::Inside, walls).IsOk());
  EXPECT_EQ(CountLost(*cup, *walls), 0u);
}

// The rounds were made one after the other, upright ones first, and meet in free-form corners. What opens a face is as
// large as the flat part of the inner side there, and as deep as the wall.
TEST(HollowRounded, OpensAFaceBesideRounds) {
  TopologyPtr box = Published(1, Block(10, 6, 4));
  RoundEdges(box, 0.2, [](double low, double high) { return high - low > 3.9; });
  RoundEdges(box, 0.3, [](double, double high) { return high < 1e-6; });
  RoundEdges(box, 0.1, [](double low, double) { return low > 4 - 1e-6; });
  // A rectangle whose four corners are rounded; a radius of 0 gives the plain product.
  const auto area = [](double x, double y, double radius) { return x * y - (4 - kPi) * radius * radius; };
  // The middle of the bottom round, at 45 degrees: 0.3 * (1 - 0.7071) = 0.088 from both the front
  // and the floor. This picks the round itself as the face to open.
  const double onRound = 0.3 * (1 - std::sqrt(0.5));
  const EntityName floor = FaceAt(*box, 5, 3, 0), top = FaceAt(*box, 5, 3, 4), low = FaceAt(*box, 5, onRound, onRound);
  const struct {
    EntityName open;
    double thickness;
    EWallSide side;
    // For the floor the flat part is 10 - 2 * 0.3 = 9.4 by 5.4. On the round, the opening reaches
    // from a radius of 0.3 down to 0.25, so its mean is 0.275, which is the factor 1 - 0.025 /
    // 0.3.
    double opening;
  } cases[] = {
      {floor, 0.05, EWallSide::Inside, 0.05 * area(9.4, 5.4, 0)},
      {top, 0.15, EWallSide::Inside, 0.15 * area(9.7, 5.7, 0.05)},  // the round has vanished
      {top, 0.15, EWallSide::Outside, 0.15 * area(9.8, 5.8, 0.1)},
      {low, 0.05, EWallSide::Inside,
       AreaOf(box->Kernel().faces[box->Find(EntityKind::Face, low)]) * 0.05 * (1 - 0.025 / 0.3)},
  };
  for (const auto& [face, thickness, side, opening] : cases) {
    SCOPED_TRACE(opening);
    TopologyPtr closed, opened, thicker;
    ASSERT_TRUE(HollowRounded(7, *box, {}, thickness, {}, side, closed).IsOk());
    ASSERT_TRUE(HollowRounded(7, *box, {&face, 1}, thickness, {}, side, opened).IsOk());
    // Closed and opened walls differ only by the piece in the opening, so its volume can be
    // checked without a formula for the whole. The value for the round is only an approximation at
    // its ends, hence the wider tolerance.
    EXPECT_NEAR(Measured(closed).volume - Measured(opened).volume, opening, face == low ? 1e-3 : 1e-5);
    ExpectLinked(*opened);
    if (face != floor) continue;
    // Doubling the distance of the floor adds a second layer on top of the first, with the same
    // flat area and depth as the opening.
    const FaceDistance own{face, 2 * thickness};
    ASSERT_TRUE(HollowRounded(7, *box, {}, thickness, {&own, 1}, side, thicker).IsOk());
    EXPECT_NEAR(Measured(thicker).volume - Measured(closed).volume, opening, 1e-5);
  }
}

TEST(WallsBetween, AreThoseOfACut) {
  // The inner block ends level with the top at z = 3, so it opens that face: 48 - 8 = 40. The
  // faces are six outside and five inside, as its own top coincides with the open one.
  const TopologyPtr block = Published(5, Block(4, 4, 3)), inner = Published(6, Block(2, 2, 2, {1, 1, 1}));
  const EntityName top = FaceAt(*block, 2, 2, 3);
  TopologyPtr walls;
  ASSERT_TRUE(WallsBetween(7, *block, *inner, {&top, 1}, walls).IsOk());
  EXPECT_TRUE(walls->IsSolid());
  EXPECT_NEAR(Measured(walls).volume, 40, 1e-9);
  EXPECT_EQ(walls->Faces().size(), 11u);
  EXPECT_EQ(CountLost(*block, *walls), 0u);
  ExpectLinked(*walls);
  // One lower, the inner block no longer touches the top. The walls are then closed, 48 - 4 = 44,
  // with the hollow as a second shell.
  ASSERT_TRUE(WallsBetween(7, *block, *Published(6, Block(2, 2, 1, {1, 1, 1})), {}, walls).IsOk());
  EXPECT_NEAR(Measured(walls).volume, 44, 1e-9);
  EXPECT_EQ(walls->Shells().size(), 2u);
  // The groove splits the upper part of the inner body and leaves 0.4 * 2 * 0.5 = 0.4 more wall.
  // The top then has its outline and two openings, hence three loops.
  const TopoDS_Shape parted = Without(Block(2, 2, 2, {1, 1, 1}), Block(0.4, 4, 0.5, {1.8, 0, 2.5}));
  ASSERT_TRUE(WallsBetween(7, *block, *Published(6, parted), {&top, 1}, walls).IsOk());
  EXPECT_NEAR(Measured(walls).volume, 40.4, 1e-9);
  EXPECT_EQ(walls->Faces()[walls->Find(EntityKind::Face, top)].loops.count, 3u) << "both halves are open";
  // It spans x = 3 to 5 while the block ends at 4, so the opening would run over the rim of the
  // top.
  const TopologyPtr beside = Published(6, Block(2, 2, 2, {3, 1, 1}));
  EXPECT_EQ(WallsBetween(7, *block, *beside, {&top, 1}, walls).Code(), E_BadInput) << "it leaves the top";
}

// The kernel gave the body back as it was, with a stray ring beside it.
TEST(HollowOut, IsHollowOrRefused) {
  // Two of the corners, those at x = 0.79, are more than 3 from the axis of the rod at (4, 3), so
  // the boss hangs over its rim.
  const std::vector<WrgPoint2d> corners{{0.79, 1.48}, {1.49, 1.48}, {1.49, 2.18}, {0.79, 2.18}};
  std::vector<PlaneCurve> outline;
  for (std::size_t i = 0; i < corners.size(); ++i) outline.push_back({i + 1, corners[i], corners[(i + 1) % 4]});
  TopologyPtr wire, boss, walls;
  ASSERT_TRUE(MakeWire(1, outline, WrgMatrix3d::translation({0, 0, 2}), wire).IsOk());
  ASSERT_TRUE(Extrude(2, {&wire, 1}, {0, 0, 1.807}, -1.21 * kPi / 180, boss).IsOk());
  const TopologyPtr body = Cut(EBoolean::Unite, Published(3, Rod(3, 2, {4, 3, 0})), boss);
  const EntityName top = FaceAt(*body, 4, 1.5, 2);
  const HWxResult made = HollowOut(7, *body, {&top, 1}, 0.265, {}, EWallSide::Inside, walls);
  // Success alone proves nothing here, as a body that is still solid may be returned as well. Real
  // walls of 0.265 have less than half the volume of the body, and a refusal is accepted.
  EXPECT_TRUE(!made.IsOk() || Measured(walls).volume < Measured(body).volume / 2);
}
