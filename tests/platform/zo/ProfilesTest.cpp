/*
 * Turns flat outlines into solids, by a straight sweep with or without taper and by a turn about
 * an axis, and compares volume, faces and lumps with values worked out by hand. Loops of
 * PlaneCurve go through MakeWire one at a time, and the wires then go together into Extrude or
 * Revolve. Other tests ask for refusals that leave no solid behind, and for face names that
 * survive a change of size or shape. The source numbers of the curves matter there, as equal
 * numbers stand for the same edge in two profiles.
 */
#include "zo/sweep/Profiles.h"

#include <cmath>
#include <numbers>

#include "Shapes.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Measure.h"
#include "zo/stored/BodyShape.h"
#include "zo/sweep/Sweep.h"
#include "zo/sweep/Taper.h"

using namespace zox;

namespace {
constexpr double kPi = std::numbers::pi;
using Curves = std::vector<PlaneCurve>;

// Sources count from 1 in the order of the corners. The ends are filled in a second pass, when the
// next corner is known, and the last curve returns to the first corner.
Curves Polygon(std::initializer_list<WrgPoint2d> corners) {
  Curves curves;
  for (const WrgPoint2d& corner : corners) curves.push_back({.source = curves.size() + 1, .start = corner});
  for (std::size_t i = 0; i < curves.size(); ++i) curves[i].end = curves[(i + 1) % curves.size()].start;
  return curves;
}
Curves Square(double from, double to) { return Polygon({{from, from}, {to, from}, {to, to}, {from, to}}); }
// One arc that starts and ends at the same point stands for the full circle.
Curves Circle(double x, double y, double radius) {
  return {{.source = 50, .start = {x + radius, y}, .end = {x + radius, y}, .isArc = true, .centre = {x, y}}};
}
// A slot 4 long and 2 wide, with round ends
Curves Slot() {
  // The straight sides are 2 long and the ends have radius 1, so the area is 2 · 2 + π.
  return {{.source = 1, .start = {-1, -1}, .end = {1, -1}},
          {.source = 2, .start = {1, -1}, .end = {1, 1}, .isArc = true, .centre = {1, 0}},
          {.source = 3, .start = {-1, 1}, .end = {1, 1}},  // runs backwards
          {.source = 4, .start = {-1, 1}, .end = {-1, -1}, .isArc = true, .centre = {-1, 0}}};
}

// The sweep is given in the plane's own axes, along the third, and turned with the plane. A
// negative length goes to the other side.
HWxResult ExtrudeAll(const std::vector<Curves>& loops, double taper, TopologyPtr& solid, const WrgMatrix3d& plane = {},
                     double length = 3) {
  std::vector<TopologyPtr> wires;
  for (const Curves& loop : loops) HWX_TRY(MakeWire(7 + wires.size(), loop, plane, wires.emplace_back()));
  return Extrude(9, wires, plane * WrgVector3d(0, 0, length), taper, solid);
}

std::vector<std::byte> Stored(const TopologyPtr& body) {
  const BodyShape shape(body);
  std::vector<std::byte> bytes;
  EXPECT_TRUE(WriteBodies({&shape, 1}, bytes).IsOk());
  return bytes;
}
}  // namespace

TEST(Profiles, BecomeSolids) {
  const double lean = std::atan(1.0 / 3);  // 1 further out at the top
  // All sweeps are 3 long, so the volume of a leaning solid, 3 / 3 · (bottom + top + root of their
  // product), is just that sum: a square of side 2 that grows to 4 gives 4 + 16 + 8 = 28. With
  // positive taper outlines widen while bores narrow, here from radius 2 to 1. The two leaning
  // squares meet at a height of 0.75, and their common corner grows to 1.5 × 1.5, which takes off
  // 1.6875. A ridge, point or tip has no top face.
  const struct {
    const char* name;
    std::vector<Curves> loops;
    double taper, volume;
    std::size_t faces, lumps;
  } cases[] = {
      {"square", {Square(0, 2)}, 0, 12, 6, 1},
      {"the other way round", {Polygon({{0, 0}, {0, 2}, {2, 2}, {2, 0}})}, 0, 12, 6, 1},
      {"L", {Polygon({{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}})}, 0, 15, 8, 1},
      {"circle", {Circle(1, 2, 2)}, 0, 12 * kPi, 3, 1},
      {"slot", {Slot()}, 0, 3 * (4 + kPi), 6, 1},
      {"square with a bore", {Square(0, 4), Circle(2, 2, 1)}, 0, 3 * (16 - kPi), 7, 1},
      {"bore first", {Circle(2, 2, 1), Square(0, 4)}, 0, 3 * (16 - kPi), 7, 1},
      {"a pin in the bore", {Square(0, 4), Circle(2, 2, 1), Circle(2, 2, 0.5)}, 0, 3 * (16 - 0.75 * kPi), 10, 2},
      {"two", {Square(0, 1), Square(2, 4)}, 0, 15, 12, 2},
      {"leaning square", {Square(-1, 1)}, lean, (4 + 16 + 8), 6, 1},
      {"leaning circle", {Circle(0, 0, 1)}, lean, kPi * (1 + 4 + 2), 3, 1},
      {"leaning inwards", {Square(-2, 2)}, -lean, 28, 6, 1},
      {"two that lean into each other", {Square(0, 2), Square(2.5, 4.5)}, lean, 56 - 1.6875, 11, 1},
      {"leaning bore", {Square(-4, 4), Circle(0, 0, 2)}, lean, (64 + 100 + 80) - kPi * (4 + 1 + 2), 7, 1},
      {"up to a ridge", {Polygon({{-3, -4}, {3, -4}, {3, 4}, {-3, 4}})}, -kPi / 4, 54, 5, 1},
      {"up to a point", {Square(-3, 3)}, -kPi / 4, 36, 5, 1},
      {"up to the tip of a cone", {Circle(1, 2, 3)}, -kPi / 4, 9 * kPi, 2, 1},
      {"with a corner that ends on the way",
       {Polygon({{0, 0}, {10, 0}, {10, 9}, {9, 10}, {0, 10}})},
       -kPi / 4,
       156 - 1 / (12 - 6 * std::sqrt(2)),
       7,
       1},
  };
  // The origin is shifted and the axes change places, so a mix-up of plane and world coordinates
  // can't go unnoticed.
  const WrgMatrix3d turned({1, 2, 3}, WrgVector3d::kYAxis, WrgVector3d::kZAxis, WrgVector3d::kXAxis);
  for (const auto& test : cases) {
    // Both directions must give the same volume and counts, so the taper has to work away from the
    // plane either way.
    for (const double length : {3, -3}) {
      SCOPED_TRACE(test.name);
      TopologyPtr solid;
      const HWxResult made = ExtrudeAll(test.loops, test.taper, solid, turned, length);
      ASSERT_TRUE(made.IsOk()) << made.Source() << ' ' << made.Line();
      Measures measures;
      ASSERT_TRUE(Measure(*solid, measures).IsOk());
      EXPECT_NEAR(measures.volume, test.volume, 1e-6);
      EXPECT_TRUE(solid->IsSolid());
      EXPECT_EQ(solid->Faces().size(), test.faces);
      EXPECT_EQ(solid->Lumps().size(), test.lumps);
      ExpectLinked(*solid);
      const std::vector<std::byte> stored = Stored(solid);
      std::vector<BodyShape> read;
      ASSERT_TRUE(ReadBodies(stored, read).IsOk());
      ASSERT_TRUE(read[0].Get());
      // Slanted directions are rounded once more when they are read.
      if (test.taper == 0) {
        EXPECT_EQ(Stored(read[0].Get()), stored);
      }
    }
  }
}

TEST(Profiles, VanishBeforeTheirEnd) {
  TopologyPtr solid;
  // At 45° each side moves in by as much as the sweep rises, so a square of 5 is gone at 2.5,
  // before the length of 3.
  EXPECT_EQ(ExtrudeAll({Square(0, 5)}, -kPi / 4, solid).Code(), E_SweepVanishes);
  // The tangent of π / 8 is 0.414, so the round ends of radius 1 shrink to nothing at a height of
  // about 2.41. This has a code of its own.
  EXPECT_EQ(ExtrudeAll({Slot()}, -kPi / 8, solid).Code(), E_RoundVanishes);
}

// The curves have the same sources in both solids, while sizes, place and taper differ. Each face
// of the small one must be found by name in the large one, with as many loops.
TEST(Profiles, FacesKeepTheirNamesWhenSizesChange) {
  TopologyPtr small, large;
  ASSERT_TRUE(ExtrudeAll({Square(0, 4), Circle(2, 2, 1)}, 0, small).IsOk());
  ASSERT_TRUE(ExtrudeAll({Square(0, 9), Circle(3, 4, 2)}, 0.1, large).IsOk());
  for (const Face& face : small->Faces()) {
    const std::uint32_t same = large->Find(EntityKind::Face, face.name);
    ASSERT_NE(same, kNoIndex);
    EXPECT_TRUE(large->Faces()[same].loops.count == face.loops.count);
  }
}

TEST(Profiles, RefuseWhatEnclosesNoArea) {
  Curves open = Square(0, 2);
  open.pop_back();
  Curves torn = Square(0, 2);
  // The first side ends at (2, 0), so the second no longer joins it.
  torn[1].start = {5, 5};
  const struct {
    const char* name;
    std::vector<Curves> loops;
  } cases[] = {
      {"nothing", {}},
      {"no curves", {{}}},
      {"open", {open}},
      {"torn", {torn}},
      {"a point", {{{.source = 1}}}},
      {"a figure of eight", {Polygon({{0, 0}, {2, 2}, {2, 0}, {0, 2}})}},
      {"crossing", {Square(0, 2), Square(1, 3)}},
      {"touching", {Square(0, 2), Circle(1, 1, 1)}},
      {"out of reach", {Circle(1, 1e300, 1)}},
      {"no number", {Circle(1, std::nan(""), 1)}},
      {"twice the same", {Square(0, 2), Square(0, 2)}},
  };
  for (const auto& test : cases) {
    TopologyPtr solid;
    EXPECT_FALSE(ExtrudeAll(test.loops, 0, solid).IsOk()) << test.name;
    // A refusal must also leave the result empty, so that a caller can't go on with half a solid.
    EXPECT_FALSE(solid) << test.name;
  }
  TopologyPtr solid;
  // The tangent of 0.5 is 0.546, so over a length of 3 the sides would move in by 1.64, but only
  // 0.5 is there.
  EXPECT_FALSE(ExtrudeAll({Square(-0.5, 0.5)}, -0.5, solid).IsOk()) << "the sides would meet";
  EXPECT_FALSE(ExtrudeAll({Circle(0, 0, 0.5)}, -0.5, solid).IsOk()) << "past the apex";
}

// The volumes are the area times the way of its centre: Square(1, 3) has area 4 at distance 2, so
// 4 · 2π · 2 = 16π. An edge on the axis sweeps no face, and part of a turn adds two end faces. The
// overlapping pair gives 16π + 24π less the shared 10π, which is 30π.
TEST(Profiles, TurnAboutAnAxis) {
  const struct {
    const char* name;
    std::vector<Curves> loops;
    double angle, volume;  // of a full turn
    std::size_t faces;
  } cases[] = {
      {"ring", {Square(1, 3)}, 2 * kPi, 16 * kPi, 4},
      {"part of a ring", {Square(1, 3)}, 1, 16 * kPi, 6},
      {"the other way", {Square(1, 3)}, -1, 16 * kPi, 6},
      {"on the other side", {Square(-3, -1)}, 1, 16 * kPi, 6},
      {"on the axis", {Square(0, 2)}, 2 * kPi, 8 * kPi, 3},
      {"part of that", {Square(0, 2)}, 1, 8 * kPi, 5},
      {"torus", {Circle(3, 0, 1)}, 2 * kPi, 6 * kPi * kPi, 1},
      {"two that overlap, from both sides",
       {Polygon({{1, 1}, {3, 1}, {3, 3}, {1, 3}}), Polygon({{-2, 1}, {-4, 1}, {-4, 3}, {-2, 3}})},
       2 * kPi,
       30 * kPi,
       4},
      {"ring with a channel", {Square(1, 5), Circle(3, 3, 1)}, 1, 96 * kPi - 6 * kPi * kPi, 7},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    std::vector<TopologyPtr> wires;
    for (const Curves& loop : test.loops)
      ASSERT_TRUE(MakeWire(7 + wires.size(), loop, {}, wires.emplace_back()).IsOk());
    TopologyPtr solid;
    ASSERT_TRUE(Revolve(9, wires, {0, 5, 0}, WrgVector3d::kYAxis, test.angle, solid).IsOk());
    Measures measures;
    ASSERT_TRUE(Measure(*solid, measures).IsOk());
    // The table holds full turns, so an angle of 1 takes 1 / 2π of them: 16π becomes 8. The sign
    // of the angle doesn't change the volume.
    EXPECT_NEAR(measures.volume, test.volume * std::abs(test.angle) / (2 * kPi), 1e-6);
    EXPECT_EQ(solid->Faces().size(), test.faces);
    EXPECT_TRUE(solid->IsSolid());
    ExpectLinked(*solid);
  }
  // In order: one loop on both sides of the axis, an axis square to the profile's plane, an axis
  // without direction, no turn at all, and more than a full turn, as 7 is above 6.28.
  const struct {
    Curves loop;
    WrgVector3d axis;
    double angle;
  } bad[] = {{Square(-1, 1), WrgVector3d::kYAxis, 1},
             {Square(1, 3), WrgVector3d::kZAxis, 1},
             {Square(1, 3), {}, 1},
             {Square(1, 3), WrgVector3d::kYAxis, 0},
             {Square(1, 3), WrgVector3d::kYAxis, 7}};
  for (const auto& test : bad) {
    TopologyPtr wire, solid;
    ASSERT_TRUE(MakeWire(7, test.loop, {}, wire).IsOk());
    EXPECT_FALSE(Revolve(9, {&wire, 1}, {}, test.axis, test.angle, solid).IsOk()) << &test - bad;
  }
}

// The floor of a hole that becomes a stepped one is no other face.
TEST(Profiles, NameTheFlatFacesOfAFullTurnAfterTheirEdges) {
  const auto turned = [](const Curves& profile, double height) {
    TopologyPtr wire, solid;
    EXPECT_TRUE(MakeWire(7, profile, {}, wire).IsOk() &&
                Revolve(9, {&wire, 1}, {}, WrgVector3d::kYAxis, 2 * kPi, solid).IsOk());
    for (const Face& face : solid->Faces()) {
      // The kernel's faces stand in the same order as the topology's, so the place of one is the
      // index of the other.
      const TopoDS_Face& shape = solid->Kernel().faces[&face - solid->Faces().data()];
      const bool isFlat = face.kind == SurfaceKind::Plane;
      if (isFlat && std::abs(MiddleOf(shape).point.Y() - height) < 1e-9) return face.name;
    }
    return EntityName();
  };
  const Curves plain{{.source = 1, .start = {0, 0}, .end = {3, 0}},
                     {.source = 2, .start = {3, 0}, .end = {3, 5}},
                     {.source = 3, .start = {3, 5}, .end = {0, 5}},
                     {.source = 4, .start = {0, 5}, .end = {0, 0}}};
  // The step at height 2 brings the new sources 5 and 6. The top keeps source 3 although it now
  // reaches only to radius 2, and its name has to follow that source, not its size.
  const Curves stepped{{.source = 1, .start = {0, 0}, .end = {3, 0}}, {.source = 2, .start = {3, 0}, .end = {3, 2}},
                       {.source = 5, .start = {3, 2}, .end = {2, 2}}, {.source = 6, .start = {2, 2}, .end = {2, 5}},
                       {.source = 3, .start = {2, 5}, .end = {0, 5}}, {.source = 4, .start = {0, 5}, .end = {0, 0}}};
  for (const double height : {0., 5.}) {
    // When no flat face lies at the height, the lambda returns an empty name. Without this line
    // two such misses would pass as equal names.
    EXPECT_NE(turned(plain, height), 0u);
    EXPECT_EQ(turned(plain, height), turned(stepped, height)) << height;
  }
}
