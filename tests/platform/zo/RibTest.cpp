/*
 * Grows ribs on small bodies and compares the volume gained with a sum worked out by hand. A test
 * draws points in a plane, Line turns them into a RibWire, and Added runs GrowRib and measures the
 * body before and after. A refusal comes back as -1, so one table column holds volumes and
 * refusals alike. The same numbers recur: the tray is hollow from 0.5 to 9.5 in x and from 0.5 to
 * 7.5 in y, above a floor at 0.5, so a line at height 4 has 3.5 below it.
 */
#include "zo/details/Rib.h"

#include <cmath>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {
// A box of 10 by 8 by 5 with walls of 0.5, open at the top
TopologyPtr Tray() { return Published(1, Without(Block(10, 8, 5), Block(9, 7, 9, {0.5, 0.5, 0.5}))); }
// Two legs of 6 by 2 by 1
TopologyPtr Bracket() { return Published(1, Without(Block(6, 6, 2), Block(9, 9, 9, {1, 1, -1}))); }

// Two degrees in radians. Over the 3.5 down to the floor a side moves by 3.5 * tan(2°), about
// 0.122: more than a half thickness of 0.1, less than one of 0.3.
const double kLean = 2 * kPi / 180;

// Joins the points, in their order, into one wire laid out in the given plane. It needs at least
// two points; middle and along describe the first piece alone, even where the line turns a corner
// later.
RibWire Line(const std::vector<WrgPoint2d>& points, const WrgMatrix3d& plane) {
  std::vector<PlaneCurve> curves;
  for (std::size_t i = 1; i < points.size(); ++i) curves.push_back({i, points[i - 1], points[i]});
  RibWire wire;
  // EXPECT and not ASSERT, because a fatal assertion can only stand in a function that returns
  // void.
  EXPECT_TRUE(MakeWire(5, curves, plane, wire.wire).IsOk());
  const WrgPoint3d from = plane * WrgPoint3d(points[0].x, points[0].y, 0),
                   to = plane * WrgPoint3d(points[1].x, points[1].y, 0);
  wire.middle = from + (to - from) * 0.5;
  wire.along = (to - from).normal();
  return wire;
}
WrgMatrix3d At(double height) { return WrgMatrix3d::translation({0, 0, height}); }

// The volume that the rib adds; below zero when it is refused
double Added(const TopologyPtr& body, const std::vector<RibWire>& wires, const RibRule& rule,
             TopologyPtr* made = nullptr) {
  TopologyPtr ribbed;
  // A rib adds material, so -1 cannot be mistaken for a measured gain. On a refusal made keeps
  // what it held before.
  if (!GrowRib(7, body, wires, rule, ribbed).IsOk()) return -1;
  if (made) *made = ribbed;
  return Measured(ribbed).volume - Measured(body).volume;
}
}  // namespace

TEST(Rib, GrowsToTheFloorOfATray) {
  const RibRule down{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  RibRule thin = down, leaning = down, root = down, shallow = down, narrowing = down, up = down, aside = down;
  thin.extended = false;
  leaning.taper = kLean;
  root.taper = kLean, root.thickAtRoot = true;
  // Copied once root has its taper, so that only the thickness differs: 0.6 at the floor still
  // leaves about 0.36 at the top, where 0.2 runs out before it gets there.
  RibRule strong = root;
  strong.front = strong.back = 0.3;
  shallow.distance = 1;
  narrowing.taper = -kLean / 4;
  up.flipped = false;
  aside.front = 0.2, aside.back = 0;
  const std::vector<WrgPoint2d> line = {{4, 4}, {6, 4}};
  // The plain rib is 9 long, 0.2 thick and 3.5 deep: 6.3. A taper adds or takes a triangle of 3.5
  // by 3.5 * tan on both sides, together 3.5 * 3.5 * tan. Where two ribs meet, their common square
  // of 0.2 by 0.2 counts once, hence the "- 0.2". The legs that lean together would cross at y =
  // -1.67, beyond the wall at 0.5, so both reach it with a length of 4.5 * hypot(0.15, 1).
  const struct {
    const char* name;
    std::vector<std::vector<WrgPoint2d>> lines;
    RibRule rule;
    double volume;
  } cases[] = {
      {"from wall to wall", {line}, down, 6.3},
      {"as long as it was drawn", {line}, thin, 1.4},
      {"leaning", {line}, leaning, 9 * (0.7 + 3.5 * 3.5 * std::tan(kLean))},
      {"thick at the floor", {line}, strong, 9 * (2.1 - 3.5 * 3.5 * std::tan(kLean))},
      {"nothing left at the top", {line}, root, -1},
      {"a bridge", {line}, shallow, 9 * 0.2},
      {"narrowing", {line}, narrowing, 9 * (0.7 - 3.5 * 3.5 * std::tan(kLean / 4))},
      {"into the air", {line}, up, -1},
      {"on one side", {line}, aside, 6.3},
      {"a corner", {{{3, 4}, {5, 4}, {5, 6}}}, down, 3.5 * 0.2 * (4.6 + 3.6 - 0.2)},
      {"a cross", {line, {{5, 3}, {5, 5}}}, down, 3.5 * 0.2 * (9 + 7 - 0.2)},
      {"ends that would meet outside",
       {{{4.3, 3}, {4, 5}, {6, 5}, {5.7, 3}}},
       down,
       0.7 * (2 + 9 * std::hypot(0.15, 1))},
      {"drawn past the walls", {{{-3, 4}, {12, 4}}}, down, 6.3},
      {"from the outer faces", {{{0, 4}, {10, 4}}}, down, 6.3},
      {"a ring", {{{3, 3}, {6, 3}, {6, 6}, {3, 6}, {3, 3}}}, down, 3.5 * (3.2 * 3.2 - 2.8 * 2.8)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    std::vector<RibWire> wires;
    for (const auto& points : test.lines) wires.push_back(Line(points, At(4)));
    EXPECT_NEAR(Added(Tray(), wires, test.rule), test.volume, 1e-6);
  }
}

// Draws the lines at height 6, one above the rim, so that a rib passes the tops of the walls
// before it comes between them; down to the floor it is 5.5 deep.
TEST(Rib, GoesOnToWallsThatItMeetsOnItsWay) {
  const RibRule down{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  RibRule thin = down, shallow = down, deep = down;
  thin.extended = false;
  // From height 6 a distance of 0.9 ends at 5.1, still above the rim, and is refused, while 2 ends
  // at 4, between the walls, and needs no floor.
  shallow.distance = 0.9;
  deep.distance = 2;
  const RibRule upright{.normal = {0, -1, 0}, .inPlane = true, .front = 0.1, .back = 0.1};
  // What stands on top of a wall is 1 high. At 45 degrees a square end leaves a triangle of 0.2 *
  // 0.2 / 2 = 0.02 there. A line drawn past a wall is cut at the outer face, which adds 0.5 * 0.2.
  // On the diagonal the 4.5 below the rim lose 0.1 * 0.1 in the corner of the tray; above the rim
  // the run is 8 * sqrt(2) less 0.2.
  const struct {
    const char* name;
    std::vector<WrgPoint2d> line;
    RibRule rule;
    double volume;
  } cases[] = {
      {"from wall to wall", {{4, 4}, {6, 4}}, down, 9 * 0.2 * 5.5},
      {"as long as it was drawn", {{4, 4}, {6, 4}}, thin, 2 * 0.2 * 5.5},
      {"not down to the walls", {{4, 4}, {6, 4}}, shallow, -1},
      {"between the walls", {{4, 4}, {6, 4}}, deep, 9 * 0.2 * 2},
      // Its corners stand on the walls.
      {"slanting", {{4, 3}, {6, 5}}, down, 7 * std::sqrt(2) * 0.2 * 5.5 + 2 * 0.02},
      {"drawn past the walls", {{-1, 4}, {12, 4}}, down, 9 * 0.2 * 5.5 + 2 * 0.5 * 0.2},
      {"drawn past one wall", {{-1, 4}, {6, 4}}, down, 9 * 0.2 * 5.5 + 0.5 * 0.2},
      // Past a corner and, at the other end, past a side
      {"slanting past the walls",
       {{-1, -1}, {9, 9}},
       down,
       4.5 * (7 * std::sqrt(2) * 0.2 - 0.01) + 0.2 * (8 * std::sqrt(2) - 0.2)},
      {"beside the tray", {{11, 4}, {12, 4}}, down, -1},
      {"from on top of a wall", {{0.2, 4}, {6, 4}}, down, 9 * 0.2 * 5.5 + 0.3 * 0.2},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    EXPECT_NEAR(Added(Tray(), {Line(test.line, At(6))}, test.rule), test.volume, 1e-6);
  }
  // A round wall ends before the corners of a rib on it.
  const TopologyPtr cup = Published(1, Without(Rod(4, 5), Rod(3.5, 9, {0, 0, 0.5})));
  // The starts lie on top of the wall, at its outer edge and past it. The wall reaches from 3.5 to
  // 4, so the rib gains 0.2 of length, then 0.5 twice. The sum ignores the curve of the wall
  // across the rib, hence the wider tolerance.
  for (const double from : {-3.7, -4.0, -5.0}) {
    const double inside = Added(cup, {Line({{-1, 0}, {1, 0}}, At(6))}, down);
    EXPECT_NEAR(Added(cup, {Line({{from, 0}, {1, 0}}, At(6))}, down), inside + std::min(-from - 3.5, 0.5) * 0.2, 1e-3);
  }
  // A gusset whose line goes on along the floor
  const TopologyPtr angle = Published(1, Without(Block(10, 8, 5), Block(11, 9, 9, {-0.5, 2, 1})));
  // Stands the drawing upright at x = 5 with its own x axis pointing down: (-4, 2) is at height 4
  // on the wall, (-1, 4) on the floor at height 1. The triangle between them has legs of 3 and 2,
  // so an area of 3; the last piece lies in the floor and adds nothing.
  const WrgMatrix3d middle = WrgMatrix3d::translation({5, 0, 0}) * WrgVector3d::kZAxis.rotateTo({1, 0, 0});
  const RibRule gusset{.normal = {1, 0, 0}, .inPlane = true, .front = 0.1, .back = 0.1};
  EXPECT_NEAR(Added(angle, {Line({{-4, 2}, {-1, 4}, {-1, 6}}, middle)}, gusset), 3 * 0.2, 1e-6);
  // A slope is no wall: beside a rod
  const WrgMatrix3d beside = WrgMatrix3d::translation({3, 0, 0}) * WrgVector3d::kZAxis.rotateTo({1, 0, 0});
  // Grows a rib in -x onto a rod of radius 2, from a line at x = 3. Starting at y = -1.5 the whole
  // line faces the rod and extending it changes nothing; starting at -3 it begins beside the rod
  // and is refused. The rule is a copy, so thin and down keep their normal.
  const auto add = [&](double from, RibRule rule) {
    rule.normal = {1, 0, 0};
    return Added(Published(1, Rod(2, 10)), {Line({{-5, from}, {-5, -0.5}}, beside)}, rule);
  };
  EXPECT_GT(add(-1.5, thin), 0);
  EXPECT_NEAR(add(-1.5, down), add(-1.5, thin), 1e-9);
  EXPECT_EQ(add(-3, down), -1);
  // In its own plane, upright in the middle of the tray
  const WrgMatrix3d plane = WrgMatrix3d::translation({0, 4, 0}) * WrgVector3d::kZAxis.rotateTo({0, -1, 0});
  EXPECT_NEAR(Added(Tray(), {Line({{4, 6}, {6, 6}}, plane)}, upright), 9 * 0.2 * 5.5, 1e-6);
}

TEST(Rib, FollowsArcs) {
  // A quarter of a circle between two lines, in the middle of the tray.
  const std::vector<PlaneCurve> curves = {
      {.source = 1, .start = {3, 3}, .end = {4, 3}},
      {.source = 2, .start = {4, 3}, .end = {5, 4}, .isArc = true, .centre = {4, 4}},
      {.source = 3, .start = {5, 4}, .end = {5, 5}},
  };
  // Filled in by hand, since Line makes straight pieces only; the point and direction are those of
  // the first piece.
  RibWire wire{nullptr, {3.5, 3, 4}, {1, 0, 0}};
  ASSERT_TRUE(MakeWire(5, curves, At(4), wire.wire).IsOk());
  RibRule rule{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  const double length = 3.5 + kPi / 2 + 3.5;  // from the left wall to the upper one
  EXPECT_NEAR(Added(Tray(), {wire}, rule), 3.5 * 0.2 * length, 1e-6);
  // More than the radius: on that side the lines meet.
  rule.back = 1.5;
  // Outside, the rib rounds the corner of a 4.6 square with a radius of 1.1. Inside, 1.5 exceeds
  // the radius of 1, so the arc vanishes and the straight sides meet, leaving a square of 3 by 3
  // open.
  EXPECT_NEAR(Added(Tray(), {wire}, rule), 3.5 * (4.6 * 4.6 - 3 * 3 - 1.1 * 1.1 * (1 - kPi / 4)), 1e-6);
  rule.extended = false;
  // Alone, the arc has no neighbours whose sides could meet in its place, so the same thickness is
  // refused.
  ASSERT_TRUE(MakeWire(5, std::span(curves).subspan(1, 1), At(4), wire.wire).IsOk());
  EXPECT_EQ(Added(Tray(), {wire}, rule), -1);
}

TEST(Rib, NeedsAFloorAndWalls) {
  const RibRule rule{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  const std::vector<RibWire> wires = {Line({{4, 4}, {6, 4}}, At(4))};
  const TopologyPtr tray = Tray();
  // The first hole goes through the floor below the rib, the second through the right wall where
  // the end at y = 4 should land. The third takes away what lies above 3 up to x = 8, so the left
  // wall ends 1 below the line.
  const struct {
    TopoDS_Shape hole;
    double volume;
  } cases[] = {
      {Rod(1, 9, {5, 4, -1}), -1},
      {Block(3, 1, 3, {8, 3.5, 1}), -1},
      {Block(9, 9, 9, {-1, -1, 3}), 6.3},  // over the lower wall on the left it goes as far
  };
  for (const auto& test : cases) {
    EXPECT_NEAR(Added(Cut(EBoolean::Subtract, tray, Published(3, test.hole)), wires, rule), test.volume, 1e-6);
  }
}

TEST(Rib, FillsACorner) {
  RibRule rule{.normal = {0, 0, 1}, .inPlane = true, .front = 0.25, .back = 0.25};
  RibRule away = rule, strip = rule, leaning = rule, turned = rule;
  away.flipped = true;
  strip.distance = 1;
  leaning.taper = kLean;
  // The side that the rib grows to follows from the direction of the line and flipped together:
  // changing both gives the same rib, changing the line alone turns it away from the corner, where
  // nothing stops it.
  const std::vector<WrgPoint2d> line = {{6, 1}, {1, 6}}, back = {{1, 6}, {6, 1}};
  const double height = 2.5 * std::sqrt(2);  // of the corner above the line
  EXPECT_NEAR(Added(Bracket(), {Line(back, At(1))}, rule), 6.25, 1e-6);
  EXPECT_NEAR(Added(Bracket(), {Line(line, At(1))}, away), 6.25, 1e-6);
  EXPECT_EQ(Added(Bracket(), {Line(line, At(1))}, rule), -1);
  // A strip 1 deep along the 5 * sqrt(2) of the line is 2 shorter on its far side, so its mean
  // length is 5 * sqrt(2) - 1, at a thickness of 0.5.
  EXPECT_NEAR(Added(Bracket(), {Line(back, At(1))}, strip), (5 * std::sqrt(2) - 1) / 2, 1e-6);
  // The middle of the triangle lies at a third of its height.
  EXPECT_NEAR(Added(Bracket(), {Line(back, At(1))}, leaning), 12.5 * (0.5 + 2 * height / 3 * std::tan(kLean)), 1e-6);
}

TEST(Rib, CarriesPosts) {
  RibRule rule{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  rule.posts = {{50, {5, 4, 4}}};
  rule.postDiameter = 1;
  rule.postOffset = 0.5;
  // The part of the wall within the post
  const double r = 0.5, common = 0.1 * std::sqrt(r * r - 0.01) * 2 + 2 * r * r * std::asin(0.1 / r);
  // The offset lifts the top of the post to 4.5, so it is 4 high from the floor. The rib shares
  // only the lower 3.5 with it, and that part must not count twice.
  EXPECT_NEAR(Added(Tray(), {Line({{4, 4}, {6, 4}}, At(4))}, rule), 6.3 + kPi * r * r * 4 - common * 3.5, 1e-6);
}

TEST(Rib, KeepsItsNames) {
  RibRule rule{.normal = {0, 0, 1}, .flipped = true, .front = 0.1, .back = 0.1};
  TopologyPtr thin, thick;
  const std::vector<RibWire> wires = {Line({{3, 4}, {5, 4}, {5, 6}}, At(4))};
  ASSERT_GT(Added(Tray(), wires, rule, &thin), 0);
  rule.front = rule.back = 0.3;
  ASSERT_GT(Added(Tray(), wires, rule, &thick), 0);
  EXPECT_EQ(CountLost(*thin, *thick), 0u);
  EXPECT_EQ(thin->Faces().size(), thick->Faces().size());
  rule.extended = false;
  TopologyPtr drawn;
  ASSERT_GT(Added(Tray(), wires, rule, &drawn), 0);
  // The point lies 0.3 beside the first piece and between its drawn ends, so it is on the rib with
  // or without extension. This works because drawn is made with the thickness of thick.
  const EntityName side = FaceAt(*thick, 4, 3.7, 2);
  EXPECT_EQ(FaceAt(*drawn, 4, 3.7, 2), side);
  EXPECT_EQ(thick->Origin(side), 0u);
}
