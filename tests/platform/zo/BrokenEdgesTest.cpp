/*
 * Checks fillets and chamfers on small bodies whose outcome can be worked out by hand. A test
 * builds a body from kernel primitives, gives it a feature number with Published and joins or cuts
 * it with Cut. EdgesAt then turns points in space into edge indexes, since indexes can't be known
 * beforehand, and these go with a size to Fillet or Chamfer as feature 7. ExpectBroken compares
 * the result with an expected volume, mostly the section taken off times the length of the edge,
 * where 0 stands for a refusal. Other tests compare names, face counts or error codes between two
 * results.
 */
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>
#include <cmath>

#include "Made.h"
#include "zo/edges/BreakEdges.h"
#include "zo/edges/Chamfer.h"
#include "zo/edges/Fillet.h"
#include "zo/faces/Blends.h"

using namespace zox;

namespace {

// It is a square of side 1 less the quarter disc in it, about 0.2146, and has to be multiplied by
// the radius squared and the length. Radius 1 on an edge of 10 takes 2.146 off.
constexpr double kCorner = 1 - kPi / 4;  // what a fillet takes off a right angle

using Points = std::vector<gp_Pnt>;

// The edges nearest to the points; all edges when there are no points
std::vector<std::uint32_t> EdgesAt(const Topology& body, const Points& points) {
  std::vector<std::uint32_t> edges;
  for (const gp_Pnt& point : points) {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    std::uint32_t nearest = 0;
    double least = 1e9;
    for (std::uint32_t i = 0; i < body.Edges().size(); ++i) {
      const double distance = BRepExtrema_DistShapeShape(vertex, body.Kernel().edges[i]).Value();
      // The margin lets the edge with the lowest index win when several are equally near, so that
      // rounding in the distances doesn't decide. Two points near the same edge put it into the
      // list twice.
      if (distance < least - 1e-7) nearest = i, least = distance;
    }
    edges.push_back(nearest);
  }
  for (std::uint32_t i = 0; points.empty() && i < body.Edges().size(); ++i) edges.push_back(i);
  return edges;
}

// A volume of 0 means that the call must fail; with a positive one it must succeed and give a
// linked solid of that volume. The name is added to the message of whatever fails in here.
void ExpectBroken(const char* name, const HWxResult& done, const TopologyPtr& broken, double volume,
                  double tolerance = 1e-5) {
  SCOPED_TRACE(name);
  EXPECT_EQ(done.IsOk(), volume > 0) << done.Source() << ' ' << done.Line() << ' ' << std::hex << done.Code();
  // A refused case ends here. If a body comes back although 0 was expected, the comparison of
  // volumes below fails as well.
  if (!broken) return;
  EXPECT_NEAR(Measured(broken).volume, volume, tolerance);
  EXPECT_TRUE(broken->IsSolid());
  ExpectLinked(*broken);
}

// It has a volume of 240 and one corner at the origin, so an edge along X is 10 long, one along Y
// 6 and one along Z 4. The expected volumes below start from these numbers.
TopologyPtr Plain() { return Published(1, Block(10, 6, 4)); }

}  // namespace

TEST(Fillet, RoundsEdgesAndCorners) {
  const TopologyPtr block = Plain(), rod = Published(1, Rod(3, 5));
  // The block that is subtracted ends at x = -1, where the plate begins, so the rod gets a flat
  // that is flush with the side of the plate. A fillet of 0.5 leaves a top of radius 1.5, which
  // still reaches that flat; one of 1.2 leaves 0.8, which doesn't.
  const TopologyPtr boss =
      Cut(EBoolean::Subtract, Cut(EBoolean::Unite, Published(1, Block(6, 10, 1, {-1, -5, 0})), Published(2, Rod(2, 3))),
          Published(3, Block(5, 10, 5, {-6, -5, -1})));
  // The sides at y = -1.9 and 1.9 divide the rim into two arcs. A fillet of 0.2 brings the top
  // down to radius 1.8, inside both sides, so one arc can't be rounded without the other.
  const TopologyPtr wideBoss =
      Cut(EBoolean::Intersect, Published(1, Rod(2, 2)), Published(2, Block(4, 3.8, 2, {-2, -1.9, 0})));
  // Between the two cones there is a groove only 0.2 high, from z = 1 to 1.2, much less than the
  // radius of 0.8 tried on its upper edge.
  const TopologyPtr spool =
      Cut(EBoolean::Unite, Cut(EBoolean::Unite, Published(1, BRepPrimAPI_MakeCone(3, 2, 1)), Published(2, Rod(2, 1.2))),
          Published(3, BRepPrimAPI_MakeCone(Axis(0, 0, 1.2, 0, 0, 1), 2, 3, 1)));
  // The frame is 1 wide round a recess 0.1 deep, so fillets of 0.6 on both its edges would need
  // 1.2. The angle has a volume of 60 + 10 * 2 * 3 = 120.
  const TopologyPtr plate = Published(1, Block(10, 6, 1)),
                    bossed = Cut(EBoolean::Unite, plate, Published(2, Block(5, 4, 0.5, {2, 1, 1}))),
                    framed = Cut(EBoolean::Subtract, plate, Published(2, Block(8, 4, 0.9, {1, 1, 0.9}))),
                    angle = Cut(EBoolean::Unite, plate, Published(2, Block(10, 2, 4)));
  const Points corner{{0, 0, 2}, {5, 0, 0}, {0, 3, 0}}, rim{{5, 0, 1}, {5, 6, 1}, {0, 3, 1}, {10, 3, 1}},
      foot{{4, 1, 1}, {4, 5, 1}, {2, 3, 1}, {7, 3, 1}};
  // At height h a fillet stands back by d = 1 - sqrt(1 - h * h), and the integral of d * d from 0
  // to 1 is 1 - kPi / 2 + 2 / 3, about 0.0959. It goes with the cube of the radius: four corners
  // at radius 0.5 give 4 / 8, the kMitre / 2 of the square boss.
  constexpr double kMitre =
      5 / 3.0 - kPi / 2;  // what two fillets of radius 1 share in a corner, or have to add round it
  // The corner of the block shows how the plain numbers come about. Three fillets of radius 1 run
  // 9 + 5 + 3 = 17 and take 17 * kCorner = 3.648; the unit cube at the corner keeps an eighth of a
  // ball and loses 1 - kPi / 6 = 0.476. That leaves 235.875. With all edges it is 56 of length and
  // 8 such cubes.
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double radius, volume;  // 0: refused
  } cases[] = {
      {"an edge", block, {{5, 0, 4}}, 1, 240 - kCorner * 10},
      {"a corner", block, corner, 1, 235.875368},
      {"all edges", block, {}, 1, 224.171087},
      {"the rim of a rod", rod, {{3, 0, 5}}, 1, 137.627706},
      {"as wide as the face", block, {{5, 0, 4}}, 4, 240 - 16 * kCorner * 10},
      {"a whole end rounded", block, {{5, 0, 4}, {5, 0, 0}}, 2, 240 - 2 * 4 * kCorner * 10},
      {"wider than the face", block, {{5, 0, 4}}, 5, 0},
      {"as wide as a step is high",
       Cut(EBoolean::Unite, block, Published(2, Block(10, 2, 5))),
       {{5, 2, 4}},
       1,
       260 + kCorner * 10},
      {"past the axis of the rod", rod, {{3, 0, 5}}, 3.5, 0},
      {"the rim of a boss that the side of its plate cuts", boss, {{2, 0, 3}}, 0.5, 79.787842},
      {"there, past the side", boss, {{2, 0, 3}}, 1.2, 77.872973},
      {"one side of a boss that two sides cut, past these", wideBoss, {{2, 0, 2}}, 0.2, 0},
      {"both there", wideBoss, {{2, 0, 2}, {-2, 0, 2}}, 0.2, 24.707604},
      {"wider than the groove", spool, {{2, 0, 1.2}}, 0.8, 0},
      {"the rim of a plate, as wide as the plate is high", plate, rim, 1, 60 - kCorner * 32 + 4 * kMitre},
      {"the foot of a square boss, as wide as the boss is high", bossed, foot, 0.5, 70 + kCorner * 4.5 + kMitre / 2},
      {"both rims of a frame, wider than that", framed, {{5, 0, 1}, {5, 1, 1}}, 0.6, 0},
      {"all round the side of a wall", angle, {{0, 2, 2}, {10, 2, 2}, {5, 2, 4}, {5, 2, 1}}, 0.5, 119.713833},
  };
  for (const auto& test : cases) {
    const FilletEdges set{EdgesAt(*test.body, test.at), test.radius};
    TopologyPtr rounded;
    const HWxResult done = Fillet(7, *test.body, {&set, 1}, rounded);
    ExpectBroken(test.name, done, rounded, test.volume);
    EXPECT_NE(done.Code(), E_EdgeBlocked) << test.name;  // there is no hole, nor another part
  }
}

// What the kernel's own fillets can't do: they take a whole face, end beside a gap, touch, or hardly bend.
TEST(Fillet, GoesRoundAnAxisWhereverThereIsRoom) {
  // The section, kCorner * fillet * fillet, travels round the circle of its centroid, which lies
  // 0.2234 * fillet inside the rim. A negative fillet leaves the area as it is but moves the
  // centroid outside.
  const auto ring = [](double radius, double fillet) {  // along a rim; negative at a foot
    return 2 * kPi * kCorner * fillet * fillet * (radius - fillet * (10 - 3 * kPi) / (12 - 3 * kPi));
  };
  const auto with = [](const TopologyPtr& body, const TopoDS_Shape& more) {
    return Cut(EBoolean::Unite, body, Published(5, more));
  };
  const TopologyPtr plate = Published(1, Block(8, 8, 2, {-4, -4, 0}));
  // The groove is open at the top and at both ends, so the foot of the boss, a circle of radius 2,
  // has no plate beneath it where it crosses the groove.
  const TopologyPtr grooved = Cut(EBoolean::Subtract, plate, Published(2, Block(0.8, 9, 0.6, {-0.9, -4.5, 1.4})));
  BRepBuilderAPI_MakePolygon hexagon;
  for (int i = 0; i < 6; ++i) hexagon.Add(gp_Pnt(2 * std::cos(i * kPi / 3), 2 * std::sin(i * kPi / 3), 0));
  // Six points give only five sides; this adds the last one, without which the wire bounds no
  // face.
  hexagon.Close();
  const TopologyPtr head =
      Published(1, BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(hexagon.Wire()), gp_Vec(0, 0, 2)));
  // The radius at height z is 4 - 1.2 * z, which is 2 at z = 1.667. There the cone meets the
  // hexagon's corner at (2, 0), on the X axis, where the kernel has the seam of a cone.
  const TopologyPtr cone = Published(2, BRepPrimAPI_MakeCone(4, 1, 2.5));
  // The gain is added to the measured volume of the body, and is negative where material goes. The
  // dome turns a cylinder of kPi into a half ball of 2 * kPi / 3, so it loses kPi / 3. The disc is
  // 1 high and two fillets of 0.5 use up its side.
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double radius, gain;
  } cases[] = {
      {"the whole height of a disc", Published(1, Rod(3, 1)), {{3, 0, 1}, {3, 0, 0}}, 0.5, -2 * ring(3, 0.5)},
      {"a dome", Published(1, Rod(1, 3)), {{1, 0, 3}}, 1, -kPi / 3},
      {"the foot of a boss over a groove", with(grooved, Rod(2, 3, {0, 0, 2})), {{-2, 0, 2}}, 0.1, 0.0096311},
      {"the foot of one of two pins that touch",
       with(with(plate, Rod(1, 2, {-1, 0, 2})), Rod(1, 2, {1, 0, 2})),
       {{-2, 0, 2}},
       0.1,
       0.0132013},
      {"a bend between two cones",
       with(Published(1, BRepPrimAPI_MakeCone(2, 1.9, 2)), BRepPrimAPI_MakeCone(Axis(0, 0, 2, 0, 0, 1), 1.9, 1.65, 2)),
       {{0, 1.9, 2}},
       8,
       -0.0130855},
      {"the joint of two pipes",
       with(Published(1, Rod(1, 8)), BRepPrimAPI_MakeCylinder(Axis(0, 0, 4, 1, 0, 0), 0.8, 4)),
       {{0.6, 0.8, 4}},
       0.1,
       0.004897},
      {"an edge at the seam of a cone", Cut(EBoolean::Intersect, head, cone), {{2, 0, 0.5}}, 0.1, -0.0009013},
  };
  for (const auto& test : cases) {
    const FilletEdges set{EdgesAt(*test.body, test.at), test.radius};
    TopologyPtr rounded;
    const HWxResult done = Fillet(7, *test.body, {&set, 1}, rounded);
    // The tolerance is tighter than the default because the smallest gain here is only 0.0009.
    ExpectBroken(test.name, done, rounded, Measured(test.body).volume + test.gain, 5e-6);
  }
}

// Each radius is less than the width of the face between the two edges, but both together are
// more: 2.5 + 2.5 on a side 4 high, and 0.3 + 0.3 on a side or ring 0.5 wide.
TEST(Fillet, RefusesToRunIntoAnother) {
  const TopologyPtr disc = Published(1, Rod(2, 0.5));
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double radius;
  } cases[] = {
      {"both edges of a side", Published(1, Block(10, 6, 4)), {{5, 0, 4}, {5, 0, 0}}, 2.5},
      {"both rims of a disc", disc, {{2, 0, 0}, {2, 0, 0.5}}, 0.3},
      {"the bore and the rim of a ring",
       Cut(EBoolean::Subtract, disc, Published(2, Rod(1.5, 0.5))),
       {{2, 0, 0.5}, {1.5, 0, 0.5}},
       0.3},
  };
  for (const auto& test : cases) {
    const FilletEdges set{EdgesAt(*test.body, test.at), test.radius};
    TopologyPtr rounded;
    EXPECT_FALSE(Fillet(7, *test.body, {&set, 1}, rounded).IsOk()) << test.name;
  }
}

TEST(Fillet, RoundsEdgesBetweenFacesOfASheet) {
  BRepPrimAPI_MakeBox box(10, 6, 4);
  BRepBuilderAPI_Sewing sewing;
  // The faces are the one at z = 4, of 60, and the one at x = 10, of 24. Sewing makes them share
  // the edge at x = 10, z = 4, which then has a face on both sides.
  for (const TopoDS_Face& face : {box.TopFace(), box.FrontFace()}) sewing.Add(face);
  sewing.Perform();
  const TopologyPtr sheet = Published(1, sewing.SewedShape());
  for (const bool isFree : {false, true}) {
    // The edge at x = 0 borders on the top face alone, so there is nothing to round it towards and
    // the call must fail.
    const FilletEdges set{EdgesAt(*sheet, {isFree ? gp_Pnt(0, 3, 4) : gp_Pnt(10, 3, 4)}), 1};
    TopologyPtr rounded;
    EXPECT_EQ(Fillet(7, *sheet, {&set, 1}, rounded).IsOk(), !isFree);
    if (!rounded) continue;
    // A sheet has no volume to compare. Along the edge of 6 each face loses a strip 1 wide, and a
    // quarter of a cylinder, kPi / 2 wide, takes their place.
    EXPECT_NEAR(Measured(rounded).area, 84 - 6 * (2 - kPi / 2), 1e-6);
  }
}

// A rim that was notched before is rounded as one that is notched afterwards.
TEST(Fillet, EndsExactlyAtNotches) {
  const TopologyPtr rod = Published(1, Rod(3, 4, {5, 0, 0}));
  // Its side just reaches x = 4.35 + 0.65 = 5, the plane through the axis of the rod, and it ends
  // at y = -0.7, short of that axis.
  const TopoDS_Shape groove = BRepPrimAPI_MakeCylinder(Axis(4.35, -8, 4, 0, 1, 0), 0.65, 7.3);
  const struct {
    const char* name;
    std::vector<TopoDS_Shape> notches;
  } cases[] = {{"a slot with a wall beside the axis", {Block(1.2, 9, 3, {4.95, -4.5, 1.15})}},
               {"a dimple beside a groove", {BRepPrimAPI_MakeSphere(gp_Pnt(4.95, -3, 4), 0.35), groove}}};
  for (const auto& [name, notches] : cases) {
    // The tools are numbered from 2 because the rod is 1, so that faces from different notches
    // don't share a feature.
    const auto notched = [&](TopologyPtr body) {
      FeatureName next = 2;
      for (const TopoDS_Shape& notch : notches) body = Cut(EBoolean::Subtract, body, Published(next++, notch));
      return body;
    };
    const auto rounded = [](const TopologyPtr& body) {
      // Notches divide the rim into a number of arcs that differs from body to body, so the arcs
      // are found by their circle and not by points. The limit on Z leaves out the lower rim, at z
      // = 0.
      FilletEdges rim{{}, 0.55};
      for (std::uint32_t edge = 0; edge < body->Edges().size(); ++edge) {
        const BRepAdaptor_Curve curve(body->Kernel().edges[edge]);
        const bool isRound = curve.GetType() == GeomAbs_Circle && curve.Circle().Radius() == 3;
        if (isRound && curve.Circle().Location().Z() > 3) rim.edges.push_back(edge);
      }
      TopologyPtr made;
      EXPECT_TRUE(Fillet(7, *body, {&rim, 1}, made).IsOk());
      return made;
    };
    // An empty result counts as success here, as the lambda has already checked the call to
    // Fillet. The volume must be the same in either order: notch and round, or round and notch.
    ExpectBroken(name, {}, rounded(notched(rod)), Measured(notched(rounded(rod))).volume, 1e-6);
  }
}

// Also when it follows a wall that moves
TEST(Fillet, IsOneRingAtAnySize) {
  for (const double size : {1.0, 0.05}) {
    const gp_Ax2 middle = Axis(0, 0, 2 * size, 0, 0, 1);
    const TopologyPtr foot = Published(1, BRepPrimAPI_MakeCone(3 * size, 2 * size, 2 * size));
    const TopologyPtr neck = Published(2, BRepPrimAPI_MakeCone(middle, 2 * size, size, 4 * size));
    const TopologyPtr bottle = Cut(EBoolean::Unite, foot, neck);
    const FilletEdges set{EdgesAt(*bottle, {{0, 2 * size, 2 * size}}), 0.5 * size};
    TopologyPtr rounded;
    const HWxResult done = Fillet(7, *bottle, {&set, 1}, rounded);
    // The two cones have 22 * kPi = 69.11504, and the fillet in the bend between them adds
    // 0.00138. At size 0.05 that is a mere 1.7e-7, so a wider tolerance would pass a bottle
    // without a fillet.
    ExpectBroken("bottle", done, rounded, 69.1164152 * size * size * size, 1e-7);
    ASSERT_TRUE(rounded);
    // The point is on the lower cone, whose radius is 2.5 half-way up. Moving this wall outwards
    // means that the ring beside it has to be made anew.
    const FaceDistance out{FaceAt(*rounded, 0, 2.5 * size, size), 0.1 * size};
    TopologyPtr moved;
    ASSERT_TRUE(OffsetBlendedFaces(8, *rounded, {&out, 1}, moved).IsOk());
    for (const TopologyPtr& body : {rounded, moved}) {
      // The five are two end discs, two cones and one torus. A ring in two pieces, or a sliver
      // left beside it, would raise the number.
      EXPECT_EQ(body->Faces().size(), 5u) << size;
      EXPECT_EQ(std::ranges::count(body->Faces(), SurfaceKind::Torus, &Face::kind), 1) << size;
    }
  }
}

TEST(Fillet, RadiiDifferAndChange) {
  const TopologyPtr block = Plain();
  const auto at = [&](const gp_Pnt& point) { return EdgesAt(*block, {point}); };
  // A set with radius 0 takes its radii from pairs of place and radius along the edge. The volume
  // fits a radius of 0.5 + 3 * t * t - 2 * t * t * t, level at both ends, with a mean square of
  // 1.1214: 240 - 10 * kCorner * 1.1214 = 237.5934. A straight change would give 1.0833 and
  // 237.675, outside the tolerance.
  const struct {
    const char* name;
    std::vector<FilletEdges> sets;
    double volume;
  } cases[] = {
      {"two radii", {{at({5, 0, 4}), 1}, {at({5, 6, 4}), 0.5}}, 240 - kCorner * 12.5},
      {"an even change", {{at({5, 0, 4}), 0, {{0, 0.5}, {1, 1.5}}}}, 237.5934},
      {"the other way", {{at({5, 0, 4}), 0, {{0, 1.5}, {1, 0.5}}}}, 237.5934},
      {"no place twice", {{at({5, 0, 4}), 0, {{0, 1.5}, {0, 0.5}}}}, 0},
      {"several edges change", {{EdgesAt(*block, {}), 0, {{0, 1.5}, {1, 0.5}}}}, 0},
  };
  for (const auto& test : cases) {
    TopologyPtr rounded;
    const HWxResult done = Fillet(7, *block, test.sets, rounded);
    ExpectBroken(test.name, done, rounded, test.volume, 1e-3);
  }
}

TEST(Fillet, MayKeepTheCurvatureOfItsNeighbours) {
  // It is about 0.2072, a little less than the 0.2146 of a round fillet, and is likewise
  // multiplied by the radius squared and the length. An edge of 10 at radius 1 leaves 237.928.
  constexpr double kEven = 12017 / 5250. - 184 * std::numbers::sqrt2 / 125;  // what it takes off a right angle
  const TopologyPtr block = Plain(), foot = Cut(EBoolean::Unite, block, Published(2, Block(10, 2, 6)));
  const TopologyPtr notched = Cut(EBoolean::Subtract, block, Published(2, Block(2, 3, 3, {4, -1, 1})));
  const TopologyPtr two = Cut(EBoolean::Unite, block, Published(2, Block(3, 6, 4, {12, 0, 0})));
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double volume;
  } cases[] = {
      {"an edge", block, {{5, 0, 4}}, 240 - kEven * 10},
      {"of one of two blocks", two, {{5, 0, 4}}, 312 - kEven * 10},
      {"two edges apart", block, {{5, 0, 4}, {5, 6, 4}}, 240 - kEven * 20},
      {"the rim of a rod", Published(1, Rod(3, 5)), {{3, 0, 5}}, 137.749699},
      {"the foot of a wall", foot, {{5, 2, 4}}, 280 + kEven * 10},
      {"past a notch", notched, {{1, 0, 4}, {9, 0, 4}}, 240 - 12 - kEven * 8},
      {"a corner", block, {{5, 0, 4}, {0, 3, 4}}, 0},
  };
  for (const auto& test : cases) {
    TopologyPtr rounded[2];
    // The round fillet comes first and only serves for comparison; its volume isn't checked here.
    for (const bool isEven : {false, true}) {
      const FilletEdges set{.edges = EdgesAt(*test.body, test.at), .radius = 1, .isEven = isEven};
      const HWxResult done = Fillet(7, *test.body, {&set, 1}, rounded[isEven]);
      if (isEven) ExpectBroken(test.name, done, rounded[isEven], test.volume);
    }
    if (rounded[1]) {
      // Switching between the two kinds must not lose a name, or whatever refers to the faces
      // would come loose. The count of lumps shows that a second block survives although nothing
      // on it is rounded.
      EXPECT_EQ(CountLost(*rounded[0], *rounded[1]), 0u) << test.name;
      EXPECT_EQ(rounded[1]->Lumps().size(), test.body->Lumps().size()) << test.name;
    }
  }
}

TEST(Fillet, WhatIsInTheWayStepsAside) {
  const auto less = [](const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Subtract, Published(1, blank), Published(2, tool));
  };
  const auto more = [](const TopologyPtr& blank, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Unite, blank, Published(3, tool));
  };
  const TopoDS_Shape plate = Block(10, 6, 4);
  const TopologyPtr foot = more(Published(1, Block(10, 6, 2)), Block(10, 2, 6));
  // The tool starts outside the plate and reaches y = 2, so it takes 2 * 2 * depth: 12 at a depth
  // of 3, 1.6 at 0.4. It leaves 4 of the edge on either side.
  const auto notched = [&](double depth) { return less(plate, Block(2, 3, 3, {4, -1, 4 - depth})); };
  // The section that a fillet of radius 1 still takes off below the floor of a notch
  const auto below = [](double depth) {
    const double high = 1 - depth, from = std::sqrt(1 - high * high);
    return high * (1 - from) - (kPi / 2 - from * high - std::asin(from)) / 2;
  };
  // The void's corner at y = 0.3, z = 3.7 is 0.99 from the axis of the fillet, so only 0.01 of
  // skin remains, and the volume is 240 - 24 - 10 * kCorner. The pins touch the side at one point
  // of the edge; the whole length of 10 is rounded there, whichever part was picked.
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double radius, volume;
  } cases[] = {
      {"a void below the skin", less(plate, Block(4, 3, 2, {3, 0.3, 1.7})), {{5, 0, 4}}, 1, 213.853982},
      {"a hole at the foot of a wall",
       Cut(EBoolean::Subtract, foot, Published(4, Rod(0.5, 9, {5, 2.7, -1}))),
       {{1, 2, 2}},
       0.8,
       199.771740},
      {"a deep notch", notched(3), {{1, 0, 4}, {9, 0, 4}}, 1, 240 - 12 - kCorner * 8},
      {"a flat notch", notched(0.4), {{1, 0, 4}, {9, 0, 4}}, 1, 240 - 1.6 - kCorner * 8 - 2 * below(0.4)},
      {"a notch beside an edge that stays", notched(3), {{1, 0, 4}}, 1, 240 - 12 - kCorner * 4},
      {"a shelled housing", less(plate, Block(9, 5, 4, {0.5, 0.5, 0.5})), {{5, 0, 0}}, 0.5, 82.5 - kCorner * 2.5},
      {"a pin that touches the side and stands on the fillet",
       more(Published(1, plate), Rod(1, 3, {5, 1, 3})),
       {{1, 0, 4}},
       0.5,
       240 + 2 * kPi - kCorner * 2.5 + 0.0439264},
      {"two such pins",
       more(more(Published(1, plate), Rod(1, 3, {3, 1, 3})), Rod(1, 3, {7, 1, 3})),
       {{5, 0, 4}},
       0.5,
       240 + 4 * kPi - kCorner * 2.5 + 2 * 0.0439264},
  };
  for (const auto& test : cases) {
    const FilletEdges set{EdgesAt(*test.body, test.at), test.radius};
    TopologyPtr rounded;
    const HWxResult done = Fillet(7, *test.body, {&set, 1}, rounded);
    ExpectBroken(test.name, done, rounded, test.volume);
  }
}

// Faces keep their names also when a notch divides the edge, when it only reaches into the fillet, and when this takes
// a whole face.
TEST(Fillet, FacesKeepTheirNames) {
  TopologyPtr wide, narrow;
  for (const bool isWide : {false, true}) {
    // The index comes from one block and is used on another, which works because Plain builds them
    // in the same way.
    const FilletEdges set{EdgesAt(*Plain(), {{5, 0, 4}}), isWide ? 4.0 : 1.0};
    ASSERT_TRUE(Fillet(7, *Plain(), {&set, 1}, isWide ? wide : narrow).IsOk());
  }
  // The wide fillet uses up the front face, so the check goes from wide to narrow; the other way
  // round, the name of that face would be missing.
  EXPECT_EQ(CountLost(*wide, *narrow), 0u);
  for (const double depth : {3.0, 0.3}) {
    const TopologyPtr body = Cut(EBoolean::Subtract, Plain(), Published(2, Block(2, 3, 3, {4, -1, 4 - depth})));
    TopologyPtr rounded[2];
    for (const int i : {0, 1}) {
      // At a depth of 0.3 the first radius stays above the floor of the notch, which divides the
      // fillet, while the second goes below it and runs through. At a depth of 3 the notch divides
      // both.
      const FilletEdges set{EdgesAt(*body, {{1, 0, 4}, {9, 0, 4}, {0, 0, 2}}), i == 0 ? 0.2 : 0.8};
      ASSERT_TRUE(Fillet(7, *body, {&set, 1}, rounded[i]).IsOk());
    }
    EXPECT_EQ(CountLost(*body, *rounded[0]), 0u);
    EXPECT_LE(CountLost(*rounded[0], *rounded[1]), depth < 1 ? 2u : 0u);  // the pieces become one
  }
}

TEST(Chamfer, BevelsEdges) {
  const TopologyPtr block = Plain(), rod = Published(1, Rod(3, 5));
  const EntityName top = FaceAt(*block, 5, 3, 4);
  const double angle = kPi / 6;
  // Unequal distances, or an angle, need the face on which the first distance is measured; without
  // one, or with a face that isn't beside the edge, the call must fail. A corner with three bevels
  // of 1 loses 17 / 2 along the edges and 5 / 6 of the unit cube, 9.333 in all.
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    double distance, other, angle;
    EntityName face;
    double volume;
  } cases[] = {
      {"an edge", block, {{5, 0, 4}}, 1, 0, 0, 0, 235},
      {"two distances", block, {{5, 0, 4}}, 1, 0.5, 0, top, 237.5},
      {"an angle", block, {{5, 0, 4}}, 1, 0, angle, top, 240 - 5 * std::tan(angle)},
      {"a corner", block, {{0, 0, 2}, {5, 0, 0}, {0, 3, 0}}, 1, 0, 0, 0, 230.666667},
      {"all edges", block, {}, 1, 0, 0, 0, 205.333333},
      {"the rim of a rod", rod, {{3, 0, 5}}, 1, 0, 0, 0, 132.994089},
      {"on which side?", block, {{5, 0, 4}}, 1, 0.5, 0, 0, 0},
      {"a face elsewhere", block, {{5, 0, 0}}, 1, 0.5, 0, top, 0},
      {"as wide as the face", block, {{5, 0, 4}}, 4, 0, 0, 0, 160},
      {"as wide as the face below", block, {{5, 0, 4}}, 1, 4, 0, top, 220},
      {"wider than the face", block, {{5, 0, 4}}, 5, 0, 0, 0, 0},
  };
  for (const auto& test : cases) {
    const ChamferEdges set{EdgesAt(*test.body, test.at), test.distance, test.other, test.angle, test.face};
    TopologyPtr bevelled;
    const HWxResult done = Chamfer(7, *test.body, {&set, 1}, bevelled);
    ExpectBroken(test.name, done, bevelled, test.volume);
    EXPECT_NE(done.Code(), E_EdgeBlocked) << test.name;
    if (!bevelled) continue;
    const auto isCorner = [](const MarkRecord& record) { return record.mark == Mark::Chamfer; };
    // A corner face is marked where three bevels meet: once for the three edges at the origin,
    // eight times for the whole block, and not at all for a single edge or rim.
    const auto corners = std::ranges::count_if(bevelled->GetMarks().Records(), isCorner);
    EXPECT_EQ(corners, test.at.empty() ? 8 : test.at.size() == 3 ? 1 : 0) << test.name;
  }
}

// Whatever lies behind the faces beside an edge, or next to them, stays as it was.
TEST(BrokenEdges, AreAllThatChanges) {
  const auto less = [](const TopologyPtr& body, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Subtract, body, Published(5, tool));
  };
  const auto more = [](const TopologyPtr& body, const TopoDS_Shape& tool) {
    return Cut(EBoolean::Unite, body, Published(6, tool));
  };
  // This is the ring of the axis test with the sign turned: a positive fillet lies outside the
  // radius, and a negative one, as in foot(2, -1), inside a rim.
  const auto foot = [](double radius, double fillet) {  // what it adds round a boss
    return 2 * kPi * kCorner * fillet * fillet * (radius + fillet * (10 - 3 * kPi) / (12 - 3 * kPi));
  };
  const TopologyPtr plate = Published(1, Block(8, 6, 2)), low = Published(1, Block(8, 4, 1));
  const TopologyPtr pocket = less(plate, Block(2, 2, 0.5, {3, 2, 1.5}));
  // The bore's wall is only 0.2 high, from z = 1.7 to 1.9, and the ledge round it 0.5 wide. A
  // bevel of 0.4 by 0.2 takes all of the wall and leaves 0.1 of the ledge.
  const TopologyPtr counterbored = less(less(plate, Rod(1, 0.1, {4, 3, 1.9})), Rod(0.5, 0.3, {4, 3, 1.7}));
  const TopologyPtr steps = more(more(Published(1, Rod(3, 2)), Rod(1.8, 0.5, {0, 0, 2})), Rod(0.9, 1, {0, 0, 2.5}));
  const TopologyPtr slope = Published(1, BRepPrimAPI_MakeCone(Axis(0, 0, 3, 0, 0, 1), 2, 1.2, 0.5));
  const TopologyPtr journal = more(more(slope, Rod(2, 3)), Rod(1.1, 2, {0, 0, 3.5}));
  // The groove has already removed the lowest 0.3 of the side. The section of the fillet there is
  // the integral of 1 - sqrt(1 - z * z) up to 0.3, about 0.0046, and can't be taken off a second
  // time.
  const double below = 0.3 - (0.3 * std::sqrt(0.91) + std::asin(0.3)) / 2;  // of the section of a fillet of radius 1
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    bool isFillet;
    double size, other, gain;  // 0: refused
  } cases[] = {
      {"a pocket over a groove, as deep as the pocket",
       less(less(low, Block(8, 0.25, 0.3, {0, 2.85, 0})), Block(3.2, 0.8, 0.3, {2.4, 2, 0.7})),
       {{4, 2.8, 1}},
       true,
       0.3,
       0,
       -kCorner * 0.09 * 3.2},
      {"a step below another one, as high as that", steps, {{1.8, 0, 2}}, true, 0.5, 0, foot(1.8, 0.5)},
      {"a side over a groove, as high as the side",
       less(low, Block(8, 0.5, 0.3, {0, 2, 0})),
       {{0, 1, 1}},
       true,
       1,
       0,
       -kCorner * 4 + 0.5 * below},
      {"a disc over a hole, as high as the disc",
       less(Published(1, Rod(2, 1)), Rod(0.5, 0.8)),
       {{2, 0, 1}},
       true,
       1,
       0,
       -foot(2, -1)},
      {"below a blind hole, into that",
       less(plate, Rod(0.3, 1.9, {0.5, 3, 0.1})),
       {{0, 1, 0}},
       false,
       0.5,
       0,
       -0.75 + 0.0068347},
      {"a journal above a slope", journal, {{1.1, 0, 3.5}}, true, 0.3, 0, 0},
      {"an edge and the corner beside it", pocket, {{4, 2, 2}, {5, 2, 1.7}}, false, 0.1, 0, -0.0074707},
      {"a whole wall below a counterbore",
       counterbored,
       {{4.5, 3, 1.9}},
       false,
       0.4,
       0.2,
       -kPi * 0.2 * ((0.81 + 0.45 + 0.25) / 3 - 0.25)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const std::vector<std::uint32_t> edges = EdgesAt(*test.body, test.at);
    const FilletEdges round{edges, test.size};
    // Only the counterbore has a second distance, and the point is on its ledge, 0.7 from the
    // axis. For the others 0 means that no face is named.
    const EntityName side = test.other > 0 ? FaceAt(*test.body, 4.7, 3, 1.9) : 0;
    const ChamferEdges flat{edges, test.size, test.other, 0, side};
    TopologyPtr made;
    const HWxResult done =
        test.isFillet ? Fillet(7, *test.body, {&round, 1}, made) : Chamfer(7, *test.body, {&flat, 1}, made);
    ExpectBroken(test.name, done, made, test.gain == 0 ? 0 : Measured(test.body).volume + test.gain, 1e-6);
    // A refusal has to give the width as its reason: the ledge under the journal is 1.2 - 1.1 =
    // 0.1 wide and the fillet 0.3.
    EXPECT_EQ(done.Code(), test.gain == 0 ? E_EdgeTooWide : 0u);
  }
}

// Where they take all of a wall, the kernel's corner patches overlap or are missing.
TEST(BrokenEdges, OfAWholeWallNeedRoomForItsCorners) {
  const TopologyPtr plate = Published(1, Block(8, 6, 2));
  const auto less = [&](const TopoDS_Shape& tool) { return Cut(EBoolean::Subtract, plate, Published(5, tool)); };
  const TopologyPtr pocket = less(Block(3, 2, 0.3, {2, 2, 1.7}));
  const TopologyPtr boss = Cut(EBoolean::Unite, plate, Published(5, Block(3, 2, 0.3, {2, 2, 2})));
  const double in = 0.3 * std::tan(kPi / 6);
  // The wedge's own Y axis is DY x DX, which points down. Its full base of 3 by 2 is therefore at
  // the top of the plate, and the pocket narrows by in, 0.1732, on each side over its depth of
  // 0.3.
  const gp_Ax2 down({2, 2, 2}, gp::DY(), gp::DX());
  const TopologyPtr sloping = less(BRepPrimAPI_MakeWedge(down, 3, 0.3, 2, in, in, 3 - in, 2 - in).Solid());
  // These are the four edges round the wall that starts at y = 2: top, foot and both ends. On a
  // sloping wall the foot lies further in by slope, and the middle of an end by half of that.
  const auto wallAt = [](double z, double slope = 0) {
    return Points{{3.5, 2, z + 0.3},
                  {3.5, 2 + slope, z},
                  {2 + slope / 2, 2 + slope / 2, z + 0.15},
                  {5 - slope / 2, 2 + slope / 2, z + 0.15}};
  };
  // The other three walls add a top and a foot each and two more upright edges, so the list holds
  // all 12 edges.
  const auto allAt = [&](double z) {
    Points all = wallAt(z);
    for (const double up : {0., 0.3}) all.insert(all.end(), {{3.5, 4, z + up}, {2, 3, z + up}, {5, 3, z + up}});
    all.insert(all.end(), {{2, 4, z + 0.15}, {5, 4, z + 0.15}});
    return all;
  };
  // On an upright wall, 0.15 from the top and 0.15 from the foot make up its 0.3. The sloping wall
  // is 0.3464 long and turns by 60 degrees at both edges, so a radius of 0.3 takes 0.3 * tan(30
  // degrees) = 0.1732 from each; the factor leaves 3.5e-8 of it.
  const struct {
    const char* name;
    TopologyPtr body;
    Points at;
    bool isFillet;
    double size;  // that takes the whole wall
    bool fits = false;
  } cases[] = {
      {"a wall of a pocket, rounded", pocket, wallAt(1.7), true, 0.15},
      {"a wall of a pocket, bevelled", pocket, wallAt(1.7), false, 0.15},
      {"a pocket, bevelled", pocket, allAt(1.7), false, 0.15},
      {"a wall of a boss, rounded", boss, wallAt(2), true, 0.15},
      {"a boss, rounded", boss, allAt(2), true, 0.15, true},
      {"a sloping wall, but for less than a point", sloping, wallAt(1.7, in), true, 0.3 * (1 - 1e-7)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const std::vector<std::uint32_t> edges = EdgesAt(*test.body, test.at);
    const auto make = [&](double size, TopologyPtr& made) {
      const FilletEdges round{edges, size};
      const ChamferEdges flat{edges, size};
      return test.isFillet ? Fillet(7, *test.body, {&round, 1}, made) : Chamfer(7, *test.body, {&flat, 1}, made);
    };
    TopologyPtr nearly, whole;
    // Just below the limit it must work, which shows that the refusal at the full size is due to
    // the missing wall and not to the body or the choice of edges.
    EXPECT_TRUE(make(0.999 * test.size, nearly).IsOk());
    EXPECT_EQ(make(test.size, whole).Code(), test.fits ? 0u : E_EdgeTooWide);
    if (whole) {
      // A thousandth less in size hardly changes the volume, so the larger result can be checked
      // against the smaller one without a formula.
      EXPECT_NEAR(Measured(whole).volume, Measured(nearly).volume, 2e-5);
    }
  }
}
