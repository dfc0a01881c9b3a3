/*
 * Compares two ways of combining a body with many tools: place by place, and all at once. Rows of
 * pegs or random tools are cut from a plate or added to it after an earlier round has already made
 * it uneven. Some tests also ask whether the body and tools qualify for the first way, since
 * otherwise the comparison would say little about it.
 */
#include "zo/cut/PlaceByPlace.h"

#include <gtest/gtest.h>

#include <random>

#include "Cuts.h"

using namespace zox;

namespace {
using enum EBoolean;

// Pegs in rows, 4 apart, each under a name of its own
std::vector<TopologyPtr> Pegs(FeatureName first, int columns, int rows, const WrgPoint3d& foot, double radius,
                              double height = 8) {
  std::vector<TopologyPtr> pegs;
  for (int i = 0; i < columns * rows; ++i) {
    // Tool i stands in column i % columns and row i / columns, so with 8 columns tool 10 is at (8,
    // 4) from the foot.
    const WrgVector3d step{4. * (i % columns), 4. * (i / columns), 0};
    pegs.push_back(Peg(first + static_cast<FeatureName>(i), radius, height, foot + step));
  }
  return pegs;
}

bool IsCutByPlace(EBoolean operation, const TopologyPtr& body, std::span<const TopologyPtr> tools) {
  std::vector<PlaceByPlace::Place> places;
  // The first 20 tools decide, so callers must pass at least that many.
  return PlaceByPlace(operation, body->Kernel().shape).Find(tools.first(20), places);
}
}  // namespace

// Each tool runs into what earlier ones have made, so that no two are alike.
TEST(PlaceByPlace, CutsWhatOverlaps) {
  // A step of 1.5 makes a tool of radius 1 overlap its own predecessor, but not the next one,
  // which is 2.5 away. The hollows in the last case lie between the holes, from height 0.5 to 1.5
  // in a plate of 3, and so reach no surface.
  const struct {
    const char* name;
    EBoolean before, operation;
    WrgVector3d step;
    double radius;
    bool isByPlace;
  } cases[] = {
      {"slots of holes", Subtract, Subtract, {1.5, 0, 0}, 1, true},
      {"pins between holes", Subtract, Unite, {1.5, 0, 1}, 1, true},
      {"holes through the foot of pins", Unite, Subtract, {1.5, 0, 1}, 1, true},
      {"pins that grow together", Unite, Unite, {1.5, 0, 1}, 1, true},
      {"hollow pins", Unite, Subtract, {0, 0, 1}, 0.5, true},
      {"holes in what is gone", Subtract, Subtract, {0, 0, 0}, 0.5, true},
      {"hollows within", Subtract, Subtract, {2, 2, 1.5}, 0.5, false},
  };
  for (const auto& [name, before, operation, step, radius, isByPlace] : cases) {
    SCOPED_TRACE(name);
    TopologyPtr plate = Cuboid(1, 38, 26, 3, {0, 0, 0});
    const WrgPoint3d foot{3, 3, before == Subtract ? -1. : 0.5};
    ASSERT_TRUE(Combine(9, before, *plate, Pegs(100, 9, 6, foot, 1), plate).IsOk());
    const double height = step.z == 1.5 ? 1 : 8;
    const std::vector<TopologyPtr> tools = Pegs(1000, 8, 6, foot + step, radius, height);
    EXPECT_EQ(IsCutByPlace(operation, plate, tools), isByPlace);
    CutBothWays(10, operation, plate, tools);
  }
}

// What is left between four holes falls out: then the plate has other solids, too.
TEST(PlaceByPlace, CutsWhatFallsApart) {
  TopologyPtr plate = Cuboid(1, 66, 50, 3, {0, 0, 0}), plain;
  const WrgVector3d steps[] = {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 0}};
  FeatureName first = 100;
  for (const WrgVector3d& step : steps) {
    const std::vector<TopologyPtr> tools = Pegs(first += 100, 8, 6, WrgPoint3d{3, 3, -1} + step, 1.2);
    {
      // This object lives only in the inner block, so just the first result is made under it. That
      // one must come first, because the second call overwrites the plate both start from.
      const CutAll all(true);
      ASSERT_TRUE(Combine(9, Subtract, *plate, tools, plain).IsOk());
    }
    ASSERT_TRUE(Combine(9, Subtract, *plate, tools, plate).IsOk());
    EXPECT_NEAR(VolumeOf(plate), VolumeOf(plain), 1e-6);
    EXPECT_EQ(plate->Lumps().size(), plain->Lumps().size());
  }
  // The four rounds form a grid of 16 by 12 holes, 2 apart. Radius 1.2 makes neighbours overlap,
  // but the point between four holes is 1.41 from their centres, so a piece remains in each of the
  // 15 * 11 gaps, besides the frame.
  EXPECT_EQ(plate->Lumps().size(), 1u + 15 * 11);
}

// Plates with ledges, pockets, holes and pins of all sizes
TEST(PlaceByPlace, CutsRandomBodies) {
  // The fixed seed gives the same numbers in every run. Adding or moving a draw changes all bodies
  // after it.
  std::mt19937 random(11);
  const auto at = [&](double least, double most) { return Between(random, least, most); };
  const auto toolsIn = [&](FeatureName first, int columns, int rows) {
    std::vector<TopologyPtr> tools;
    for (int i = 0; i < columns * rows; ++i) {
      const double size = at(0.5, 3), height = at(6, 12), foot = random() % 2 ? -1 : at(2, 4);
      // Places are spread over the 120 by 120 plate in a loose grid, and the random shift of up to
      // 10 lets neighbours overlap.
      const WrgPoint3d place(120. * (i % columns) / columns + at(0, 10), 12. * (i / columns) + at(0, 10), foot);
      const FeatureName name = first + static_cast<FeatureName>(i);
      tools.push_back(random() % 2 ? Peg(name, size, height, place) : Cuboid(name, size, at(0.5, 4), height, place));
    }
    return tools;
  };
  int byPlace = 0;
  for (FeatureName i = 0; i < 8 && !testing::Test::HasFailure(); ++i) {
    SCOPED_TRACE(i);
    TopologyPtr body = UnevenPlate(random, 120, 120);
    ASSERT_TRUE(Combine(13, random() % 2 ? Unite : Subtract, *body, toolsIn(100, 12, 10), body).IsOk());
    const EBoolean operation = random() % 2 ? Unite : Subtract;
    const std::vector<TopologyPtr> tools = toolsIn(600, 6, 10);
    byPlace += IsCutByPlace(operation, body, tools);
    CutBothWays(14, operation, body, tools);
  }
  // At least five of the eight bodies must qualify, or the test would hardly touch the way it is
  // for.
  EXPECT_GT(byPlace, 4);
}

// The drills are so long that they could take all of the body away.
TEST(PlaceByPlace, LeavesTheWallsOfAHollow) {
  TopologyPtr box = Cuboid(1, 38, 26, 10, {0, 0, 0});
  // The hollow leaves walls 2 thick on all sides. The drills of radius 1 start at 3, so the
  // outermost ones just touch the inside of a wall at 2.
  const TopologyPtr hollow = Cuboid(2, 34, 22, 6, {2, 2, 2});
  ASSERT_TRUE(Combine(2, Subtract, *box, {&hollow, 1}, box).IsOk());
  CutBothWays(10, Subtract, box, Pegs(100, 8, 6, {3, 3, -100}, 1, 200));
  EXPECT_FALSE(box->Faces().empty());
}
