/*
 * Counts how many of many like tools have to be cut one by one, and runs the same operation
 * through CutBothWays. One solid is copied to several places, each copy with names of its own, and
 * AlikeTools compares what the body is like around them. The count is 1 where all places are alike
 * and the number of tools where none can stand for another. The count has to be taken before the
 * cut, because CutBothWays puts its result into the body it is given.
 */
#include "zo/cut/AlikeTools.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "Cuts.h"
#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/names/Names.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {
using enum EBoolean;

// The tool in other places, under names of its own in each
std::vector<TopologyPtr> InPlaces(const TopologyPtr& tool, const std::vector<WrgMatrix3d>& places) {
  std::vector<TopologyPtr> tools;
  for (const WrgMatrix3d& place : places) {
    EXPECT_TRUE(Transform(*tool, place, tools.emplace_back()).IsOk());
    // The size already includes the new tool, so the copies are named from 1001 on.
    tools.back() = Renamed(*tools.back(), 1000 + tools.size());
  }
  return tools;
}

std::size_t CountCut(const TopologyPtr& body, const std::vector<TopologyPtr>& tools) {
  return AlikeTools(body->Kernel().shape, tools).ToCut().size();
}

// Half a cylinder: two edges have the same faces beside them
TopologyPtr HalfPeg(const WrgPoint3d& foot) {
  // The straight side and the half circle meet in two upright edges once the outline is extruded,
  // so a pair of faces does not tell which edge is meant.
  const PlaneCurve outline[] = {{.source = 1, .start = {-1, 0}, .end = {1, 0}},
                                {.source = 2, .start = {1, 0}, .end = {-1, 0}, .isArc = true}};
  TopologyPtr wire, peg;
  EXPECT_TRUE(MakeWire(7, outline, WrgMatrix3d::translation(foot.asVector()), wire).IsOk());
  EXPECT_TRUE(Extrude(5, {&wire, 1}, {0, 0, 8}, 0, peg).IsOk());
  return peg;
}

std::vector<WrgMatrix3d> Rows(int columns, int rows, double apart) {
  std::vector<WrgMatrix3d> places;
  // Goes along x first: with 4 columns, 4 apart, i = 5 gives (4, 4, 0).
  for (int i = 0; i < columns * rows; ++i)
    places.push_back(WrgMatrix3d::translation({apart * (i % columns), apart * (i / columns), 0}));
  return places;
}
}  // namespace

TEST(AlikeTools, AreCutOnceWhereTheBodyIsTheSame) {
  // The radius is 0 at z = 0 and 1 at z = 4, so the tip just reaches the underside of the plate,
  // which is 3 thick.
  const TopologyPtr pointed = Published(5, BRepPrimAPI_MakeCone(Axis(3, 3, 0, 0, 0, 1), 0, 1, 4).Solid());
  const struct {
    const char* name;
    EBoolean operation;
    TopologyPtr tool;
    std::size_t cut;
  } cases[] = {
      {"through a plate", Subtract, Peg(5, 1, 8, {3, 3, -1}), 1},
      {"blind", Subtract, Peg(5, 1, 2, {3, 3, 2}), 1},
      {"bosses on it", Unite, Cuboid(5, 2, 1, 2, {2, 3, 3}), 1},
      {"pins on both sides", Unite, Peg(5, 1, 8, {3, 3, -2}), 1},
      {"grooves round a pin", Subtract, Cut(Subtract, Peg(5, 1, 8, {3, 3, 2}), Peg(6, 0.5, 8, {3, 3, 2})), 1},
      {"rings that leave pins free", Subtract, Cut(Subtract, Peg(5, 1, 8, {3, 3, -1}), Peg(6, 0.5, 8, {3, 3, -1})), 1},
      {"pegs that end in the other side", Unite, Peg(5, 1, 8, {3, 3, 0}), 1},
      {"forks up to their back", Subtract, Cut(Subtract, Cuboid(5, 3, 1, 6, {2, 3, 1}), Cuboid(6, 1, 3, 2, {3, 2, 1})),
       1},
      {"halves of pegs", Subtract, HalfPeg({3, 3, 1}), 1},
      {"halves of pegs on it", Unite, HalfPeg({3, 3, 1}), 1},
      {"that end in a point on the other side", Subtract, pointed, 1},
      {"of which a part stands free", Unite, Cut(Unite, Peg(5, 0.5, 2, {3, 2, 3}), Peg(6, 0.5, 2, {3, 4, 4})), 1},
      {"over an edge", Subtract, Peg(5, 1, 8, {0.5, 3, -1}), 4},
      {"hollows within", Subtract, Peg(5, 1, 1, {3, 3, 1}), 12},
      {"that touch each other", Subtract, Peg(5, 2, 8, {3, 3, -1}), 12},
  };
  // The tools stand 4 apart in 4 columns and 3 rows. Over an edge, the 3 tools of the first column
  // reach past x = 0 and are each cut, and one more stands for the other 9, which makes 4. With
  // radius 2 neighbours touch, so all 12 are cut.
  for (const auto& [name, operation, tool, cut] : cases) {
    SCOPED_TRACE(name);
    // Made anew for each case, since the cut changes it.
    TopologyPtr plate = Cuboid(1, 18, 14, 3, {0, 0, 0});
    const std::vector<TopologyPtr> tools = InPlaces(tool, Rows(4, 3, 4));
    EXPECT_EQ(CountCut(plate, tools), cut);
    CutBothWays(9, operation, plate, tools);
  }
}

TEST(AlikeTools, CutHolesIntoASheet) {
  const TopologyPtr plate = Cuboid(1, 18, 14, 3, {0, 0, 0});
  // The point (9, 7, 3) is the middle of the top, so the sheet is that one face.
  TopologyPtr sheet = Published(2, plate->Kernel().faces[plate->Find(EntityKind::Face, FaceAt(*plate, 9, 7, 3))]);
  CutBothWays(9, Subtract, sheet, InPlaces(Peg(5, 1, 8, {3, 3, -1}), Rows(4, 3, 4)));
  // The outer loop and one for each of the 12 holes.
  EXPECT_EQ(sheet->Loops().size(), 13u);
}

// Plates with ledges, pockets, slots that part them and holes from before
TEST(AlikeTools, AreCutOnceInRandomBodies) {
  // With a fixed seed a failure can be repeated. An added or removed draw changes all bodies after
  // it.
  std::mt19937 random(11);
  const auto at = [&](double least, double most) { return Between(random, least, most); };
  std::size_t all = 0, cut = 0;
  for (FeatureName i = 0; i < 40 && !testing::Test::HasFailure(); ++i) {
    SCOPED_TRACE(i);
    TopologyPtr body = UnevenPlate(random, 40, 30);
    const bool isTurned = random() % 3 == 0;
    std::vector<WrgMatrix3d> places;
    for (int j = 0; j < 30; ++j) {
      // The places are 6 apart and shifted by at most 1, so neighbours stay at least about 5
      // apart, more than the 4 of the widest peg.
      const WrgPoint3d to{6. * (j % 6) + at(0, 1), 6. * (j / 6) + at(0, 1), 0};
      places.push_back(WrgMatrix3d::translation(to.asVector()) *
                       (isTurned ? WrgMatrix3d::rotation(at(0, 6), {0, 0, 1}, {2, 2, 0}) : WrgMatrix3d()));
    }
    const double foot = random() % 2 ? -1 : at(1, 6), height = at(2, 12);
    const TopologyPtr tool =
        random() % 2 ? Peg(5, at(0.3, 2), height, {2, 2, foot}) : Cuboid(5, at(1, 3), at(1, 3), height, {1, 1, foot});
    const std::vector<TopologyPtr> tools = InPlaces(tool, places);
    all += tools.size(), cut += CountCut(body, tools);
    CutBothWays(9, random() % 2 ? Unite : Subtract, body, tools);
  }
  // The cuts would also come out right if every tool were cut by itself. Only this shows that work
  // is saved.
  EXPECT_LT(cut, all / 2);
}
