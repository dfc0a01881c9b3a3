/*
 * Moves chosen faces of small solids by a matrix and compares the volume that results with one
 * computed from the dimensions. A face is picked by a point that lies on it before the move, and
 * is then handed on by its name. Refusals stand in the same tables as results, so one loop checks
 * both. The last test also sends its shifts through the offset of faces and wants the same answer
 * from both ways.
 */
#include "zo/faces/MoveFaces.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <cmath>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/faces/Blends.h"

using namespace zox;

namespace {
// A cone that stands on the point
TopoDS_Shape Bevel(const gp_Pnt& at, double below, double above, double height) {
  // The first radius holds at the point and the second one at the height above it. With 0 below,
  // as under the drilled hole, this is a full cone with its tip at the point.
  return BRepPrimAPI_MakeCone(gp_Ax2(at, gp::DZ()), below, above, height).Solid();
}
}  // namespace

TEST(MoveFaces, NeighboursFollow) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const auto less = [](const TopologyPtr& body, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Subtract, body, Published(2, tool));
  };
  const auto more = [](const TopologyPtr& body, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Unite, body, Published(2, tool));
  };
  const TopologyPtr holed =
      less(less(less(block, Rod(0.8, 9, {2, 2, -1})), Rod(0.8, 9, {5, 3, -1})), Rod(0.5, 9, {8, 4, 2.5}));
  const double volume = Measured(holed).volume;
  // The rod rounds the end of the slot at x = 7, so the wall reaches x = 8. The slot is 2 wide and
  // 2 deep: its end moved by 1 takes away 1 * 2 * 2 = 4, and moved by -1.5 it gives back 6.
  const TopologyPtr slot = less(less(block, Block(4, 2, 4, {3, 2, 2})), Rod(1, 4, {7, 3, 2}));
  const TopologyPtr domed =
      Cut(EBoolean::Intersect, Published(1, Rod(3, 10)), Published(2, BRepPrimAPI_MakeSphere(8).Solid()));
  const TopologyPtr rounded = Published(1, Rounded(Block(10, 6, 4), 0.5));
  const TopologyPtr stepped = less(less(block, Rod(1, 9, {3, 3, -1})), Rod(1.5, 9, {3, 3, 3}));
  const TopologyPtr bored = less(block, Rod(1, 9, {3, 3, -1}));
  const TopologyPtr sunk = less(bored, Bevel({3, 3, 3.7}, 1, 1.3, 0.3));
  const TopologyPtr screwed = less(bored, Bevel({3, 3, 2.1}, 1, 2.9, 1.9));
  const TopologyPtr narrow = less(less(block, Rod(0.8, 9, {3, 3, 2})), Rod(1, 9, {3, 3, 2.6}));
  const TopologyPtr drilled =
      less(less(less(block, Rod(1, 9, {3, 3, 2})), Bevel({3, 3, 1.5}, 0, 1, 0.5)), Bevel({3, 3, 3.7}, 1, 1.3, 0.3));
  const TopologyPtr knob =
      more(more(more(block, Rod(1, 2.7, {3, 3, 3})), Bevel({3, 3, 5.7}, 1, 0.7, 0.3)), Bevel({3, 3, 4}, 1.3, 1, 0.3));
  const double lean = std::cos(kPi / 18), leanTwice = std::cos(kPi / 9);
  // The turned hole is a bore along a leaning axis, 4 / lean long, less the 0.3 of the chamfer.
  // The chamfer belongs to a cone of 45 degrees with its tip 1.3 below the mouth; cut by the
  // slanting top, the cone holds (1.3 * lean / sqrt(leanTwice))^3 / 3, from which the tip of
  // height 1 is taken. In numbers: 4.062 - 0.3 + 0.435 = 4.196.
  const double leaning = 4 / lean - 0.3 + (std::pow(1.3 * lean / std::sqrt(leanTwice), 3) - 1) / 3;  // in π
  // The case that moves this mouth needs a point on the fillet. Its arc has the centre x = 4.3, z
  // = 3.7, and 0.3 from there at 45 degrees gives 4.088 and 3.912.
  const Blend mouth{101, 0.3, FaceAt(*bored, 4, 3, 1), FaceAt(*bored, 9, 3, 4), {4, 3, 4}};
  TopologyPtr eased;
  ASSERT_TRUE(BlendAgain(2, *bored, {&mouth, 1}, eased).IsOk());
  const auto by = [](double x, double y, double z) { return WrgMatrix3d::translation({x, y, z}); };
  const double slope = std::tan(kPi / 18);
  // Only the part of a shift across a plane counts: the top moved by (1, 0, 1) gives 10 * 6 * 5 =
  // 300, while (1, 0, 0) leaves the plane where it is and is refused. The end turned into the slot
  // lies at x = 10 - 0.75 * z and cuts a wedge of 3 * 4 / 2 * 6 = 36 from 224. The slot was
  // already empty there over a triangle of 1 by 4 / 3, 2 wide, so 4 / 3 come back.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<WrgPoint3d> at;
    WrgMatrix3d move;
    double volume;  // 0: refused
  } cases[] = {
      {"the top, aslant", block, {{5, 3, 4}}, by(1, 0, 1), 300},
      {"the top, sideways", block, {{5, 3, 4}}, by(1, 0, 0), 0},
      {"nowhere", block, {{5, 3, 4}}, {}, 240},
      {"two sides", block, {{0, 3, 2}, {5, 0, 2}}, by(-1, -1, 0), 11 * 7 * 4},
      {"a hole, sideways", holed, {{2.8, 2, 2}}, by(0, 2, 0), volume},
      {"a hole, over the edge", holed, {{2.8, 2, 2}}, by(-2, 0, 0), volume + kPi * 0.64 * 4 / 2},
      {"the wall of a blind hole", holed, {{8.5, 4, 3}}, by(-1, 0, 0), volume},
      {"a blind hole, down", holed, {{8.5, 4, 3}, {8, 4, 2.5}}, by(0, 0, -1), volume - kPi * 0.25},
      {"the upper part of a stepped hole", stepped, {{4.5, 3, 3.5}}, by(0.3, 0, 0), Measured(stepped).volume},
      {"a hole with its rounded mouth", eased, {{4, 3, 1}, {4.088, 3, 3.912}}, by(4, 0, 0), Measured(eased).volume},
      {"a chamfered hole by its wall", sunk, {{4, 3, 1}}, by(0.1, 1, 0), Measured(sunk).volume},
      {"not up, where its chamfer would stay", sunk, {{4, 3, 1}}, by(0, 1, 0.1), 0},
      {"a hole by its wall, with a larger countersink", screwed, {{4, 3, 0.5}}, by(4, 0, 0), Measured(screwed).volume},
      {"the lower part of a stepped hole", narrow, {{3.8, 3, 2.3}}, by(2, 0, 0), Measured(narrow).volume},
      {"a drilled hole by its wall", drilled, {{4, 3, 3}}, by(4, 0, 0), Measured(drilled).volume},
      {"a knob by its wall", knob, {{4, 3, 5}}, by(4, 0, 0), Measured(knob).volume},
      {"the end of a slot, out", slot, {{8, 3, 3}}, by(1, 0, 0), Measured(slot).volume - 4},
      {"and in", slot, {{8, 3, 3}}, by(-1.5, 0, 0), Measured(slot).volume + 6},
      {"the end of a slot, aslant", slot, {{8, 3, 3}}, by(1, 1, 0), 0},
      {"a dome, up", domed, {{0, 0, 8}}, by(0, 0, 1), Measured(domed).volume + 9 * kPi},
      {"between fillets", rounded, {{5, 3, 4}}, by(0, 0, 1), Measured(rounded).volume + 60 - 0.25 * (4 - kPi)},
      {"one of two rods that touch",
       Cut(EBoolean::Unite, Published(1, Rod(1, 3, {1, 2, 0})), Published(2, Rod(1, 3, {-1, 2, 0}))),
       {{1, 1, 1.3}},
       by(0.1, 0, 0.5),
       0},
      {"the top, turned",
       block,
       {{5, 3, 4}},
       WrgMatrix3d::rotation(-kPi / 18, WrgVector3d::kYAxis, {0, 0, 4}),
       240 + 6 * 50 * slope},
      {"an end, turned by less than can be seen",
       block,
       {{10, 3, 2}},
       WrgMatrix3d::rotation(1e-9, WrgVector3d::kYAxis, {10, 0, 0}),
       240},
      {"an end, turned over", block, {{10, 3, 2}}, WrgMatrix3d::rotation(kPi, WrgVector3d::kYAxis, {10, 0, 0}), 0},
      {"an end, turned within its plane",
       block,
       {{10, 3, 2}},
       WrgMatrix3d::rotation(kPi / 4, WrgVector3d::kXAxis, {10, 3, 2}),
       0},
      {"an end, turned to the other one",
       block,
       {{10, 3, 2}},
       WrgMatrix3d::rotation(kPi, WrgVector3d::kYAxis, {5, 3, 2}),
       0},
      {"an end, turned into a slot through the body",
       less(block, Block(2, 2, 6, {6, 2, -1})),
       {{10, 3, 2}},
       WrgMatrix3d::rotation(-std::atan(0.75), WrgVector3d::kYAxis, {10, 0, 0}),
       224 - 36 + 4. / 3},
      {"a hole, turned",
       holed,
       {{2.8, 2, 2}},
       WrgMatrix3d::rotation(kPi / 9, WrgVector3d::kYAxis, {2, 2, 2}),
       volume + kPi * 0.64 * 4 * (1 - 1 / std::cos(kPi / 9))},
      {"a countersunk hole, turned",
       sunk,
       {{4, 3, 1}, {4.15, 3, 3.85}},
       WrgMatrix3d::rotation(kPi / 18, WrgVector3d::kYAxis, {3, 3, 4}),
       240 - kPi * leaning},
      {"the whole body", block, {{0, 3, 2}, {10, 3, 2}, {5, 0, 2}, {5, 6, 2}, {5, 3, 0}, {5, 3, 4}}, by(1, 2, 3), 240},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    std::vector<EntityName> faces;
    for (const WrgPoint3d& at : test.at) faces.push_back(FaceAt(*test.body, at.x, at.y, at.z));
    TopologyPtr moved;
    const HWxResult done = MoveFaces(7, *test.body, faces, test.move, moved);
    EXPECT_EQ(done.IsOk(), test.volume > 0) << done.Source() << ' ' << done.Line() << ' ' << std::hex << done.Code();
    if (!moved) continue;
    EXPECT_NEAR(Measured(moved).volume, test.volume, 1e-5);
    // The volume would not show a lost name, so every face of the old body needs at least one in
    // the new body that comes from it.
    for (const Face& face : test.body->Faces()) {
      const auto isOf = [&](const Face& now) { return moved->ComesFrom(now.name, face.name); };
      EXPECT_TRUE(std::ranges::any_of(moved->Faces(), isOf));
    }
    ExpectLinked(*moved);
  }
}

// Three walls of a nut go where the others lead them, whichever way it is turned.
TEST(MoveFaces, WallsBetweenOthersAreNoChamfers) {
  for (const double turn : {0.0, 0.1, 0.2}) {
    BRepBuilderAPI_MakePolygon outline;
    const auto add = [&](int corner) {
      const double at = turn + corner * kPi / 3;
      outline.Add(gp_Pnt(2 * std::cos(at), 2 * std::sin(at), 0));
    };
    for (int corner = 0; corner < 6; ++corner) add(corner);
    outline.Close();
    const BRepBuilderAPI_MakeFace face(outline.Wire());
    const TopologyPtr nut = Cut(EBoolean::Unite, Published(1, Block(9, 9, 2, {-4, -4, -1})),
                                Published(2, BRepPrimAPI_MakePrism(face, gp_Vec(0, 0, 3)).Shape()));
    std::vector<EntityName> walls;
    // Every other wall is picked at the middle of its side, which is sqrt(3) from the axis when
    // the corners are at 2, and at z = 2, halfway up the part above the block.
    for (const int side : {0, 2, 4}) {
      const double at = turn + (side + 0.5) * kPi / 3;
      walls.push_back(FaceAt(*nut, std::sqrt(3) * std::cos(at), std::sqrt(3) * std::sin(at), 2));
    }
    TopologyPtr moved;
    ASSERT_TRUE(MoveFaces(7, *nut, walls, WrgMatrix3d::translation({0.1, 0.05, 0}), moved).IsOk());
    // The normals of the three walls are 120 degrees apart, so their distances add up to 0 and
    // only the squares matter. These add up to 1.5 * (0.01 + 0.0025) = 0.01875; divided by sqrt(3)
    // that is the area lost, and times the height 2 it is 0.0216506. The turn of the nut does not
    // enter.
    EXPECT_NEAR(Measured(nut).volume - Measured(moved).volume, 0.0216506, 1e-6);
  }
}

// A face may go through a plate, but not take it away below what stands on it.
TEST(MoveFaces, LeaveNothingStandingAlone) {
  const TopologyPtr plate = Published(1, Block(10, 6, 4));
  const TopologyPtr inner = Cut(EBoolean::Unite, plate, Published(2, Block(2, 2, 2, {2, 2, 3})));
  const TopologyPtr flush = Cut(EBoolean::Unite, plate, Published(2, Block(2, 2, 2, {2, 0, 3})));
  const TopologyPtr holed = Cut(EBoolean::Subtract, plate, Published(2, Block(2, 2, 2, {2, 2, 2})));
  // The boss ends at z = 5 and the plate at z = 4. The top of the boss moved down by 2 leaves a
  // dent of 2 * 2 * 1 = 4 in the plate, hence 236; moved down by 6 it leaves a hole of 2 * 2 * 4 =
  // 16, hence 224.
  const struct {
    const char* name;
    TopologyPtr body;
    WrgPoint3d at;
    WrgVector3d by;
    double volume;  // 0: refused
  } cases[] = {
      {"an end, past a boss", inner, {10, 3, 2}, {-9, 0, 0}, 24 + 4},
      {"through the plate", inner, {10, 3, 2}, {-11, 0, 0}, 0},
      {"below a boss at its side", flush, {10, 3, 2}, {-11, 0, 0}, 0},
      {"the top of a boss, level with the plate", inner, {3, 3, 5}, {0, 0, -1}, 240},
      {"into the plate", inner, {3, 3, 5}, {0, 0, -2}, 236},
      {"through it", inner, {3, 3, 5}, {0, 0, -6}, 224},
      {"the floor of a pocket, through the plate", holed, {3, 3, 2}, {0, 0, -3}, 224},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const EntityName face = FaceAt(*test.body, test.at.x, test.at.y, test.at.z);
    // All shifts in the table go straight against the outward normal of their face, so each one
    // equals an offset by minus its length.
    const FaceDistance distance{face, -test.by.length()};
    TopologyPtr moved, offset;
    EXPECT_EQ(MoveFaces(7, *test.body, {&face, 1}, WrgMatrix3d::translation(test.by), moved).IsOk(), test.volume > 0);
    EXPECT_EQ(OffsetBlendedFaces(7, *test.body, {&distance, 1}, offset).IsOk(), test.volume > 0);
    for (const TopologyPtr& made : {moved, offset}) {
      if (made) {
        EXPECT_NEAR(Measured(made).volume, test.volume, 1e-5);
      }
    }
  }
}
