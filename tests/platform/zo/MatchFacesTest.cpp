/*
 * Tests how faces and bodies of one model are recognised in a changed one. Most tests build a body
 * before and after a change, list pairs of points that lie on corresponding faces, and let a
 * shared helper compare the matched names with the faces found at those points. The changes
 * include new sizes, notches, rigid moves, mirroring and scaling. The last two tests cover a face
 * split in two and the matching of whole bodies by position.
 */
#include "zo/names/MatchFaces.h"

#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_Transform.hxx>

#include <random>

#include "Made.h"

using namespace zox;

namespace {

// Simplifying merges coplanar neighbours, so two blocks side by side share one front, one back and
// one bottom face. Without it the seams would split those faces and a point would stand for only a
// part of one.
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
  // The map goes from a face name in the later body to the name in the earlier one, so the lookup
  // below starts from the later point.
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
  // The points sit at thirds and ninths of the size instead of the middle, which keeps them off
  // the holes that the callers drill. For the block of 4 by 3 the top point is (0.44, 0.33), while
  // the hole of radius 0.5 is around (2, 1.5).
  return {{{0, y / 3, z / 3}, {0, toY / 3, toZ / 3}}, {{x, y / 3, z / 3}, {toX, toY / 3, toZ / 3}},
          {{x / 9, 0, z / 3}, {toX / 9, 0, toZ / 3}}, {{x / 9, y, z / 3}, {toX / 9, toY, toZ / 3}},
          {{x / 9, y / 9, 0}, {toX / 9, toY / 9, 0}}, {{x / 9, y / 9, z}, {toX / 9, toY / 9, toZ}}};
}

}  // namespace

TEST(MatchFaces, FindsTheFacesOfADrilledBlock) {
  const TopologyPtr drilled = Published(1, Without(Block(4, 3, 2), Rod(0.5, 9, {2, 1.5, -1})));
  const TopologyPtr other = Published(2, Without(Block(7, 4, 5), Rod(0.8, 9, {5, 2, -1})));
  std::vector<Place> places = SidesOf(4, 3, 2, 7, 4, 5);
  // This point is on the wall of the hole, at centre plus radius: 2 + 0.5 before and 5 + 0.8
  // after.
  places.push_back({{2.5, 1.5, 1}, {5.8, 2, 3}});
  EXPECT_EQ(CountMatched(drilled, other, places), 7u);
  // The later block has no hole, so just the six sides can be paired.
  places.pop_back();
  EXPECT_EQ(CountMatched(drilled, Published(2, Block(7, 4, 5)), places), 6u);
}

TEST(MatchFaces, FindsTheTreadsOfStairs) {
  const auto stairs = [](FeatureName feature, double low, double high) {
    return Published(feature, With(Block(2, 3, low), Block(2, 3, high, {2, 0, 0})));
  };
  // The lower tread rises from 1 to 2, which is the old height of the upper tread, so height alone
  // would pair the wrong faces.
  const std::vector<Place> places{{{0, 1, .5}, {0, 1, .5}}, {{1, 1, 1}, {1, 1, 2}}, {{2, 1, 1.5}, {2, 1, 2.5}},
                                  {{3, 1, 2}, {3, 1, 3}},   {{4, 1, 1}, {4, 1, 1}}, {{2, 0, .5}, {2, 0, .5}},
                                  {{2, 3, .5}, {2, 3, .5}}, {{2, 1, 0}, {2, 1, 0}}};
  EXPECT_EQ(CountMatched(stairs(1, 1, 2), stairs(2, 2, 3), places), 8u);
  // Both bodies now come from the same feature number, and the result must not change.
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
  // The plate is 11 steps wide, so a step of 1.37 gives 15.07.
  std::vector<Place> places = SidesOf(11, 11, 1, 15.07, 15.07, 1);
  // Steps of 17 sample six holes in different rows and columns; i = 17 is the hole at (8, 2),
  // which moves to (10.96, 2.74).
  for (int i = 0; i < 100; i += 17) {
    const double x = i % 10 + 1, y = i / 10 + 1;
    places.push_back({{x + 0.2, y, 0.5}, {1.37 * x + 0.2, 1.37 * y, 0.5}});
  }
  EXPECT_EQ(CountMatched(plate(1, 1), plate(2, 1.37), places), places.size());
}

TEST(MatchFaces, MakesNoMistakeWithStairsOfAnySize) {
  // The fixed seed repeats the same sizes on every run, so a failing round can be reproduced.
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
        // Heights add up, so each step is at least 0.3 above the one before and no two treads
        // merge into one face.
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

TEST(MatchFaces, FindsWhatLiesWhereItLay) {
  const TopologyPtr plain = Published(1, Block(10, 6, 2));
  for (const double notch : {0.3, 1.0, 2.5}) {
    TopoDS_Shape notched = Block(10, 6, 2);
    for (const double x : {0., 10.}) {
      for (const double y : {0., 6.}) {
        // Each cutter is centred on a corner and passes through the full thickness. Even at 2.5
        // the sides at x = 0 and x = 10 keep a strip from y = 2.5 to 3.5, which holds the sample
        // point at y = 3.
        notched = Without(notched, Block(2 * notch, 2 * notch, 4, {x - notch, y - notch, -1}));
      }
    }
    const TopologyPtr after = Published(1, notched);  // so walls of notches have the names of sides
    const std::vector<Place> sides{{{5, 0, 1}, {5, 0, 1}},   {{5, 6, 1}, {5, 6, 1}}, {{0, 3, 1}, {0, 3, 1}},
                                   {{10, 3, 1}, {10, 3, 1}}, {{5, 3, 0}, {5, 3, 0}}, {{5, 3, 2}, {5, 3, 2}}};
    EXPECT_EQ(CountMatched(plain, after, sides), sides.size()) << notch;
  }
}

TEST(MatchFaces, FollowsTheWholeWhereverItGoes) {
  // The upright is narrower than the base, so the angle has no symmetry that would allow a second,
  // equally good pairing.
  const TopoDS_Shape angle = With(Block(6, 3, 1), Block(1, 2, 4));
  const std::vector<Point> places{{0, 1, 2}, {6, 1, .5}, {3, 0, .5}, {3, 3, .5}, {3, 1, 0}, {3, 1, 1}, {1, 1, 2}};
  gp_Trsf moved, turned, mirrored, scaled;
  moved.SetTranslation({3, 1, 0});
  turned.SetRotation(gp::OZ(), kPi / 2);
  // The mirror plane is x = 2.5, so x becomes 5 - x and the end at 6 goes to -1.
  mirrored.SetMirror(gp_Ax2({2.5, 0, 0}, gp::DX()));
  scaled.SetScale({}, 25.4);
  for (const gp_Trsf& move : {moved, turned, mirrored, scaled}) {
    std::vector<Place> pairs;
    for (const auto& [x, y, z] : places) {
      const gp_Pnt now = gp_Pnt(x, y, z).Transformed(move);
      pairs.push_back({{x, y, z}, {now.X(), now.Y(), now.Z()}});
    }
    const TopologyPtr after = Published(2, BRepBuilderAPI_Transform(angle, move, true).Shape());
    EXPECT_EQ(CountMatched(Published(1, angle), after, pairs), pairs.size());
  }
}

TEST(MatchFaces, LeavesAPartedFaceItsName) {
  // The slot spans x from 4 to 5 and is cut down to z = 1, which parts the top into two faces and
  // adds a floor and two walls.
  const TopologyPtr before = Published(1, Block(10, 6, 2)),
                    after = Published(2, Without(Block(10, 6, 2), Block(1, 8, 2, {4, -1, 1})));
  NewNames names;
  ASSERT_TRUE(MatchFaces(*before, *after, names).IsOk());
  const EntityName top = FaceAt(*before, 2, 3, 2);
  const TopologyPtr named = WithMatched(*after, names);
  const EntityName left = FaceAt(*named, 2, 3, 2), right = FaceAt(*named, 8, 3, 2);
  EXPECT_NE(left, right);
  // The pieces need names of their own, yet the old name must still lead to both.
  EXPECT_EQ(find_pieces(*named, EntityKind::Face, top).size(), 2u);
  EXPECT_TRUE(named->ComesFrom(left, top) && named->ComesFrom(right, top));
  EXPECT_EQ(before->Find(EntityKind::Face, FaceAt(*named, 4.5, 3, 1)), kNoIndex) << "the floor of the slot is new";
}

// The plates share one feature number and differ just in x, so position has to decide. Each result
// holds the index of the old body, or kNoIndex where none lay there. The null entry keeps its
// index, which is why the plate at 40 is 3 and not 2.
TEST(MatchBodies, TellsSolidsByTheirPlaces) {
  const auto plate = [](double x, double thick) { return Published(1, Block(4, 4, thick, {x, 0, 0})); };
  const std::vector<TopologyPtr> old{plate(0, 1), plate(20, 1), nullptr, plate(40, 1)};
  const struct {
    std::vector<double> at;
    std::vector<std::uint32_t> places;
  } cases[] = {{{40, 0, 20}, {3, 0, 1}}, {{20, 40}, {1, 3}}, {{-20, 0, 60, 20}, {kNoIndex, 0, kNoIndex, 1}}};
  for (const auto& [at, expected] : cases) {
    // A thickness of 1.2 instead of 1 must not prevent a match.
    for (const double thick : {1.0, 1.2}) {
      std::vector<TopologyPtr> now;
      for (const double x : at) now.push_back(plate(x, thick));
      std::vector<std::uint32_t> places;
      ASSERT_TRUE(MatchBodies(old, now, places).IsOk());
      EXPECT_EQ(places, expected) << thick;
    }
  }
}
