#include "zo/names/MatchFaces.h"

#include <BRepAlgoAPI_Fuse.hxx>

#include <random>

#include "Made.h"

using namespace zox;

namespace {

TopoDS_Shape With(const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
  BRepAlgoAPI_Fuse fuse(blank, tool);
  fuse.SimplifyResult();
  return fuse.Shape();
}

struct Point {
  double x, y, z;
};
// Points on both bodies where the same face is meant
struct Place {
  Point before, after;
};

// Counts the places that are matched.
std::size_t CountMatched(const TopologyPtr& before, const TopologyPtr& after, const std::vector<Place>& places) {
  NewNames names;
  EXPECT_TRUE(MatchFaces(*before, *after, names).IsOk());
  std::size_t matched = 0;
  for (const auto& [old, now] : places) {
    const auto found = names.find(FaceAt(*after, now.x, now.y, now.z));
    const bool same = found != names.end() && found->second == FaceAt(*before, old.x, old.y, old.z);
    EXPECT_TRUE(same) << "face at " << now.x << ' ' << now.y << ' ' << now.z;
    matched += same;
  }
  return matched;
}

// The sides of a block from the origin, before and after it has another size
std::vector<Place> SidesOf(double x, double y, double z, double toX, double toY, double toZ) {
  return {{{0, y / 3, z / 3}, {0, toY / 3, toZ / 3}}, {{x, y / 3, z / 3}, {toX, toY / 3, toZ / 3}},
          {{x / 9, 0, z / 3}, {toX / 9, 0, toZ / 3}}, {{x / 9, y, z / 3}, {toX / 9, toY, toZ / 3}},
          {{x / 9, y / 9, 0}, {toX / 9, toY / 9, 0}}, {{x / 9, y / 9, z}, {toX / 9, toY / 9, toZ}}};
}

}  // namespace

TEST(MatchFaces, FindsTheFacesOfADrilledBlock) {
  const TopologyPtr drilled = Published(1, Without(Block(4, 3, 2), Rod(0.5, 9, {2, 1.5, -1})));
  const TopologyPtr other = Published(2, Without(Block(7, 4, 5), Rod(0.8, 9, {5, 2, -1})));
  std::vector<Place> places = SidesOf(4, 3, 2, 7, 4, 5);
  places.push_back({{2.5, 1.5, 1}, {5.8, 2, 3}});
  EXPECT_EQ(CountMatched(drilled, other, places), 7u);
  places.pop_back();
  EXPECT_EQ(CountMatched(drilled, Published(2, Block(7, 4, 5)), places), 6u);
}

TEST(MatchFaces, FindsTheTreadsOfStairs) {
  const auto stairs = [](FeatureName feature, double low, double high) {
    return Published(feature, With(Block(2, 3, low), Block(2, 3, high, {2, 0, 0})));
  };
  const std::vector<Place> places{{{0, 1, .5}, {0, 1, .5}}, {{1, 1, 1}, {1, 1, 2}}, {{2, 1, 1.5}, {2, 1, 2.5}},
                                  {{3, 1, 2}, {3, 1, 3}},   {{4, 1, 1}, {4, 1, 1}}, {{2, 0, .5}, {2, 0, .5}},
                                  {{2, 3, .5}, {2, 3, .5}}, {{2, 1, 0}, {2, 1, 0}}};
  EXPECT_EQ(CountMatched(stairs(1, 1, 2), stairs(2, 2, 3), places), 8u);
  EXPECT_EQ(CountMatched(stairs(1, 1, 2), stairs(1, 2, 3), places), 8u);
}

TEST(MatchFaces, TellsManyEqualHolesApart) {
  const auto plate = [](FeatureName feature, double step) {
    TopoDS_Compound rods;
    BRep_Builder builder;
    builder.MakeCompound(rods);
    for (int i = 0; i < 100; ++i) builder.Add(rods, Rod(0.2, 3, {step * (i % 10 + 1), step * (i / 10 + 1), -1}));
    return Published(feature, Without(Block(11 * step, 11 * step, 1), rods));
  };
  std::vector<Place> places = SidesOf(11, 11, 1, 15.07, 15.07, 1);
  for (int i = 0; i < 100; i += 17) {
    const double x = i % 10 + 1, y = i / 10 + 1;
    places.push_back({{x + 0.2, y, 0.5}, {1.37 * x + 0.2, 1.37 * y, 0.5}});
  }
  EXPECT_EQ(CountMatched(plate(1, 1), plate(2, 1.37), places), places.size());
}

TEST(MatchFaces, MakesNoMistakeWithStairsOfAnySize) {
  std::mt19937 random(5);
  const auto upTo = [&](double most) { return std::uniform_real_distribution<double>(0.3, most)(random); };
  for (int round = 0; round < 30; ++round) {
    const int steps = 2 + round % 4;
    std::vector<Point> treads[2];
    TopologyPtr bodies[2];
    for (int version = 0; version < 2; ++version) {
      TopoDS_Shape body;
      double x = 0, z = 0;
      for (int i = 0; i < steps; ++i) {
        const double wide = upTo(2);
        z += upTo(2);
        const TopoDS_Shape step = Block(wide, 3, z, {x, 0, 0});
        body = i ? With(body, step) : step;
        treads[version].push_back({x + wide / 2, 1, z});
        x += wide;
      }
      bodies[version] = Published(version + 1, body);
    }
    std::vector<Place> places;
    for (int i = 0; i < steps; ++i) places.push_back({treads[0][i], treads[1][i]});
    EXPECT_EQ(CountMatched(bodies[0], bodies[1], places), places.size()) << "round " << round;
  }
}
