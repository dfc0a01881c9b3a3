/*
 * Checks wires made in two ways: by MakeWire from curves in space, and by JoinEdges from edges
 * that bodies already have. The tests compare the number of edges, whether a wire is closed, and
 * its length with values worked out by hand. Curves that describe nothing usable have to be
 * refused.
 */
#include "zo/wires/Wires.h"

#include <numbers>

#include "Shapes.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

using namespace zox;

namespace {
constexpr double kPi = std::numbers::pi;
using Kind = SpaceCurve::Kind;

double LengthOf(const TopologyPtr& wire) {
  double length = 0;
  for (const ZOxEDGE& edge : get_all_edges(make_body(wire))) length += edge_length(edge);
  return length;
}

SpaceCurve Curve(Kind kind, std::vector<WrgPoint3d> points, WrgVector3d axis = {}, double pitch = 0, double turns = 0) {
  SpaceCurve curve;
  // The first point is read before the points are moved away below, so there has to be one. A
  // start at x = 2 gives 21, and curves that start at the same x share the number.
  curve.source = 1 + static_cast<std::uint64_t>(points[0].x * 10);
  curve.kind = kind;
  curve.points = std::move(points);
  curve.axis = axis;
  curve.pitch = pitch;
  curve.turns = turns;
  return curve;
}
}  // namespace

TEST(Wires, FollowCurvesInSpace) {
  const WrgVector3d up = WrgVector3d::kZAxis;
  const SpaceCurve line = Curve(Kind::Line, {{2, 0, 0}, {5, 0, 4}}),
                   quarter = Curve(Kind::Arc, {{2, 0, 0}, {0, 2, 0}}, up),
                   rest = Curve(Kind::Arc, {{2, 0, 0}, {0, 2, 0}}, -up),
                   helix = Curve(Kind::Helix, {{2, 0, 0}}, up, 1.5, 3.25);
  // A length of 0 is not checked. The line is 5 long, from 3 across and 4 up; a quarter of the
  // circle of radius 2 is π, the way round the other side 3π. In "backwards" both curves start at
  // (2, 0, 0), so the wire has to run through the line from its end.
  const struct {
    const char* name;
    std::vector<SpaceCurve> curves;
    double length;
    bool closed;
  } cases[] = {
      {"line", {line}, 5, false},
      {"arc", {quarter}, kPi, false},
      {"the other way round", {rest}, 3 * kPi, false},
      {"circle", {Curve(Kind::Arc, {{2, 0, 0}, {2, 0, 0}}, up)}, 4 * kPi, true},
      {"backwards", {line, quarter}, 5 + kPi, false},
      {"helix", {helix}, 3.25 * std::hypot(4 * kPi, 1.5), false},
      {"helix that goes on", {helix, Curve(Kind::Line, {helix.End(), {0, -9, 3.25 * 1.5}})}, 0, false},
      {"straight spline", {Curve(Kind::Spline, {{0, 0, 0}, {1, 1, 1}, {3, 3, 3}})}, 3 * std::sqrt(3), false},
      {"ring", {Curve(Kind::Spline, {{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {1, 0, 0}})}, 0, true},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr wire;
    ASSERT_TRUE(MakeWire(7, test.curves, wire).IsOk());
    ASSERT_TRUE(wire->IsWire());
    EXPECT_EQ(wire->Wires()[0].closed, test.closed);
    EXPECT_EQ(wire->Edges().size(), test.curves.size());
    if (test.length > 0) {
      EXPECT_NEAR(LengthOf(wire), test.length, 1e-5);
    }
  }
  // After 3.25 turns from (2, 0, 0) the helix stands a quarter turn on, at (0, 2), and 3.25 × 1.5
  // = 4.875 up.
  EXPECT_TRUE(helix.End() == WrgPoint3d(0, 2, 3.25 * 1.5));
}

TEST(Wires, RefuseCurvesThatAreNone) {
  // Among them are an arc without an axis, one whose ends lie 2 and 3 away from it, and a helix
  // that starts on its axis and so has no radius.
  const SpaceCurve bad[] = {
      Curve(Kind::Line, {{1, 0, 0}, {1, 0, 0}}),
      Curve(Kind::Line, {{1, 0, 0}, {1e300, 0, 0}}),
      Curve(Kind::Arc, {{2, 0, 0}, {0, 2, 0}}),
      Curve(Kind::Arc, {{2, 0, 0}, {0, 3, 0}}, WrgVector3d::kZAxis),
      Curve(Kind::Spline, {{1, 0, 0}}),
      Curve(Kind::Helix, {{0, 0, 1}}, WrgVector3d::kZAxis, 1, 1),
      Curve(Kind::Helix, {{1, 0, 1}}, WrgVector3d::kZAxis, 1, 1e9),
      Curve(Kind::Helix, {{1, 0, 1}}, WrgVector3d::kZAxis, 1, 0),
  };
  for (const SpaceCurve& curve : bad) {
    TopologyPtr wire;
    EXPECT_FALSE(MakeWire(7, std::vector{curve}, wire).IsOk()) << &curve - bad;
  }
}

TEST(Wires, JoinEdgesOfBodies) {
  TopologyPtr block, rod;
  ASSERT_TRUE(MakeCuboid(1, 2, 3, 4, block).IsOk());
  ASSERT_TRUE(MakeCylinder(2, 1, 2, rod, {9, 0, 0}).IsOk());
  std::vector<EdgeOf> edges;
  for (const Loop& loop : block->Loops()) {
    if (&loop != &block->Loops()[0]) continue;
    // The edges of one loop go in out of order, the third before the second, so JoinEdges has to
    // find the neighbours itself.
    for (std::uint32_t at : {0u, 2u, 1u, 3u}) edges.push_back({block, block->Coedges()[loop.coedges.first + at].edge});
  }
  edges.push_back({rod, 0});
  std::vector<TopologyPtr> wires;
  ASSERT_TRUE(JoinEdges(7, edges, wires).IsOk());
  ASSERT_EQ(wires.size(), 2u);
  EXPECT_EQ(wires[0]->Edges().size(), 4u);
  EXPECT_TRUE(wires[0]->Wires()[0].closed && wires[1]->Wires()[0].closed);
  EXPECT_NEAR(LengthOf(wires[1]), 2 * kPi, 1e-9);

  // Without this edge the other three still hang together, as a chain with two free ends.
  edges.erase(edges.begin() + 1);
  wires.clear();
  ASSERT_TRUE(JoinEdges(7, edges, wires).IsOk());
  EXPECT_FALSE(wires[0]->Wires()[0].closed);
  EXPECT_EQ(wires[0]->Edges().size(), 3u);
}
