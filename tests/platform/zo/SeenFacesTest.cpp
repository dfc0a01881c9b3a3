/*
 * Places bodies inside or beside one another and counts the faces of each to which FindSeenFaces
 * gives a share above 0. The result holds a list for each placed body, in the order given, with a
 * number for each face, so seen[0] belongs to the first body. What hides what depends on the
 * places as well as on the shapes.
 */
#include "zo/simplify/SeenFaces.h"

#include <numbers>

#include "Made.h"
#include "zo/cut/Operations.h"

using namespace zox;

namespace {

std::size_t CountSeen(const std::vector<double>& faces) {
  return std::ranges::count_if(faces, [](double share) { return share > 0; });
}

}  // namespace

TEST(SeenFaces, AreThoseThatNothingHides) {
  const TopologyPtr block = Published(1, Block(1, 1, 1)),
                    closed = Published(2, Without(Block(5, 5, 5), Block(3, 3, 3, {1, 1, 1})));
  const TopologyPtr open = Published(3, Without(Block(5, 5, 2.2), Block(3, 3, 9, {1, 1, 1})));
  const WrgMatrix3d inside = WrgMatrix3d::translation({2, 2, 1});
  EXPECT_EQ(CountSeen(FindSeenFaces(std::array{PlacedBody{block, {}}}).front()), 6u);

  std::vector<std::vector<double>> seen = FindSeenFaces(std::array{PlacedBody{closed, {}}, PlacedBody{block, inside}});
  EXPECT_EQ(CountSeen(seen[0]), 6u);  // not those of the void
  EXPECT_EQ(CountSeen(seen[1]), 0u);
  seen = FindSeenFaces(std::array{PlacedBody{open, {}}, PlacedBody{block, inside}});
  // The 6 outer faces, 4 walls and the floor of the pocket. The block covers 1 by 1 of a floor of
  // 3 by 3, so the floor still counts.
  EXPECT_EQ(CountSeen(seen[0]), 11u);
  EXPECT_EQ(CountSeen(seen[1]), 5u);  // it stands on the floor

  // Each of two blocks that touch has one face hidden.
  const WrgMatrix3d beside = WrgMatrix3d::translation({1, 0, 0});
  for (const std::vector<double>& faces : FindSeenFaces(std::array{PlacedBody{block, {}}, PlacedBody{block, beside}})) {
    EXPECT_EQ(CountSeen(faces), 5u);
  }

  // Faces are told apart in a mirror, too, and where rounding turns a body a little.
  const WrgMatrix3d mirror = WrgMatrix3d::scaling(-1) * WrgMatrix3d::rotation(std::numbers::pi, {1, 0, 0});
  PlacedBody outer{Published(4, Block(4, 4, 4, {-2, -2, -2})), mirror};
  PlacedBody inner{Published(5, Block(2, 2, 2, {-1, -1, -1})), mirror};
  // The matrix comes to a reflection in x, and both cubes are centred on the origin, so it maps
  // them onto themselves. The first pass leaves it in the places; the second works it into the
  // bodies and clears the places.
  for (const bool isInPlace : {false, true}) {
    for (PlacedBody* body : {&outer, &inner}) {
      if (!isInPlace) continue;
      ASSERT_TRUE(Transform(*body->body, mirror, body->body).IsOk());
      body->place = {};
    }
    seen = FindSeenFaces(std::array{outer, inner});
    EXPECT_GT(std::ranges::min(seen[0]), 0.9);
    EXPECT_EQ(CountSeen(seen[1]), 0u);
  }
}
