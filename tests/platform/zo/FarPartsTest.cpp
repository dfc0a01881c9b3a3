/*
 * Tests cuts that leave out the parts of a body far from the tool. The local Cut asks FarParts
 * what can be left out and then has CutBothWays make the cut. Volumes, lumps and shells are
 * checked on fixed bodies, and a long run of random cuts checks that parts are in fact left out
 * often.
 */
#include "zo/cut/FarParts.h"

#include <gtest/gtest.h>

#include <random>

#include "Cuts.h"
#include "wrg/WrgMatrix3d.h"

using namespace zox;

namespace {
using enum EBoolean;

// Cuts; true when parts of the body were left out.
bool Cut(FeatureName feature, EBoolean operation, TopologyPtr& body, const TopologyPtr& tool) {
  // Asked before the cut, because the cut replaces the body.
  const bool hasFar = !FarParts(*body, {&tool, 1}).IsEmpty();
  CutBothWays(feature, operation, body, {&tool, 1});
  return hasFar;
}
}  // namespace

// What stands between two plates hangs on both: when a cut parts them, it keeps them together.
TEST(FarParts, HoldTogetherWhatTheCutParts) {
  TopologyPtr rack = Cuboid(1, 40, 10, 1, {0, 0, 0});
  Cut(2, Unite, rack, Cuboid(2, 1, 1, 8, {2, 4, 1}));
  for (const double x : {5, 8, 11, 35})
    Cut(static_cast<FeatureName>(x), Unite, rack, Cuboid(static_cast<FeatureName>(x), 1, 1, 8, {x, 4, 1}));
  Cut(50, Unite, rack, Cuboid(50, 40, 10, 1, {0, 0, 9}));
  // This cuts the post at x = 35 in two, so only the four posts away from the tool still join the
  // plates.
  Cut(51, Subtract, rack, Cuboid(51, 3, 3, 2, {34, 3, 4}));
  // Two plates of 400 and five posts of 8 make 840, less the 2 cut out of one post.
  EXPECT_NEAR(VolumeOf(rack), 838, 1e-9);
  EXPECT_EQ(rack->Lumps().size(), 1u);

  TopologyPtr box = Cuboid(1, 40, 10, 10, {0, 0, 0});
  Cut(2, Subtract, box, Cuboid(2, 38, 8, 9, {1, 1, 1}));
  // These windows in the wall at x = 0 end up as the only way from the inside to the outside. With
  // them the closed box has one shell; without them the cavity would have its own.
  for (const double y : {2, 4, 6})
    Cut(static_cast<FeatureName>(10 + y), Subtract, box, Cuboid(static_cast<FeatureName>(10 + y), 1, 1, 2, {0, y, 3}));
  Cut(50, Unite, box, Cuboid(50, 40, 10, 1, {0, 0, 10}));
  // 4000 - 2736 for the cavity - 3 × 2 for the windows + 400 for the lid.
  EXPECT_NEAR(VolumeOf(box), 1658, 1e-9);
  EXPECT_EQ(box->Shells().size(), 1u);
}

TEST(FarParts, AreInTheResultAsBefore) {
  TopologyPtr plate = Cuboid(1, 60, 20, 2, {0, 0, 0});
  // Two rows of 13 holes: i % 13 steps along x by 4, and i / 13 is a whole-number division, giving
  // y = 5 or 13.
  for (FeatureName i = 0; i < 26; ++i)
    Cut(10 + i, Subtract, plate, Peg(10 + i, 0.7, 4, {3 + 4. * (i % 13), 5. + i / 13 * 8, -1}));
  const TopologyPtr perforated = plate;
  EXPECT_TRUE(Cut(50, Unite, plate, Cuboid(50, 10, 20, 2, {60, 0, 0}))) << "flush";
  // The slit from x = 29 to 29.5 passes between the holes at 27 and 31, which reach to 27.7 and
  // 30.3.
  EXPECT_TRUE(Cut(51, Subtract, plate, Cuboid(51, 0.5, 30, 4, {29, -5, -1}))) << "in two, between holes";
  TopologyPtr mirrored;
  ASSERT_TRUE(Transform(*perforated, WrgMatrix3d({0, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, 0, 1}), mirrored).IsOk());
  // Mirroring moved the plate to x from -60 to 0, so the block now meets it flush at x = 0.
  EXPECT_TRUE(Cut(52, Unite, mirrored, Cuboid(52, 10, 20, 2, {0, 0, 0})));
}

TEST(FarParts, AreLeftOutOfRandomCuts) {
  std::mt19937 random(7);
  // Gives a number from 0 up to but not including size. The fixed seed and plain arithmetic keep
  // the sequence the same with every standard library, which its distributions would not promise.
  const auto at = [&](double size) { return size * static_cast<double>(random() % 1000003) / 1000003; };
  TopologyPtr body = Cuboid(1, 60, 40, 5, {0, 0, 0});
  int quick = 0;
  for (FeatureName i = 10; i < 90 && !testing::Test::HasFailure(); ++i) {
    const bool adds = random() % 3 == 0;  // on top; pockets and holes come from below
    // Additions start 0.5 inside the plate, so they overlap it. Cuts start 1 below it and, being
    // 1.3 to 7.3 high, end as pockets or go through its 5.
    const WrgPoint3d foot{at(58), at(38), adds ? 4.5 : -1};
    const double height = 1.3 + at(adds ? 2 : 6);
    const TopologyPtr tool =
        random() % 2 ? Peg(i, 0.3 + at(1.5), height, foot) : Cuboid(i, 0.5 + at(3), 0.5 + at(3), height, foot);
    quick += Cut(i, adds ? Unite : Subtract, body, tool);
  }
  // Out of 80 cuts more than half must have left something out, or the shortcut has stopped
  // working even though the results are right.
  EXPECT_GT(quick, 40);
}
