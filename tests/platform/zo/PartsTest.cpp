#include <gtest/gtest.h>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "zo/ZOxBrepComponent.h"
#include "zo/ZOxMeshUtil.h"

TEST(MeshUtil, SeparatesConnectedPieces) {
  using Lists = std::vector<ZOxMeshUtil::Indices>;
  const std::vector<char> vertices{'a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'};
  std::vector<std::vector<char>> positions;
  Lists pieces, maps, facets;
  // Facets 0 and 3 share only vertex 4; vertex 7 is unused.
  const ZOxMeshUtil::Indices indices{4, 0, 1, 2, 3, 5, 3, 2, 5, 6, 4, 1};
  ASSERT_TRUE(ZOxMeshUtil::SeparateMesh(nullptr, vertices, indices, positions, pieces, maps, facets).IsOk());
  EXPECT_EQ(positions, (std::vector<std::vector<char>>{{'e', 'a', 'b', 'g'}, {'c', 'd', 'f'}}));
  EXPECT_EQ(pieces, (Lists{{0, 1, 2, 3, 0, 2}, {0, 1, 2, 1, 0, 2}}));
  EXPECT_EQ(maps, (Lists{{4, 0, 1, 6}, {2, 3, 5}}));
  EXPECT_EQ(facets, (Lists{{0, 3}, {1, 2}}));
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
  EXPECT_FALSE(component->GetFeatureTypes({3, 2, 4}, types));
  EXPECT_EQ(types, (std::vector<std::uint16_t>{30}));
  const UloRef<ZOxBrepFeature> inner = component->GetFeature({3, 1});
  component->Remove(3);
  EXPECT_FALSE(inner);
  EXPECT_FALSE(component->GetFeature({3}));
  EXPECT_EQ(component->GetFeature({4})->GetType(), 40);
  Ulo::Delete(component);
  EXPECT_EQ(segment->CountObjects(), 0u);
}
