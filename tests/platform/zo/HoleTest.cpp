/*
 * Tests DrillHoles, which takes holes of one form out of a body at one or more places. What is
 * taken off is measured as a difference of volumes and compared with a figure worked out by hand;
 * places or forms that cannot be drilled must be refused. Further tests check that the sides of
 * holes keep their names when the form or the list of places changes, and that a hole can end at a
 * given face.
 */
#include "zo/details/Hole.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <cmath>

#include "Made.h"

using namespace zox;

namespace {

// A depth of 0 stands for a hole that goes through, as when the field is left out. The depth
// counts from the mouth and includes mouthDepth.
HoleForm Counterbored(double radius, double depth, double mouth, double mouthDepth) {
  return {.radius = radius, .depth = depth, .mouth = mouth, .mouthDepth = mouthDepth};
}

}  // namespace

TEST(Hole, TakesOffWhatItsFormSays) {
  const double r = 0.3, tip = 118 * kPi / 180;
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  // The top of the ramp rises by 1 in 5 along x.
  const gp_Ax2 slope({-2, -1, 1.6}, gp_Dir(-0.2, 0, 1), gp_Dir(1, 0, 0.2));
  // At x = 5 the slope has the height 1.6 + 7 / 5 = 3, where the case "on a slope" puts its hole.
  // What the slope adds on one side of the axis is missing on the other, so the volume is that of
  // a hole in a flat top.
  const TopologyPtr ramp = Cut(EBoolean::Subtract, block, Published(2, BRepPrimAPI_MakeBox(slope, 20, 10, 10).Solid()));
  const TopologyPtr pipe = Cut(EBoolean::Subtract, Published(1, Rod(4, 8)), Published(2, Rod(3, 8)));
  const WrgVector3d down(0, 0, -1);
  // The tip comes on top of the depth: radius 0.3 with 118° adds a cone 0.3 / tan(59°) = 0.18
  // high, so 0.5655 + 0.0170 = 0.5825. A countersink counts within it: from 0.5 to 0.3 at 90° it
  // is 0.2 deep and leaves 1.8 for the plain part. In the pipe slightly more than π · 0.25 · 0.6
  // goes, as the inner wall curves back beside the axis. The touching cases are exact, such as
  // radius 1 at a distance of 1 from the side.
  const struct {
    const char* name;
    TopologyPtr body;
    HoleForm form;
    std::vector<HolePlace> places;
    double taken;  // 0: refused
  } cases[] = {
      {"flat", block, {.radius = r, .depth = 2}, {{{5, 3, 4}, down, 1}}, kPi * r * r * 2},
      {"pointed", block, {.radius = r, .depth = 2, .tip = tip}, {{{5, 3, 4}, down, 1}}, 0.582476},
      {"flat, told by its angle",
       block,
       {.radius = r, .depth = 2, .tip = kPi},
       {{{5, 3, 4}, down, 1}},
       kPi * r * r * 2},
      {"through", block, {.radius = r}, {{{5, 3, 4}, down, 1}}, kPi * r * r * 4},
      {"counterbored", block, Counterbored(r, 2, 0.5, 0.4), {{{5, 3, 4}, down, 1}}, kPi * (r * r * 1.6 + 0.25 * 0.4)},
      {"countersunk",
       block,
       {.radius = r, .depth = 2, .mouth = 0.5, .mouthAngle = kPi / 2},
       {{{5, 3, 4}, down, 1}},
       kPi * (r * r * 1.8 + 0.2 * (0.25 + 0.15 + 0.09) / 3)},
      {"two", block, {.radius = r}, {{{2, 3, 4}, down, 1}, {{0, 2, 2}, {1, 0, 0}, 2}}, kPi * r * r * 14},
      {"from inside a pipe", pipe, {.radius = 0.5, .depth = 0.6}, {{{3, 0, 4}, {1, 0, 0}, 1}}, 0.479449},
      {"on a slope", ramp, Counterbored(0.5, 2, 0.8, 0.5), {{{5, 3, 3}, down, 1}}, 2.183407},
      {"beside the body", block, {.radius = r}, {{{15, 3, 4}, down, 1}}, 0},
      {"no wider at its mouth", block, Counterbored(r, 2, r, 0.4), {{{5, 3, 4}, down, 1}}, 0},
      {"not as deep as its mouth", block, Counterbored(r, 2, 0.5, 2), {{{5, 3, 4}, down, 1}}, 0},
      {"its mouth goes through", block, Counterbored(r, 0, 0.5, 4), {{{5, 3, 4}, down, 1}}, 0},
      {"touches a side", block, {.radius = 1}, {{{5, 1, 4}, down, 1}}, 0},
      {"touches a round side", Published(1, Rod(3, 5)), {.radius = 1}, {{{2, 0, 5}, down, 1}}, 0},
      {"touches a bore", pipe, {.radius = 0.5}, {{{3.5, 0, 8}, down, 1}}, 0},
      {"touch each other", block, {.radius = 1}, {{{3, 3, 4}, down, 1}, {{5, 3, 4}, down, 2}}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr drilled;
    const HWxResult done = DrillHoles(7, *test.body, test.form, test.places, nullptr, drilled);
    EXPECT_EQ(done.IsOk(), test.taken > 0) << done.Source() << ' ' << done.Line();
    // Refused cases leave no body, so there is nothing to measure.
    if (!drilled) continue;
    EXPECT_NEAR(Measured(test.body).volume - Measured(drilled).volume, test.taken, 1e-4);
    ExpectLinked(*drilled);
  }
}

// The bottom of a hole stays what it is when the hole gets a counterbore, and so do the holes when one is added.
TEST(Hole, SidesKeepTheirNames) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const auto drill = [&](const HoleForm& form, const std::vector<HolePlace>& places) {
    TopologyPtr drilled;
    EXPECT_TRUE(DrillHoles(7, *block, form, places, nullptr, drilled).IsOk());
    return drilled;
  };
  const WrgVector3d down(0, 0, -1);
  // The last number tells the holes apart, independent of their order. In the second call a new
  // hole comes first and shifts the others in the list, but 12 and 13 stay with their places.
  const HolePlace first{{2, 3, 4}, down, 11}, second{{5, 3, 4}, down, 12}, third{{8, 3, 4}, down, 13};
  const TopologyPtr plain = drill({.radius = 0.3, .depth = 2}, {second, third});
  const TopologyPtr other = drill(Counterbored(0.4, 3, 0.6, 1), {first, second, third});
  EXPECT_EQ(CountLost(*plain, *other), 0u);
  // The bottoms lie at different heights, 4 - 2 = 2 and 4 - 3 = 1, yet must be the same face by
  // name.
  EXPECT_EQ(FaceAt(*plain, 5, 3, 2), FaceAt(*other, 5, 3, 1));
  // Points on the walls, at radius 0.3 and 0.4. The second is taken at z = 2, below the
  // counterbore, which ends at z = 3.
  EXPECT_EQ(FaceAt(*plain, 8, 3.3, 3), FaceAt(*other, 8, 3.4, 2));
}

TEST(Hole, EndsAtAFace) {
  const TopologyPtr block = Published(1, Block(10, 6, 6));
  const TopologyPtr plane =
      Published(2, BRepBuilderAPI_MakeFace(gp_Pln({0, 0, 1}, gp_Dir(0, -0.5, 1)), 0, 1, 0, 1).Face());
  // The axis of the cylinder lies across, 4 below the mouth.
  const TopologyPtr round = Published(3, BRepPrimAPI_MakeCylinder(gp_Ax2({0, 3, 2}, gp::DX()), 2, 10).Solid());
  const std::uint32_t wall = round->Find(EntityKind::Face, FaceAt(*round, 5, 3, 4));
  // The round side alone, without the ends of the cylinder, so that the body to end at has a
  // single face.
  const TopologyPtr cylinder = Published(3, round->Kernel().faces[wall]);
  const struct {
    TopologyPtr end;
    // On the axis, at y = 3, the plane has the height 1 + 0.5 · 3 = 2.5, so the hole is 3.5 deep
    // on average. The cylinder takes a little more than π · 0.25 · 2 = 1.5708, because it falls
    // away on both sides of its top line.
    double taken;
  } cases[] = {{plane, kPi * 0.25 * 3.5}, {cylinder, 1.583166}};
  for (const auto& test : cases) {
    TopologyPtr drilled;
    const HolePlace place{{5, 3, 6}, {0, 0, -1}, 1};
    const HWxResult done = DrillHoles(7, *block, {.radius = 0.5}, {&place, 1}, test.end.get(), drilled);
    ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
    // 360 is the volume of the block, 10 × 6 × 6.
    EXPECT_NEAR(360 - Measured(drilled).volume, test.taken, 1e-5);
  }
}
