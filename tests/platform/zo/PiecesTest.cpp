/*
 * Takes bodies apart and puts them together, and checks that faces keep their names on the way.
 * Names, not indices, identify a face before and after, while surface areas and numbers of lumps
 * show that the right parts are there.
 */
#include "zo/cut/Pieces.h"

#include "Made.h"

using namespace zox;

TEST(Pieces, KeepsSomeFacesAndWholeSolids) {
  const TopologyPtr two = Cut(EBoolean::Unite, Published(1, Block(4, 3, 2)), Published(2, Block(1, 1, 1, {9, 0, 0})));
  const EntityName top = FaceAt(*two, 2, 1.5, 2), bottom = FaceAt(*two, 2, 1.5, 0);
  const auto without = [&](EntityName gone) {
    // The name is captured by value because the returned function outlives the parameter.
    return [&two, gone](std::uint32_t face) { return two->Faces()[face].name != gone; };
  };
  TopologyPtr kept;
  ASSERT_TRUE(KeepFaces(*two, without(top), kept).IsOk());
  EXPECT_EQ(kept->Lumps().size(), 2u);
  // The large block has 2 * (12 + 8 + 6) = 52 and loses its top of 12, and the cube adds 6. Only
  // the cube stays closed.
  EXPECT_NEAR(Measured(kept).area, 52 - 12 + 6, 1e-9);
  EXPECT_EQ(std::ranges::count(kept->Lumps(), true, &Lump::closed), 1);
  EXPECT_EQ(CountLost(*two, *kept), 1u);
  ASSERT_TRUE(
      KeepFaces(
          *two, [&](std::uint32_t face) { return two->Faces()[face].name == top || two->Faces()[face].name == bottom; },
          kept)
          .IsOk());
  // Top and bottom don't touch each other, so they form two lumps.
  EXPECT_EQ(kept->Lumps().size(), 2u);
  EXPECT_NEAR(Measured(kept).area, 24, 1e-9);
  // A body without faces is refused.
  EXPECT_FALSE(KeepFaces(
                   *two, [](std::uint32_t) { return false; }, kept)
                   .IsOk());
}

TEST(Pieces, PutsSolidsAndSheetsSideBySide) {
  const TopologyPtr block = Published(1, Block(4, 3, 2));
  TopologyPtr top, all;
  const EntityName topId = FaceAt(*block, 2, 1.5, 2);
  ASSERT_TRUE(KeepFaces(
                  *block, [&](std::uint32_t face) { return block->Faces()[face].name == topId; }, top)
                  .IsOk());
  const TopologyPtr bodies[] = {top, block, block};
  // The second round has the same block twice, so its face names coincide and must still become
  // distinct.
  for (const std::span<const TopologyPtr> some : {std::span(bodies, 2), std::span(bodies, 3)}) {
    const HWxResult put = PutTogether(5, some, all);
    ASSERT_TRUE(put.IsOk()) << put.Source() << ' ' << put.Line();
    EXPECT_EQ(all->Lumps().size(), some.size());
    EXPECT_NEAR(Measured(all).area, 12 + 52 * (some.size() - 1.), 1e-9);
    ExpectLinked(*all);  // every face is found by its own name
  }
}

TEST(Pieces, KeepTheirNamesHoweverOftenTheyAreMoved) {
  TopologyPtr blocks[] = {Published(1, Block(4, 3, 2)), Published(2, Block(1, 1, 1, {9, 0, 0}))}, all;
  const WrgMatrix3d step = WrgMatrix3d::translation({1, 0, 0});
  for (TopologyPtr& block : blocks) ASSERT_TRUE(Transform(*block, step, block).IsOk());
  ASSERT_TRUE(PutTogether(5, blocks, all).IsOk());
  ASSERT_TRUE(Transform(*all, step, all).IsOk());
  std::vector<TopologyPtr> pieces;
  ASSERT_TRUE(Divide(*all, pieces).IsOk());
  ASSERT_EQ(pieces.size(), 2u);
  // Pieces come back in the order in which the blocks were put together.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(CountLost(*blocks[i], *pieces[i]), 0u);
}
