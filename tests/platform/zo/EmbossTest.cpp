/*
 * Raises or sinks the part of a body's surface that lies under closed wires, in three ways:
 * straight along a direction, up or down to the plane of the wire, and wound round a cylinder or
 * cone. Tables pair a body and its wires with the change of volume worked out by hand, where 0
 * means that the call must be refused. When a body is made, its volume is compared with the one
 * before and its links are checked; for the straight and the wound way, also that no old face is
 * gone. Small helpers draw rectangles and circles in a given plane.
 */
#include "zo/details/Emboss.h"

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {
// A rectangle of the plane, with its first corner at a point
TopologyPtr Rectangle(const WrgMatrix3d& plane, double x, double y, double width, double height, int name = 0) {
  // The corners go round counterclockwise in the plane, and the last curve returns to the first
  // corner. By default the sources are 1 to 4, whatever the size or place. Rectangles drawn at
  // different times thus agree in them, and the test of names relies on that.
  const WrgPoint2d corners[] = {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
  std::vector<PlaneCurve> curves;
  for (std::uint64_t i = 0; i < 4; ++i) {
    curves.push_back({.source = 100 * name + i + 1, .start = corners[i], .end = corners[(i + 1) % 4]});
  }
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(7, curves, plane, wire).IsOk());
  return wire;
}
TopologyPtr Circle(const WrgMatrix3d& plane, double x, double y, double radius) {
  // An arc that ends where it starts is a full circle. Its source, 50, is apart from the 1 to 4 of
  // a rectangle, so the two can be used in one call.
  const PlaneCurve curve{
      .source = 50, .start = {x + radius, y}, .end = {x + radius, y}, .isArc = true, .centre = {x, y}};
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(8, {&curve, 1}, plane, wire).IsOk());
  return wire;
}
WrgMatrix3d At(const WrgPoint3d& origin, const WrgVector3d& x = WrgVector3d::kXAxis,
               const WrgVector3d& y = WrgVector3d::kYAxis) {
  // The third axis is the cross product of the other two, so the frame is right-handed and its
  // normal follows from the order in which they are given.
  return {origin, x, y, x.cross(y)};
}
constexpr WrgVector3d kDown{0, 0, -1};

// Counts the faces of which nothing is left.
std::size_t CountGone(const Topology& before, const Topology& after) {
  // A face counts as gone when no face of the new body comes from it. One that was parted, or
  // moved under a new name, still counts as there as long as a piece leads back to it.
  return std::ranges::count_if(before.Faces(), [&](const Face& face) {
    return std::ranges::none_of(after.Faces(), [&](const Face& now) { return after.ComesFrom(now.name, face.name); });
  });
}

std::string Place(const HWxResult& result) {
  return result.IsOk() ? std::string() : result.Source() + std::to_string(result.Line());
}
}  // namespace

TEST(Emboss, MovesTheSurfaceByADepth) {
  const TopologyPtr block = Published(1, Block(10, 8, 5)),
                    stair = Published(1, Without(Block(10, 8, 5), Block(5, 9, 9, {5, -0.5, 4}))),
                    drilled = Published(1, Without(Block(10, 8, 5), Rod(1, 9, {5, 4, -1}))),
                    lying = Published(1, BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, 0}, gp::DX()), 4, 10).Solid()),
                    boss = Cut(EBoolean::Unite, block, Published(2, Rod(1, 2, {4, 3.5, 5})));
  // The hollow runs from x = 1 beyond the end at x = 10, which opens that side. It leaves a roof 1
  // thick, from z = 4 to z = 5, with a hole of radius 0.5 through it.
  const TopologyPtr room = Published(
      1, Without(Without(Block(10, 8, 5), Block(10, 6, 3, {1, 1, 1})), Rod(0.5, 5, {5, 4, 3})));  // open at the side
  // The round wall is in two pieces.
  const TopoDS_Shape ring = Without(BRepPrimAPI_MakeCylinder(gp_Ax2({1, 0, 0}, gp::DX()), 5, 1).Solid(),
                                    BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, 0}, gp::DX()), 3.5, 3).Solid());
  const TopologyPtr grooved = Cut(EBoolean::Subtract, lying, Published(2, ring));
  // The pocket spans x from 1 to 5 and the boss above it begins at 3.5, so part of the floor is
  // hidden when seen from above.
  const TopologyPtr overhung = Cut(EBoolean::Unite, Published(1, Without(Block(10, 8, 5), Block(4, 4, 1, {1, 1, 4}))),
                                   Published(2, Block(3, 6, 1, {3.5, 0, 5})));  // a pocket partly under a boss
  const WrgMatrix3d top = At({0, 0, 5}), above = At({0, 0, 7}), inside = At({0, 0, 4.8});
  // The height is measured along the direction, not square to the surface: on the round face it
  // adds 4 * 2 * 0.3 = 2.4. Only the surface met first moves. Beside the overhang that is the
  // pocket's floor over 1.5 * 2 and the boss's top over 1 * 2, so 5 * 0.3 = 1.5. Parts of a wire
  // outside the body don't count, as with 3 * 3 * 0.5 = 4.5 at the rim. Through the roof only its
  // thickness of 1 goes, hence 6 and not 7.8.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<TopologyPtr> wires;
    double height, added;  // 0: refused
    std::size_t faces;
  } cases[] = {
      {"on a face", block, {Rectangle(top, 2, 2, 4, 3)}, 0.5, 6, 11},
      {"into a face", block, {Rectangle(top, 2, 2, 4, 3)}, -0.5, -6, 11},
      {"from above", block, {Rectangle(above, 2, 2, 4, 3)}, -0.5, -6, 11},
      {"with a hole", block, {Rectangle(top, 2, 2, 4, 3), Circle(top, 4, 3.5, 1)}, 0.5, 0.5 * (12 - kPi), 13},
      {"over the rim", block, {Rectangle(top, -1, 2, 4, 3)}, 0.5, 4.5, 10},
      {"down the rim", block, {Rectangle(top, -1, 2, 4, 3)}, -0.5, -4.5, 10},
      {"over a step", stair, {Rectangle(top, 3, 2, 4, 3)}, 0.25, 3, 16},
      {"into a step", stair, {Rectangle(top, 3, 2, 4, 3)}, -0.25, -3, 16},
      {"round a hole", drilled, {Rectangle(top, 3, 2, 4, 4)}, 0.5, 0.5 * (16 - kPi), 12},
      {"on a round face", lying, {Rectangle(above, 3, -1, 4, 2)}, 0.3, 2.4, 8},
      {"into a round face", lying, {Rectangle(above, 3, -1, 4, 2)}, -0.3, -2.4, 8},
      {"beside a groove", grooved, {Rectangle(above, 3, -1, 4, 2)}, 0.3, 2.4, 12},
      {"into the face beside a groove", grooved, {Rectangle(above, 3, -1, 4, 2)}, -0.3, -2.4, 12},
      {"beside an overhang", overhung, {Rectangle(above, 2, 2, 2.5, 2)}, 0.3, 1.5, 25},
      {"into the floor beside an overhang", overhung, {Rectangle(above, 2, 2, 2.5, 2)}, -0.3, -1.5, 25},
      {"round a hole in a roof", room, {Rectangle(top, 3, 2, 4, 4)}, 0.3, 0.3 * (16 - kPi / 4), 17},
      {"into a roof round a hole", room, {Rectangle(top, 3, 2, 4, 4)}, -0.3, -0.3 * (16 - kPi / 4), 17},
      {"into a roof over an opening", room, {Rectangle(top, 8, 2, 4, 3)}, -0.3, -1.8, 16},
      {"through a roof", room, {Rectangle(top, 7, 2, 2, 3)}, -1.3, -6, 16},
      {"round a boss", boss, {Rectangle(top, 2, 2, 4, 3)}, 0.5, 0.5 * (12 - kPi), 13},
      {"over a boss that is lower", boss, {Rectangle(top, 2, 2, 4, 3)}, 2.5, 0, 0},
      {"from inside the body", block, {Rectangle(inside, 2, 2, 4, 3)}, 0.5, 0, 0},
      {"from inside the body, into it", block, {Rectangle(inside, 2, 2, 4, 3)}, -0.5, 0, 0},
      {"beside the body", block, {Rectangle(top, 12, 2, 4, 3)}, 0.5, 0, 0},
      {"below it", block, {Rectangle(At({0, 0, -3}), 2, 2, 4, 3)}, -0.5, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made;
    const HWxResult embossed = Emboss(9, test.body, test.wires, kDown, test.height, made);
    EXPECT_EQ(embossed.IsOk(), test.added != 0) << Place(embossed);
    // Refused rows end here, so the 0 in their column of faces is never compared.
    if (!made) continue;
    EXPECT_NEAR(Measured(made).volume - Measured(test.body).volume, test.added, 1e-5);
    EXPECT_EQ(made->Faces().size(), test.faces);
    // Faces may be parted or shifted, but something has to remain of each, or features that refer
    // to it would lose their hold.
    EXPECT_EQ(CountGone(*test.body, *made), 0u);
    ExpectLinked(*made);
  }
}

TEST(Emboss, KeepsItsNamesWhenItMoves) {
  const TopologyPtr block = Published(1, Block(10, 8, 5));
  const WrgMatrix3d top = At({0, 0, 5});
  // Raised and sunk shapes must behave alike. The height and the size of the rectangle change
  // between the calls, while the feature and the sources of the curves stay the same.
  for (const double sign : {1, -1}) {
    TopologyPtr inside, larger, atRim;
    ASSERT_TRUE(Emboss(9, block, std::vector{Rectangle(top, 2, 2, 4, 3)}, kDown, sign * 0.5, inside).IsOk());
    ASSERT_TRUE(Emboss(9, block, std::vector{Rectangle(top, 1, 1, 6, 6)}, kDown, sign * 0.7, larger).IsOk());
    EXPECT_EQ(CountLost(*inside, *larger), 0u);
    ASSERT_TRUE(Emboss(9, block, std::vector{Rectangle(top, -1, 2, 4, 3)}, kDown, sign * 0.5, atRim).IsOk());
    // The curve at x = -1 runs beside the block, so it makes no side face there. The names of the
    // other sides must still be found.
    EXPECT_EQ(CountLost(*inside, *atRim), 1u) << "the side that lies outside";
  }
}

TEST(Emboss, MakesThePlaneAFace) {
  const TopologyPtr block = Published(1, Block(10, 8, 5)),
                    open = Published(1, Without(Block(10, 8, 5), Block(8, 6, 5, {1, 1, 1})));
  const double tilt = 0.1;
  // The slanted plane rises out of the block at x = 3.
  const WrgMatrix3d slanted = At({3, 0, 5}, {std::cos(tilt), 0, std::sin(tilt)}), top = At({0, 0, 5});
  // The volume between the slanted plane and the top of the block, 4 wide. The sides stand square
  // to the slanted plane, so the section is a right triangle with the length along the plane as
  // one leg and length * tan(tilt) as the other.
  const auto wedge = [&](double length) { return 4 * std::tan(tilt) * length * length / 2; };
  const struct {
    const char* name;
    TopologyPtr body;
    WrgMatrix3d plane;
    TopologyPtr wire;
    EToPlane way;
    double taper, added;  // 0: refused
  } cases[] = {
      {"filled up to a face above", block, At({0, 0, 6}), Rectangle(At({0, 0, 6}), 2, 2, 4, 3), EToPlane::FillUp, 0,
       12},
      {"cut off", block, At({0, 0, 4}), Rectangle(At({0, 0, 4}), 2, 2, 4, 3), EToPlane::CutOff, 0, -12},
      {"with leaning sides", block, At({0, 0, 4}), Rectangle(At({0, 0, 4}), 2, 2, 4, 4), EToPlane::CutOff,
       std::atan(0.5), -(16 + 25 + 4 * 20.25) / 6},
      {"both", block, slanted, Rectangle(slanted, -1, 2, 3, 4), EToPlane::Both, 0, wedge(2) - wedge(1)},
      {"one side of it", block, slanted, Rectangle(slanted, -1, 2, 3, 4), EToPlane::FillUp, 0, wedge(2)},
      {"nothing to cut", block, top, Rectangle(top, 2, 2, 4, 3), EToPlane::CutOff, 0, 0},
      {"nothing to do", block, top, Rectangle(top, 2, 2, 4, 3), EToPlane::Both, 0, 0},
      {"open at the side", open, top, Rectangle(top, -1, 2, 4, 3), EToPlane::FillUp, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // Turns the direction with the plane, so that it stays square to it. For the level planes it
    // is still straight down.
    const WrgVector3d into = test.plane * kDown;
    TopologyPtr made;
    const HWxResult done = EmbossToPlane(9, test.body, {&test.wire, 1}, into, test.way, test.taper, made);
    EXPECT_EQ(done.IsOk(), test.added != 0) << Place(done);
    if (!made) continue;
    EXPECT_NEAR(Measured(made).volume - Measured(test.body).volume, test.added, 1e-5);
    ExpectLinked(*made);
  }
}

TEST(Emboss, IsWoundRoundCylindersAndCones) {
  const TopologyPtr rod = Published(1, BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, 0}, gp::DX()), 4, 10).Solid()),
                    tube = Published(1, Without(Block(10, 12, 12, {0, -6, -6}),
                                                BRepPrimAPI_MakeCylinder(gp_Ax2({-1, 0, 0}, gp::DX()), 4, 12).Solid())),
                    cone = Published(1, BRepPrimAPI_MakeCone(gp_Ax2({0, 0, 0}, gp::DX()), 4, 2, 10).Solid());
  // The volume of a patch wound round an axis. Its width on the surface, divided by the radius, is
  // the angle it covers, and the angle times half the difference of the squared radii is the
  // section. For an area of 8 at radius 4 and a height of 0.3 that is 8 * (18.49 - 16) / 8 = 2.49,
  // against 2.4 when the surface moves straight down.
  const auto ring = [](double area, double radius, double height) {
    return area * (std::pow(radius + height, 2) - radius * radius) / 2 / radius;
  };
  // The rectangle on the cone goes from 2 to 5 along the slope, so its middle is at 3.5. The
  // radius there stands for the whole patch, and that row allows a larger difference.
  const double slope = std::atan(0.2), middle = 4 - 3.5 * std::sin(slope);  // the radius of the cone in the middle
  const WrgMatrix3d touching = At({0, 0, 4}), inTube = At({0, 0, -4}),
                    onCone = At({0, 0, 4}, {std::cos(slope), 0, -std::sin(slope)});
  const TopologyPtr plate = Rectangle(touching, 3, -1, 4, 2), inside = Rectangle(inTube, 3, -1, 4, 2),
                    sector = Rectangle(onCone, 2, -1, 3, 2);
  // In the bore, raising means a smaller radius, so the sign of the height is turned round in the
  // formula, and the sign of the result with it. The circumference is about 25.1: a width of 14
  // goes more than half way round, while one of 28 would overlap itself and is refused. So is a
  // depth of 4.1, which is more than the radius of 4.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<TopologyPtr> wires;
    WrgVector3d into;
    double height, added, tolerance;  // 0: refused
  } cases[] = {
      {"on a rod", rod, {plate}, kDown, 0.3, ring(8, 4, 0.3), 1e-4},
      {"into a rod", rod, {plate}, kDown, -0.3, ring(8, 4, -0.3), 1e-4},
      {"with a hole", rod, {plate, Circle(touching, 5, 0, 0.5)}, kDown, 0.3, ring(8 - kPi / 4, 4, 0.3), 1e-4},
      {"more than half way round", rod, {Rectangle(touching, 3, -7, 4, 14)}, kDown, 0.3, ring(56, 4, 0.3), 1e-4},
      {"in a hole", tube, {inside}, kDown, 0.3, -ring(8, 4, -0.3), 1e-4},
      {"into the wall of a hole", tube, {inside}, kDown, -0.3, -ring(8, 4, 0.3), 1e-4},
      {"on a cone", cone, {sector}, onCone * kDown, 0.1, ring(6, middle, 0.1), 1e-3},
      {"too wide", rod, {Rectangle(touching, 3, -14, 4, 28)}, kDown, 0.3, 0, 0},
      {"past the end", rod, {Rectangle(touching, 8, -1, 4, 2)}, kDown, 0.3, 0, 0},
      {"beside the end", rod, {Rectangle(touching, 12, -1, 4, 2)}, kDown, -0.3, 0, 0},
      {"past the axis", rod, {plate}, kDown, -4.1, 0, 0},
      {"from an end",
       rod,
       {Rectangle(At({0, 0, 0}, WrgVector3d::kYAxis, WrgVector3d::kZAxis), 0, 0, 1, 1)},
       {1, 0, 0},
       0.3,
       0,
       0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // Passes on the indices of the faces that aren't flat, which are the ones to wind round. The
    // wire drawn before the flat end of the rod therefore finds nothing to lie on.
    std::vector<std::uint32_t> round;
    for (std::uint32_t i = 0; i < test.body->Faces().size(); ++i) {
      if (test.body->Faces()[i].kind != SurfaceKind::Plane) round.push_back(i);
    }
    TopologyPtr made;
    const HWxResult embossed = EmbossWrapped(9, test.body, test.wires, test.into, round, test.height, made);
    EXPECT_EQ(embossed.IsOk(), test.added != 0) << Place(embossed);
    if (!made) continue;
    EXPECT_NEAR(Measured(made).volume - Measured(test.body).volume, test.added, test.tolerance);
    EXPECT_EQ(CountGone(*test.body, *made), 0u);
    ExpectLinked(*made);
  }
}
