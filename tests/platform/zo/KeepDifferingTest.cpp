/*
 * Checks that KeepDiffering, which rewrites both bodies it is given, takes away what they have in
 * common and leaves two null pointers where nothing differs.
 */
#include "zo/cut/KeepDiffering.h"

#include <gtest/gtest.h>

#include "Cuts.h"

using namespace zox;

TEST(KeepDiffering, LeavesWhatIsThereOfEitherBody) {
  const TopologyPtr hole = Peg(2, 0.7, 4, {3, 5, -1}), boss = Cuboid(3, 1, 1, 3, {30, 15, 2});
  TopologyPtr plate = Cuboid(1, 60, 20, 2, {0, 0, 0}), raised;
  ASSERT_TRUE(Combine(2, EBoolean::Subtract, *plate, {&hole, 1}, plate).IsOk());
  ASSERT_TRUE(Combine(3, EBoolean::Unite, *plate, {&boss, 1}, raised).IsOk());
  TopologyPtr before = plate, after = raised;
  ASSERT_TRUE(KeepDiffering(4, before, after).IsOk());
  EXPECT_NEAR(VolumeOf(after) - VolumeOf(before), 3, 1e-9);
  // The boss has 1 * 1 * 3 = 3 and the whole plate nearly 2400, so the plate must be gone.
  EXPECT_LT(VolumeOf(after), 5);

  before = after = plate;
  ASSERT_TRUE(KeepDiffering(4, before, after).IsOk());
  EXPECT_FALSE(before || after);
}
