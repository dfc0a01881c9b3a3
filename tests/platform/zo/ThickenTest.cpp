/*
 * Tests operations that move faces of a body: Thicken makes solids or sheets from chosen faces,
 * LiftFaces shifts some faces of a sheet, and UniformSection lengthens or shortens a body at a
 * plane. The bodies come from kernel shapes that Published turns into a topology, and FaceAt picks
 * a face by a point on it. Sizes are compared with formulas, and CountLost checks that the names
 * in one result are still found in another, or in the changed body.
 */
#include "zo/offset/Thicken.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>

#include "Made.h"
#include "zo/details/UniformSection.h"
#include "zo/loft/Loft.h"
#include "zo/offset/LiftFaces.h"
#include "zo/surface/Stitch.h"
#include "zo/wires/Wires.h"

using namespace zox;

TEST(Thicken, FacesBecomeSolidsAndSheets) {
  const TopologyPtr flat = Published(1, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 6, 0, 4).Shape());
  // The block takes away what lies at positive y, so the round wall is left on the negative side,
  // where wall is looked up.
  const TopologyPtr half = Published(1, Without(Rod(3, 8), Block(8, 8, 10, {-4, 0, -1})));
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const TopologyPtr ring = Published(1, BRepPrimAPI_MakeTorus(3, 1).Solid());
  // The slot runs from x = 8 to 12 and from y = 5 to the edge of the block. Walls of 2.5 from both
  // sides overlap in it, and their union just fills it: 4 * 5 * 6 = 120.
  const TopologyPtr slotted = Published(1, Without(Block(20, 10, 6), Block(4, 9, 9, {8, 5, -1})));
  const TopologyPtr solidCone = Published(1, BRepPrimAPI_MakeCone(2, 0, 5).Solid());
  const EntityName side = FaceAt(*solidCone, 1, 0, 2.5);
  // The first two terms are the strip of width by along the slant, turned about the axis; the
  // third is the small cone that closes the new tip. Inwards the sum is negative, hence the
  // absolute value: 0.1 gives about 3.54 and -0.1 about 3.23.
  const auto aboutCone = [](double by) {  // what its side passes over; the new one has a tip of its own
    const double slant = std::sqrt(29);
    return std::abs(2 * kPi * slant * by + 5 * kPi * by * by + kPi / 3 * 25 / (2 * slant) * by * by * by);
  };
  BRepBuilderAPI_MakePolygon triangle({0, 0, 0}, {10, 0, 0}, {0, 10, 0}, true);
  const TopologyPtr pointed =
      Published(1, BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(triangle.Wire()), gp_Vec(0, 0, 4)));
  const EntityName roof = FaceAt(*pointed, 3, 3, 4), slant = FaceAt(*pointed, 5, 5, 2),
                   front = FaceAt(*pointed, 5, 0, 2);
  // The roof has an area of 50. The slanting side is sqrt(200) long and 4 high, and the right
  // angle between them adds a strip of 1 by 1, which makes 5 * sqrt(200). The front adds 10 * 5 in
  // the same way. Front and slant meet at 45 degrees, and the kite over their edge has the area
  // tan(67.5 degrees), about 2.41, over a height of 5.
  const double slanted = 50 + 5 * std::sqrt(200), sharp = std::tan(3 * kPi / 8);  // the space over a sharp edge
  const EntityName only = flat->Faces()[0].name, wall = FaceAt(*half, 0, -3, 4);
  const EntityName top = FaceAt(*block, 5, 3, 4), end = FaceAt(*block, 10, 3, 2);
  // Centred puts half the distance on each side: 0.5 about a radius of 3 reaches from 2.75 to
  // 3.25. The ring grows from a tube of 1 to one of 2.5; with 2.1 the tube would be 3.1 thick,
  // more than the radius of 3 about which it runs. A distance of 0 is accepted for a sheet but
  // refused for a solid.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<FaceDistance> faces;
    EThick way;
    double size;  // volume, or area of a sheet; 0: refused
  } cases[] = {
      {"a sheet", flat, {{only, 0.5}}, EThick::Solid, 12},
      {"to the other side", flat, {{only, -0.5}}, EThick::Solid, 12},
      {"to both sides", flat, {{only, 0.5}}, EThick::Centred, 12},
      {"pipe wall outwards", half, {{wall, 0.5}}, EThick::Solid, kPi / 2 * (3.5 * 3.5 - 9) * 8},
      {"inwards", half, {{wall, -0.5}}, EThick::Solid, kPi / 2 * (9 - 2.5 * 2.5) * 8},
      {"about the wall", half, {{wall, 0.5}}, EThick::Centred, kPi / 2 * (3.25 * 3.25 - 2.75 * 2.75) * 8},
      {"beyond its axis", half, {{wall, -4}}, EThick::Solid, 0},
      {"a ring", ring, {{ring->Faces()[0].name, 1.5}}, EThick::Solid, 6 * kPi * kPi * (2.5 * 2.5 - 1)},
      {"a ring that grows into itself", ring, {{ring->Faces()[0].name, 2.1}}, EThick::Solid, 0},
      {"a cone", solidCone, {{side, 0.1}}, EThick::Solid, aboutCone(0.1)},
      {"a cone inwards", solidCone, {{side, -0.1}}, EThick::Solid, aboutCone(-0.1)},
      {"two faces of a block", block, {{top, 1}, {end, 2}}, EThick::Solid, 12 * 6 * 5 - 240},
      {"two that end at a slant", pointed, {{roof, 1}, {slant, 1}}, EThick::Solid, slanted},
      {"three round a sharp corner",
       pointed,
       {{roof, 1}, {slant, 1}, {front, 1}},
       EThick::Solid,
       slanted + 50 + 5 * sharp},
      {"two apart", block, {{top, 1}, {FaceAt(*block, 5, 3, 0), 1}}, EThick::Solid, 120},
      {"walls of a slot that meet",
       slotted,
       {{FaceAt(*slotted, 8, 8, 3), 2.5}, {FaceAt(*slotted, 12, 8, 3), 2.5}},
       EThick::Solid,
       120},
      {"a sheet beside the block", block, {{top, 1}}, EThick::Sheet, 60},
      {"in its place", block, {{top, 0}}, EThick::Sheet, 60},
      {"no thickness", block, {{top, 0}}, EThick::Solid, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made, thicker;
    const HWxResult done = Thicken(7, *test.body, test.faces, test.way, made);
    EXPECT_EQ(done.IsOk(), test.size > 0) << done.Source() << ' ' << done.Line();
    if (!made) continue;
    const bool isSheet = test.way == EThick::Sheet;
    EXPECT_EQ(made->IsSolid(), !isSheet);
    // A sheet has no volume to compare, so its area is checked instead.
    EXPECT_NEAR(isSheet ? Measured(made).area : Measured(made).volume, test.size, 1e-6);
    ExpectLinked(*made);
    std::vector<FaceDistance> faces = test.faces;
    // The accepted distances leave room for a fifth more: the ring's 1.5 becomes 1.8 and its tube
    // 2.8, still below 3. Names from the first body have to be found in this one.
    for (FaceDistance& face : faces) face.distance *= 1.2;
    ASSERT_TRUE(Thicken(7, *test.body, faces, test.way, thicker).IsOk());
    EXPECT_EQ(CountLost(*made, *thicker), 0u);
  }
}

TEST(Thicken, LeavesNoCrackInTheCornerOfAnAngle) {
  // Leaves an angle 5 long with legs 0.8 thick, one 5 wide and the other 2.8 high.
  const TopologyPtr angle = Published(1, Without(Block(5, 5, 2.8), Block(7, 5, 3, {-1, 0.8, 0.8})));
  const FaceDistance faces[] = {
      {FaceAt(*angle, 2.5, 0.8, 2), 0.5}, {FaceAt(*angle, 0, 0.4, 0.4), 0.5}, {FaceAt(*angle, 5, 0.4, 0.4), 0.5}};
  TopologyPtr walls;
  ASSERT_TRUE(Thicken(7, *angle, faces, EThick::Solid, walls).IsOk());
  const TopologyPtr thicker = Cut(EBoolean::Unite, angle, walls);
  // The upright leg gets 0.5 thicker over a height of 2, so the section grows from 5.6 to 6.6, and
  // both ends make the length 6.
  EXPECT_NEAR(Measured(thicker).volume, 6 * 6.6, 1e-6);
  // The outline of the section is 2 * (5 + 2.8) = 15.6 long. A narrow crack would hardly change
  // the volume, but its two sides would add to the area.
  EXPECT_NEAR(Measured(thicker).area, 2 * 6.6 + 6 * 15.6, 1e-6);
}

// Its sides lean by half a degree, so that two of them meet almost square. Only a step at the bottom is thick enough.
TEST(Thicken, LeavesNoFinsBesideWhatItIsCutFrom) {
  // The lean draws the top in by about 0.044 on each of the four sides, over a height of 5.
  const double in = 5 * std::tan(kPi / 360);
  const TopologyPtr plain = Published(1, BRepPrimAPI_MakeWedge(8, 5, 6, in, in, 8 - in, 6 - in).Solid());
  const TopologyPtr hole = Published(2, BRepPrimAPI_MakeCylinder(gp_Ax2({-1, 2, 3}, gp::DX()), 0.5, 20).Solid());
  // Each body comes with the number of faces that should be left. The hole runs along X, right
  // through the side that is thickened.
  for (const auto& [block, faces] : {std::pair(plain, 7u), std::pair(Cut(EBoolean::Subtract, plain, hole), 10u)}) {
    const FaceDistance side{FaceAt(*block, 8, 0.5, 3), -1};
    TopologyPtr wall;
    ASSERT_TRUE(Thicken(7, *block, {&side, 1}, EThick::Flush, wall).IsOk());
    const TopologyPtr left = Cut(EBoolean::Subtract, block, wall);
    // A fin could remain as a loose lump or as extra faces on the body, so both are counted.
    EXPECT_EQ(left->Lumps().size(), 1u);
    EXPECT_EQ(left->Faces().size(), faces);
  }
}

// Round the tip of a hull its surface looks to all sides: the moved one would be open there.
TEST(Thicken, RefusesATipThatItCannotClose) {
  // The arc has a radius of sqrt(5) and stays open. With a bare point as second section, the hull
  // is a sheet that runs to a tip.
  const SpaceCurve arc{1, SpaceCurve::Kind::Arc, {{2, 0, 0}, {-2, 0, 0}}, {0, -1, 0}, WrgVector3d::kZAxis};
  TopologyPtr rim, hull, made;
  ASSERT_TRUE(MakeWire(8, {&arc, 1}, rim).IsOk());
  ASSERT_TRUE(Loft(5, {.sections = {{rim}, {{}, {0, 0, 5}}}, .isSheet = true}, hull).IsOk());
  const EntityName side = hull->Faces()[0].name;
  for (const double thickness : {0.2, -0.2}) {
    const FaceDistance face{side, thickness};
    EXPECT_EQ(Thicken(7, *hull, {&face, 1}, EThick::Solid, made).Code(), E_TooThickForTip) << thickness;
  }
}

TEST(LiftFaces, UprightFacesCloseTheGaps) {
  std::vector<TopologyPtr> strips;
  for (int i = 0; i < 3; ++i) {
    // Each strip is 2 wide and 4 long and lies beside the last, so the row has an area of 3 * 8 =
    // 24.
    strips.push_back(Published(10 + i, BRepBuilderAPI_MakeFace(gp_Pln(), 2 * i, 2 * i + 2, 0, 4).Shape()));
  }
  TopologyPtr row;
  ASSERT_TRUE(Stitch(5, strips, 1e-5, true, row).IsOk());
  ASSERT_EQ(row->Faces().size(), 3u);
  const EntityName left = FaceAt(*row, 1, 2, 0), middle = FaceAt(*row, 3, 2, 0);
  const struct {
    std::vector<FaceDistance> faces;
    // Upright faces of 4 by 1 arise where a lifted strip meets one that stays: two for the middle
    // strip, one if the left goes along. The free outer edges get none.
    double area;
  } cases[] = {{{{middle, 1}}, 24 + 8}, {{{middle, -1}}, 24 + 8}, {{{left, 1}, {middle, 1}}, 24 + 4}};
  for (const auto& test : cases) {
    TopologyPtr lifted;
    const HWxResult done = LiftFaces(7, *row, test.faces, lifted);
    ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
    EXPECT_NEAR(Measured(lifted).area, test.area, 1e-6);
    EXPECT_EQ(CountLost(*row, *lifted), 0u);
    // One shell means that the upright faces really join the strips and do not just stand between
    // them.
    EXPECT_EQ(lifted->Shells().size(), 1u);
    ExpectLinked(*lifted);
  }
}

TEST(UniformSection, MovesWhatLiesInFrontOfThePlane) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const TopologyPtr holed = Published(1, Without(Block(10, 6, 4), Rod(0.8, 9, {2, 2, -1})));
  const double volume = Measured(holed).volume;
  const struct {
    TopologyPtr body;
    // The section is 6 * 4 = 24, so 2 more add 48 to 240. At x = 2 the plane cuts the hole in its
    // middle, where 1.6 * 4 is missing from the section. A plane at 12 misses the block, and -7 is
    // more than the 6 that lie in front of x = 4.
    double at, distance, volume;  // 0: refused
  } cases[] = {{block, 4, 2, 288},          {block, 4, -2, 192}, {holed, 2, 2, volume + 48 - 1.6 * 4 * 2},
               {holed, 7, -1, volume - 24}, {block, 12, 2, 0},   {block, 4, -7, 0}};
  for (const auto& test : cases) {
    TopologyPtr made;
    // The direction has length 2 and still the body moves by the distance as given.
    const HWxResult done = UniformSection(7, *test.body, {test.at, 0, 0}, {2, 0, 0}, test.distance, made);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line();
    if (!made) continue;
    EXPECT_NEAR(Measured(made).volume, test.volume, 1e-6);
    EXPECT_EQ(CountLost(*test.body, *made), 0u);
    ExpectLinked(*made);
  }
}
