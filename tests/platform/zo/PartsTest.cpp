/*
 * Checks on small made-up data how a mesh falls into connected pieces, how a component keeps
 * features by path, and how pattern data survive being stored. The last two tests create their
 * objects in the segment of a database and reach them through references. The storing test loads
 * the saved segment into a second database and from then on looks at what was read.
 */
#include <gtest/gtest.h>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "zo/handles/ZOxBrepPatterns.h"
#include "zo/mesh/ZOxMeshUtil.h"

TEST(MeshUtil, SeparatesConnectedPieces) {
  using Lists = std::vector<ZOxMeshUtil::Indices>;
  const std::vector<char> vertices{'a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'};
  std::vector<std::vector<char>> positions;
  Lists pieces, maps, facets;
  // Facets 0 and 3 share only vertex 4; vertex 7 is unused.
  const ZOxMeshUtil::Indices indices{4, 0, 1, 2, 3, 5, 3, 2, 5, 6, 4, 1};
  ASSERT_TRUE(ZOxMeshUtil::SeparateMesh(nullptr, vertices, indices, positions, pieces, maps, facets).IsOk());
  // Vertices are numbered anew in the order in which a piece first uses them: 4, 0, 1, then 6.
  // Facet 3, given as 6, 4, 1, so becomes 3, 0, 2.
  EXPECT_EQ(positions, (std::vector<std::vector<char>>{{'e', 'a', 'b', 'g'}, {'c', 'd', 'f'}}));
  EXPECT_EQ(pieces, (Lists{{0, 1, 2, 3, 0, 2}, {0, 1, 2, 1, 0, 2}}));
  EXPECT_EQ(maps, (Lists{{4, 0, 1, 6}, {2, 3, 5}}));
  EXPECT_EQ(facets, (Lists{{0, 3}, {1, 2}}));
  // Index 8 is one past the eight vertices. The failed call must also empty what the call before
  // has left.
  EXPECT_FALSE(ZOxMeshUtil::SeparateMesh(nullptr, vertices, {0, 1, 8}, positions, pieces, maps, facets).IsOk());
  EXPECT_TRUE(positions.empty() && pieces.empty());
}

TEST(BrepComponent, FeaturesByPath) {
  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"s", nullptr);
  auto* component = Ulo::New<ZOxBrepComponent>(segment);
  for (const auto& [path, type] : std::map<ZOxBrepComponent::Path, std::uint16_t>{
           {{3}, 30}, {{3, 1}, 31}, {{3, 1, 4}, 34}, {{4}, 40}, {{5, 1}, 51}}) {
    component->Add(path, Ulo::New<ZOxBrepFeature>(segment, type));
  }
  std::vector<std::uint16_t> types;
  EXPECT_TRUE(component->GetFeatureTypes({3, 1, 4}, types));
  EXPECT_EQ(types, (std::vector<std::uint16_t>{30, 31, 34}));
  // Nothing is at {3, 2}, so the walk ends there, but the type met on the way stays in the list.
  EXPECT_FALSE(component->GetFeatureTypes({3, 2, 4}, types));
  EXPECT_EQ(types, (std::vector<std::uint16_t>{30}));
  const UloRef<ZOxBrepFeature> inner = component->GetFeature({3, 1});
  // Features below the removed one go with it, and a reference to such a feature turns null
  // instead of keeping it alive.
  component->Remove(3);
  EXPECT_FALSE(inner);
  EXPECT_FALSE(component->GetFeature({3}));
  EXPECT_EQ(component->GetFeature({4})->GetType(), 40);
  Ulo::Delete(component);
  EXPECT_EQ(segment->CountObjects(), 0u);
}

TEST(BrepComponent, PatternsAreStoredWithTheirData) {
  ZOxRectangularPatternData grid;
  grid.directions = {{{{1, 0, 0}, 3, 2.5, true}, {{0, 1, 0}, 4, 1, false}}};
  for (int i = 0; i < 12; ++i) grid.transforms.push_back(WrgMatrix3d::translation({2.5 * (i / 4 - 1), i % 4 + 0., 0}));
  grid.suppressed = {6};
  ZOxDerivedComponentData derived;
  derived.scale = 2;
  UloDatabase database, copy;
  UloSegment* segment = database.CreateSegment(L"s", nullptr);
  segment->SetRoot(0, UloRef<ZOxBrepFeature>(Ulo::New<ZOxBrepRectangularPattern>(segment, 7, grid)));
  segment->SetRoot(1, UloRef<ZOxBrepFeature>(Ulo::New<ZOxBrepDerivedComponent>(segment, 8, derived)));
  UloSegment* read = copy.CreateSegment(L"s", nullptr);
  HWxResult partial;
  ASSERT_TRUE(UloLoader::Load(*read, UloLoader::Save(*segment), partial).IsOk() && partial.IsOk());
  const UloRef<ZOxBrepRectangularPattern> pattern(read->GetRoot(0));
  ASSERT_TRUE(pattern);
  EXPECT_FALSE(UloRef<ZOxBrepMirrorPattern>(read->GetRoot(0)));
  EXPECT_EQ(UloRef<ZOxBrepDerivedComponent>(read->GetRoot(1))->Data().ScaleFactor(), 2);
  const ZOxRectangularPatternData& data = pattern->Data();
  // This pair counts from 0, so (1, 2) is 1 * 4 + 2 = 6. The pair converted below counts the first
  // direction from its middle: occurrence 6 gives (0, 2).
  EXPECT_TRUE(data.IsSuppressed(1, 2) && data.IsSuppressed(6) && !data.IsSuppressed(5));
  EXPECT_EQ(data.OccurrenceTransform(2, 3), WrgMatrix3d::translation({2.5, 3, 0}));
  for (std::uint32_t i = 0; i < data.NumOccurrences(); ++i) {
    const auto steps = data.ConvertOccurrenceIndexToNMIndex(i);
    EXPECT_EQ(data.ConvertNMIndexToOccurrenceIndex(steps), i);
    EXPECT_EQ(data.OccurrenceTransform(i), WrgMatrix3d::translation({2.5 * steps.first, 1. * steps.second, 0}));
  }
  EXPECT_EQ(data.ConvertTo1DIndex({3, 0}), 0xFFFFFFFFu);
}
