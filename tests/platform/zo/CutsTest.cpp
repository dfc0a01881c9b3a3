/*
 * Builds small solids from kernel primitives, cuts, unites, intersects, offsets and turns them
 * through the zox functions, and holds the outcome against volumes known beforehand, from a
 * formula or as fixed numbers. A raw shape becomes a body through Published, which takes a feature
 * name; Cut or Combine makes a new body out of such bodies, and Measured gives the volume to
 * compare. Volume is the main witness, since a cut can be reported as done and still be the wrong
 * solid; counts of faces and lumps and the names of entities show what a volume can't. The tests
 * keep their bodies in local variables and don't build on one another.
 */
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <TopoDS.hxx>

#include <cmath>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Sheets.h"
#include "zo/offset/OffsetBody.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {
// The half of space behind a plane through the origin
TopologyPtr HalfSpace(double angle) {
  // A block stands for the half space: before the turn it fills x from 0 to 40, and y and z from
  // -20 to 20. It therefore acts as a half space only for bodies that stay within 20 of the
  // origin. Subtracting it leaves the side where x is negative, turned by the same angle about the
  // z axis.
  const TopologyPtr block = Published(2, BRepPrimAPI_MakeBox(gp_Pnt(0, -20, -20), 40, 40, 40));
  TopologyPtr turned;
  EXPECT_TRUE(Transform(*block, WrgMatrix3d::rotation(angle, WrgVector3d::kZAxis, {0, 0, 0}), turned).IsOk());
  return turned;
}
}  // namespace

// Half a round body, joined with its mirror image, is the whole one.
TEST(Cuts, HalvesOfRoundBodiesUnite) {
  const struct {
    const char* name;
    TopoDS_Shape shape;
    bool isOneFaceAgain;  // round its axis
  } bodies[] = {
      {"rod", BRepPrimAPI_MakeCylinder(2, 5), true},
      {"cone", BRepPrimAPI_MakeCone(3, 1, 4), true},
      {"ball", BRepPrimAPI_MakeSphere(3), false},
      {"ring", BRepPrimAPI_MakeTorus(5, 1), false},
  };
  // The bodies are round about the z axis, and the cutting planes contain that axis, so each cut
  // must leave exactly half of the volume whatever the angle. Steps of 45 degrees let the plane
  // fall on the seam of the shape as well as beside it.
  for (const auto& [name, shape, isOneFaceAgain] : bodies) {
    const TopologyPtr whole = Published(1, shape);
    const double volume = Measured(whole).volume;
    for (int eighth = 0; eighth < 8; ++eighth) {
      SCOPED_TRACE(std::string(name) + " at " + std::to_string(45 * eighth));
      const TopologyPtr half = Cut(EBoolean::Subtract, whole, HalfSpace(eighth * kPi / 4));
      ASSERT_TRUE(half);
      EXPECT_TRUE(half->IsSolid());
      EXPECT_NEAR(Measured(half).volume, volume / 2, 1e-6);
      TopologyPtr mirrored;
      const WrgVector3d across(std::cos(eighth * kPi / 4), std::sin(eighth * kPi / 4), 0);
      WrgMatrix3d mirror;
      // Mirrors at the plane of the cut by taking twice the product of the normal with itself from
      // the identity. The normal must have length one. At angle 0 it is (1, 0, 0), so only the
      // first diagonal entry changes, from 1 to -1, and x changes its sign.
      const double n[] = {across.x, across.y, across.z};
      for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) mirror(i, j) -= 2 * n[i] * n[j];
      }
      ASSERT_TRUE(Transform(*half, mirror, mirrored).IsOk());
      const TopologyPtr united = Cut(EBoolean::Unite, half, mirrored);
      ASSERT_TRUE(united);
      EXPECT_TRUE(united->IsSolid());
      // Volume alone would also be right for two halves that lie side by side without being
      // joined, so the count of lumps is checked as well.
      EXPECT_EQ(united->Lumps().size(), 1u);
      EXPECT_NEAR(Measured(united).volume, volume, 1e-6);
      // The rod and the cone must get back the three faces they began with: the wall, the floor
      // and the top. For the ball and the ring no count is asked for.
      if (isOneFaceAgain) {
        EXPECT_EQ(united->Faces().size(), whole->Faces().size());
      }
    }
  }
}

// Round bodies that go on in each other have one face, with edges that lie on it, and can be cut and joined again.
TEST(Cuts, StackedRoundBodiesBecomeOne) {
  // Both axes serve for parts between z = 1 and z = 2. One starts below and points up, the other
  // starts above and points down, so equal walls can come with opposite directions of their
  // surfaces.
  const gp_Ax2 up = Axis(0, 0, 1, 0, 0, 1), down = Axis(0, 0, 2, 0, 0, -1);
  const TopoDS_Shape foot = BRepPrimAPI_MakeCone(3, 2, 1);
  const TopoDS_Shape rod = BRepPrimAPI_MakeCylinder(down, 2, 1);
  const TopologyPtr pointed =
      Cut(EBoolean::Unite, Published(4, rod), Published(5, BRepPrimAPI_MakeCone(Axis(0, 0, 2, 0, 0, 1), 2, 1, 1)));
  // In the first two rows the radius falls from 3 to 2 and on to 1 at the same slope, so the two
  // walls lie on one cone. In the last two a wall of radius 2 goes on from z = 0 to z = 2. A
  // quarter then has one round face, two cut sides, a floor and a top, which makes 5; the pointed
  // body has a cone on top and so 6. Walls that stayed apart would give one more.
  const struct {
    TopoDS_Shape lower, upper;
    std::size_t faces;  // of a quarter
  } bodies[] = {{foot, BRepPrimAPI_MakeCone(up, 2, 1, 1), 5},
                {foot, BRepPrimAPI_MakeCone(down, 1, 2, 1), 5},
                {Rod(2, 1), rod, 5},
                {Rod(2, 1), pointed->Kernel().shape, 6}};
  for (const auto& [lower, upper, faces] : bodies) {
    const TopologyPtr whole = Cut(EBoolean::Unite, Published(1, lower), Published(2, upper));
    const TopologyPtr block = Published(3, Block(9, 9, 9)), quarter = Cut(EBoolean::Intersect, whole, block);
    EXPECT_EQ(quarter->Faces().size(), faces);
    // A merged face is only sound if its edges really lie on it. An edge that is off the surface
    // would need a large tolerance to count as lying there, so the bound is kept tight.
    for (const TopoDS_Edge& edge : quarter->Kernel().edges) EXPECT_LT(BRep_Tool::Tolerance(edge), 1e-5);
    // The quarter and the other three quarters meet in two flat cuts, and together they must give
    // back the whole volume.
    const TopologyPtr joined = Cut(EBoolean::Unite, quarter, Cut(EBoolean::Subtract, whole, block));
    EXPECT_NEAR(Measured(joined).volume, Measured(whole).volume, 1e-6);
  }
}

// The rim of the hole runs through a pole of the ball, just where the seam of the rod ends: there the kernel sees no
// rim and says that it is done.
TEST(Cuts, AHoleMayRunThroughAPole) {
  const TopologyPtr ball = Published(1, BRepPrimAPI_MakeSphere(5).Solid());
  // With 0.6 the axis is tilted so that the pole at (0, 0, 5) is 5 * 0.6 = 3 away from it, just
  // the radius of the rod. With 0.5 the direction is scaled to length one, the pole is about 2.65
  // away, and it lies inside the hole.
  for (const double x : {0.6, 0.5}) {
    const gp_Dir along(x, 0, 0.8);
    // The rod starts 9 before the centre of the ball and is 18 long, so it sticks out of the ball
    // of radius 5 at both ends and the hole goes right through.
    const gp_Ax2 axis(gp_Pnt(-9 * gp_Vec(along).XYZ()), along);
    const TopologyPtr rod = Published(2, BRepPrimAPI_MakeCylinder(axis, 3, 18).Solid());
    TopologyPtr cut;
    ASSERT_TRUE(Combine(9, EBoolean::Subtract, *ball, {&rod, 1}, cut).IsOk());
    // What is left of a ball round a central hole depends only on the length of the hole. Half
    // that length is the root of 25 - 9, which is 4, and a ball of radius 4 has the volume 4 / 3 *
    // 64 * pi = 256 * pi / 3. The tilt doesn't matter, so both rounds expect the same.
    EXPECT_NEAR(Measured(cut).volume, 256 * kPi / 3, 1e-3);
  }
}

// Each is answered whole, or with more than there was, when the seams and poles lie as they do here.
TEST(Cuts, BallsAndRingsRunIntoOthers) {
  const auto ball = [](double radius, const gp_Ax2& at) { return BRepPrimAPI_MakeSphere(at, radius).Solid(); };
  const auto ring = [](double radius, double x) {
    return BRepPrimAPI_MakeTorus(Axis(x, 0, 0, 0, 0, 1), radius, 1).Solid();
  };
  // The volumes are what remains of the blank. In the first row the centres are about 2.449 apart
  // and both radii are 1.5, so the common lens has about 0.6704; the ball has 14.1372, and 13.4668
  // remains. A blank that came back whole would miss this by far more than the 1e-3 allowed.
  const struct {
    const char* name;
    TopoDS_Shape blank, tool;
    double volume;
  } cuts[] = {
      {"ball from ball", ball(1.5, Axis(0, 1, 1, 1, 0, 0)), ball(1.5, Axis(2, 0, 0, 0, 0, 1)), 13.4667},
      {"rod from ball", ball(2, Axis(0, 0, 1, 0, 1, 0)), Rod(2, 1, {0, 1, 0}), 25.3649},
      {"ball from rod", BRepPrimAPI_MakeCylinder(Axis(2, 0, 2, 0, 0, -1), 1.5, 2).Solid(),
       ball(3, Axis(2, -2, 0, 1, 1, 1)), 3.4185},
      {"ring from ring", ring(3, -1), ring(2, 0), 37.4036},
  };
  for (const auto& [name, blank, tool, volume] : cuts) {
    SCOPED_TRACE(name);
    EXPECT_NEAR(Measured(Cut(EBoolean::Subtract, Published(1, blank), Published(2, tool))).volume, volume, 1e-3);
  }
}

// The wall of the rod runs through the middle of the ball, and the kernel answers more than the ball.
TEST(Cuts, AWallThroughTheMiddleOfABall) {
  // The rod has its axis at y = 1 and the radius 3, so its wall passes y = -2, where the centre of
  // the ball is. The wall curves away from the ball, so the shared part is a little less than half
  // the ball: 1.963 against 2.094.
  const TopologyPtr ball = Published(2, BRepPrimAPI_MakeSphere(gp_Pnt(0, -2, 0), 1).Solid());
  const TopologyPtr shared = Cut(EBoolean::Intersect, Published(1, Rod(3, 3, {0, 1, -1})), ball);
  EXPECT_NEAR(Measured(shared).volume, 1.96319, 1e-3);
}

TEST(Cuts, ConesThatShareTheMiddleOfTheirFloorsUnite) {
  const auto cone = [](const gp_Dir& up) {
    return BRepPrimAPI_MakeCone(gp_Ax2(gp_Pnt(0, 0, -1), up), 1, 0, 2).Solid();
  };
  const TopologyPtr both = Cut(EBoolean::Unite, Published(1, cone(gp::DY())), Published(2, cone({0.6, 0, 0.8})));
  EXPECT_NEAR(Measured(both).volume, 3.3813, 1e-3);
}

// One cone ends at z = 0 with a flat top and the other begins there with its floor. The two discs
// overlap, but no volume is shared. The answer must be a body without faces and not a null
// pointer, as it is dereferenced at once.
TEST(Cuts, ConesThatOnlyTouchShareNothing) {
  const TopologyPtr foot = Published(1, BRepPrimAPI_MakeCone(Axis(-1, 1, -1, 0, 0, 1), 1.5, 1, 1).Solid());
  const TopologyPtr tip = Published(2, BRepPrimAPI_MakeCone(2, 0, 3).Solid());
  EXPECT_TRUE(Cut(EBoolean::Intersect, foot, tip)->Faces().empty());
}

TEST(Cuts, AThreadRightThroughANut) {
  // A strip that winds round the bore and leaves it at both ends.
  const gp_Ax2 axes(gp_Pnt(0, 0, -1), gp::DZ());
  // The groove is drawn in the plane of the cylinder's parameters, where a helix is a straight
  // line: the angle grows by 2 * pi while the height grows by 1. The length of one turn in that
  // plane is the hypotenuse of the two, and it sets where each of the six edges starts and ends.
  const Handle(Geom_CylindricalSurface) around = new Geom_CylindricalSurface(gp_Ax3(axes), 1);
  const double turn = std::hypot(2 * kPi, 1);
  BRepBuilderAPI_MakeWire helix;
  // Six turns from z = -1 reach z = 5, while the nut stands from 0 to 4. The strip is thus a full
  // turn longer than the nut at either end, and its end caps stay out of the cut.
  for (int i = 0; i < 6; ++i) {
    const Handle(Geom2d_Line) line = new Geom2d_Line(gp_Pnt2d(0, 0), gp_Dir2d(2 * kPi, 1));
    helix.Add(BRepBuilderAPI_MakeEdge(line, around, i * turn, (i + 1) * turn));
  }
  const TopoDS_Wire spine = helix;
  // The edges were made from lines on a surface and have no curves in space yet. The sweep follows
  // the curves in space, so they have to be built before the pipe gets the wire.
  BRepLib::BuildCurves3d(spine);
  BRepOffsetAPI_MakePipeShell pipe(spine);
  // A fixed direction along the axis keeps the triangle from twisting as it goes round, so the
  // section of the groove is the same at every angle.
  pipe.SetMode(gp_Dir(0, 0, 1));
  BRepBuilderAPI_MakePolygon groove(gp_Pnt(0.9, 0, -1.3), gp_Pnt(1.3, 0, -1), gp_Pnt(0.9, 0, -0.7), true);
  pipe.Add(groove.Wire());
  pipe.Build();
  ASSERT_TRUE(pipe.MakeSolid());
  const TopologyPtr thread = Published(3, pipe.Shape());
  const TopologyPtr nut = Published(1, Without(BRepPrimAPI_MakeCylinder(2, 4), BRepPrimAPI_MakeCylinder(1, 4)));
  const TopologyPtr cut = Cut(EBoolean::Subtract, nut, thread);
  ASSERT_TRUE(cut);
  // The triangle is 0.6 wide at radius 0.9 and ends in a point at 1.3. At the bore of radius 1,
  // three quarters of its depth remain, so the groove is 0.3 deep and 0.6 * 0.3 / 0.4 = 0.45 wide.
  const double depth = 0.3, width = 0.45;  // of the groove in the wall of the bore
  // The nut has pi * (4 - 1) * 4 = 12 * pi. The groove takes its area, 0.0675, times the way its
  // centre of area goes round the axis at radius 1 + 0.3 / 3 = 1.1, for each of the four turns.
  EXPECT_NEAR(Measured(cut).volume, 12 * kPi - depth * width / 2 * 2 * kPi * (1 + depth / 3) * 4, 1e-3);
  // The nut is four whole turns high, so a half plane at any angle meets the same total section of
  // groove. Each half therefore has half of the volume, though the thread has no mirror plane.
  EXPECT_NEAR(Measured(Cut(EBoolean::Subtract, cut, HalfSpace(0))).volume, Measured(cut).volume / 2, 1e-2);
}

TEST(Cuts, OffsetBodies) {
  TopologyPtr block;
  ASSERT_TRUE(MakeCuboid(1, 10, 6, 4, block, {5, 3, 2}).IsOk());
  const EntityName top = FaceAt(*block, 5, 3, 4);
  const TopologyPtr rod = Published(1, BRepPrimAPI_MakeCylinder(2, 5));
  const TopologyPtr hollow =
      Cut(EBoolean::Subtract, block, Published(2, BRepPrimAPI_MakeBox(gp_Pnt(3, 2, 1), 2, 2, 2)));
  const TopologyPtr two = Cut(EBoolean::Unite, block, Published(2, BRepPrimAPI_MakeBox(gp_Pnt(20, 2, 1), 2, 2, 2)));
  // The distance holds for all faces, except that those listed in the last argument have their
  // own. A volume of 0 stands for a refusal. When the lumps meet, the small one grows to x = 14
  // and the large one to x = 16, so of the small one's 14 only 12 are added. At -4 the sides of
  // the block would be 2, -2 and -4, whose product is positive again, so the sign of the volume
  // can't give that case away.
  const struct {
    const char* name;
    TopologyPtr body;
    double distance;
    std::vector<FaceDistance> own;
    double volume;
  } cases[] = {
      {"grows", block, 1, {}, 12 * 8 * 6},
      {"shrinks", block, -1, {}, 8 * 4 * 2},
      {"one face", block, 0, {{top, 1}}, 300},
      {"all but one", block, 1, {{top, 0}}, 12 * 8 * 5},
      {"round", rod, 0.5, {}, kPi * 2.5 * 2.5 * 6},
      {"a void shrinks", hollow, 0.5, {}, 11 * 7 * 5 - 1},
      {"two lumps", two, 0.5, {}, 11 * 7 * 5 + 27},
      {"lumps that meet", two, 6, {}, 22 * 18 * 16 + 14 * 14 * 12},
      {"nothing left", block, -2, {}, 0},
      {"turned inside out", block, -4, {}, 0},
      {"a round face that vanishes", rod, -2, {}, 0},
  };
  for (const auto& test : cases) {
    for (const EOffset ids : {EOffset::Moved, EOffset::Second}) {
      SCOPED_TRACE(test.name);
      TopologyPtr offset;
      const HWxResult made = OffsetBody(7, *test.body, test.distance, test.own, ids, offset);
      EXPECT_EQ(made.IsOk(), test.volume > 0) << made.Source() << ' ' << made.Line();
      if (!offset || test.volume == 0) continue;
      EXPECT_NEAR(Measured(offset).volume, test.volume, 1e-6);
      ExpectLinked(*offset);
      // The loop below would look for faces that were swallowed where the lumps grew into each
      // other.
      if (offset->Lumps().size() < test.body->Lumps().size()) continue;  // some faces are inside now
      for (const Face& face : test.body->Faces()) {
        // Says which faces move. With a general distance that is all of them, or all but the top
        // when it has its own distance of 0. Without one it is the top alone. This holds only as
        // long as the cases list no other face than the top.
        const bool moves = test.distance != 0 ? test.own.empty() || face.name != top : face.name == top;
        // Moved lets a face keep its name after it was shifted. With Second a shifted face must
        // not be found under the old name, and a face that stayed must be.
        EXPECT_EQ(offset->Find(EntityKind::Face, face.name) != kNoIndex, ids == EOffset::Moved || !moves);
      }
    }
  }
  TopologyPtr none;
  // A distance for a name that no face of the block has is an error and is not passed over.
  const FaceDistance unknown{12345, 1};
  EXPECT_EQ(OffsetBody(7, *block, 0, {&unknown, 1}, EOffset::Moved, none).Code(), E_BadInput);
}

TEST(Cuts, Sheets) {
  const BBox around({0, 0, 0}, {10, 6, 4});
  TopologyPtr plane, wire, wall;
  // The point is far outside the box and the normal is not of length one. The sheet must still
  // cover the box, so only the plane they describe may count.
  ASSERT_TRUE(PlaneSheet(1, {1000, 0, 2}, {0, 0, 3}, around, plane).IsOk());
  // A normal of length zero gives no plane. The body from the call before is measured next, so the
  // refused call has to leave the pointer as it was.
  EXPECT_FALSE(PlaneSheet(1, {0, 0, 2}, {0, 0, 0}, around, plane).IsOk());
  const BBox box = BoxOf(*plane);
  EXPECT_TRUE(box.Contains({0, 0, 2}) && box.Contains({10, 6, 2}));
  // The wire enters below the box at y = -1, turns at (2, 3) and leaves beyond x = 10, so its two
  // walls part the box completely.
  const PlaneCurve curves[] = {{.source = 1, .start = {2, -1}, .end = {2, 3}},
                               {.source = 2, .start = {2, 3}, .end = {11, 3}}};
  ASSERT_TRUE(MakeWire(2, curves, WrgMatrix3d(), wire).IsOk());
  ASSERT_TRUE(WallSheet(3, *wire, {0, 0, 1}, around, wall).IsOk());
  ASSERT_EQ(wall->Faces().size(), 2u);
  EXPECT_LT(BoxOf(*wall).Min().z, -1);
  EXPECT_GT(BoxOf(*wall).Max().z, 5);
  for (std::uint32_t face = 0; face < 2; ++face) {  // left of the wire
    gp_Pnt point;
    gp_Vec normal;
    double u0, u1, v0, v1;
    BRepTools::UVBounds(wall->Kernel().faces[face], u0, u1, v0, v1);
    // The normal takes the orientation of the face into account, not just that of the surface. The
    // wire first runs along +y, with -x on its left, and then along +x, with +y on its left. The
    // middle of a wall tells which of the two it is.
    BRepGProp_Face(wall->Kernel().faces[face]).Normal((u0 + u1) / 2, (v0 + v1) / 2, point, normal);
    const bool first = std::abs(point.X() - 2) < 1e-6;
    EXPECT_GT(normal.Dot(first ? gp_Vec(-1, 0, 0) : gp_Vec(0, 1, 0)), 0);
  }
}

TEST(Cuts, LumpsAreChosenByTheirFaces) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  // The cutter takes x from 3 to 5 and is larger than the block in y and z, so lumps 3 and 5 long
  // remain.
  const TopologyPtr parts = Cut(EBoolean::Subtract, block, Published(2, Block(2, 8, 8, {3, -1, -1})));
  ASSERT_EQ(parts->Lumps().size(), 2u);
  const std::uint32_t left = parts->Find(EntityKind::Face, FaceAt(*parts, 0, 3, 2));
  const FaceTest isLeft = [&](std::uint32_t face) { return face == left; };
  const FaceTest all = [](std::uint32_t) { return true; }, none = [](std::uint32_t) { return false; };
  TopologyPtr kept;
  // The first test chooses lumps and the second takes them out again. One face that passes is
  // enough to speak for its whole lump, as only a single face passes isLeft.
  ASSERT_TRUE(KeepLumps(3, *parts, isLeft, none, kept).IsOk());
  EXPECT_NEAR(Measured(kept).volume, 3 * 6 * 4, 1e-6);
  EXPECT_EQ(CountLost(*kept, *parts), 0u);
  ASSERT_TRUE(KeepLumps(3, *parts, all, isLeft, kept).IsOk());
  EXPECT_NEAR(Measured(kept).volume, 5 * 6 * 4, 1e-6);
  // Both tests pass for every face here, so no lump would remain, and the call answers with a code
  // of its own.
  EXPECT_EQ(KeepLumps(3, *parts, all, all, kept).Code(), E_NoEffect);
}

// The last piece of a face is that face again, also when it was cut several times. What that was a piece of does not
// lead back to it.
TEST(Cuts, TheLastPieceOfAPieceIsTheWholeFace) {
  const auto block = [](FeatureName feature, double x, double size) {
    return Published(feature, BRepPrimAPI_MakeBox(gp_Pnt(x, -1, 1), size, 6, 9));
  };
  const TopologyPtr whole = Published(1, BRepPrimAPI_MakeBox(9, 4, 2));
  TopologyPtr body = whole;
  // The slots go down to z = 1 and part the top into four pieces. The cut after them removes all
  // that is above z = 1 from x = 2 on, so only the piece from 0 to 2 is left.
  for (const double x : {6.0, 4.0, 2.0}) body = Cut(EBoolean::Subtract, body, block(2 + FeatureName(x), x, 0.5));
  body = Cut(EBoolean::Subtract, body, block(20, 2, 9));
  ASSERT_TRUE(body);
  const TopologyPtr named = WithNames(*body, LastPieces(*body)), renamed = Renamed(*body, LastPieces(*body));
  for (const Face& face : whole->Faces()) {
    EXPECT_NE(named->Find(EntityKind::Face, face.name), kNoIndex);
    EXPECT_EQ(named->Origin(face.name), 0u);
    EntityName origin = face.name;
    // Follows the origins until there is none. The bound of ten steps ends the walk if names lead
    // back to each other, and the check after it then fails because the name isn't 0.
    for (int steps = 0; origin && steps < 10; ++steps) origin = renamed->Origin(origin);
    EXPECT_EQ(origin, 0u);
  }
  const TopologyPtr last = Cut(EBoolean::Subtract, named, block(30, 1, 0.5));
  ASSERT_TRUE(last);
  // The slot parts the top into two, which adds one face, and brings two walls and a floor of its
  // own. The long sides stay in one piece, since the slot doesn't reach below z = 1.
  EXPECT_EQ(last->Faces().size(), named->Faces().size() + 4);
}

// The surfaces of the parts nearly touch where they cross. The last one once left a 170th of the body.
TEST(Cuts, TurnedPartsUniteCrosswise) {
  const std::vector<WrgPoint2d> corners{{0.5, 0}, {3, 0}, {3, 1}, {1.12, 1.5}, {1.12, 4}, {0.5, 4}};
  std::vector<PlaneCurve> outline;
  // The last corner is joined to the first by the remainder, which closes the outline. Sources
  // start at 1.
  for (std::size_t i = 0; i < corners.size(); ++i) {
    outline.push_back({i + 1, corners[i], corners[(i + 1) % corners.size()]});
  }
  TopologyPtr wire, turned;
  ASSERT_TRUE(MakeWire(1, outline, WrgMatrix3d(), wire).IsOk());
  ASSERT_TRUE(Revolve(2, {&wire, 1}, {}, WrgVector3d::kYAxis, 2 * kPi, turned).IsOk());
  TopologyPtr united = turned;
  // The first body points along y. Three more quarter turns about x make a cross of four, in which
  // each new part meets those already united.
  for (const int quarters : {1, 2, 3}) {
    TopologyPtr other;
    ASSERT_TRUE(Transform(*turned, WrgMatrix3d::rotation(quarters * kPi / 2, WrgVector3d::kXAxis, {}), other).IsOk());
    united = Cut(EBoolean::Unite, united, other);
    ASSERT_TRUE(united);
  }
  // A 170th of the volume is about 0.67, so a tolerance of 0.2 still catches such a loss.
  EXPECT_NEAR(Measured(united).volume, 113.11, 0.2);
}

// The kernel goes round the faces of the ball for ever when it unites them.
TEST(Cuts, PiecesOfABallMeetInARod) {
  // The flat foot of the rod lies in x = 0, which is the equator of the ball, as its poles are on
  // an axis along x. Only one half of the ball can therefore meet the rod.
  const TopologyPtr rod = Published(1, BRepPrimAPI_MakeCylinder(Axis(0, -0.5, -1, 1, 0, 0), 1.5, 1).Solid());
  const TopologyPtr ball = Published(2, BRepPrimAPI_MakeSphere(Axis(0, -1, 1, 1, 0, 0), 1).Solid());
  EXPECT_NEAR(Measured(Cut(EBoolean::Intersect, rod, ball)).volume, 0.2094278, 1e-6);
}

// The kernel turns one of two solids inside out where they touch in a line that ends at a side.
TEST(Cuts, ASolidThatWasTurnedInsideOutIsRefused) {
  const TopologyPtr plate = Published(1, Block(10, 10, 2));
  // The axis is 1 above the plate and the radius is 1, so the rod touches the top from x = 7 to x
  // = 10, where the plate ends, and goes on in the air up to 12.
  const TopologyPtr rod = Published(2, BRepPrimAPI_MakeCylinder(Axis(7, 5, 3, 1, 0, 0), 1, 5).Solid());
  const TopologyPtr tower = Published(3, Block(2, 2, 20));  // more than makes up for the rod
  for (const std::vector<TopologyPtr>& tools : {std::vector{rod}, {rod, tower}}) {
    TopologyPtr united;
    const bool isDone = Combine(4, EBoolean::Unite, *plate, tools, united).IsOk();
    // The tower has 80, of which 8 lie inside the plate, so it adds 72. A rod that counted as
    // negative would leave about 184 of the 200 without the tower, but about 256 with it, which
    // looks like growth.
    const double volume = 200 + 5 * kPi + (tools.size() > 1 ? 72 : 0);
    // A refusal is accepted, but a union that is reported as done must have the right volume.
    EXPECT_TRUE(!isDone || std::abs(Measured(united).volume - volume) < 1e-6);
  }
}

// The kernel keeps a twentieth of what the two have in common, and counts it as done.
TEST(Cuts, ADentedConeMeetsARod) {
  const TopologyPtr cone = Published(1, BRepPrimAPI_MakeCone(Axis(-1, 1, 0, -1, 0, 0), 2, 0, 1.5).Solid());
  const TopologyPtr ring = Published(2, BRepPrimAPI_MakeTorus(Axis(-0.5, 0, -0.5, 0, 1, 0), 1, 0.5).Solid());
  const TopologyPtr rod = Published(3, BRepPrimAPI_MakeCylinder(Axis(-1, 0.5, -2, 0, 0, 1), 1.5, 2).Solid());
  // The tolerance is wide, yet a twentieth of the volume would be about 0.1 and fall far outside
  // it.
  EXPECT_NEAR(Measured(Cut(EBoolean::Intersect, Cut(EBoolean::Subtract, cone, ring), rod)).volume, 2.05, 0.05);
}

// Round solids at places in round numbers, where seams, flat sides and axes meet: what two have in common counts once.
TEST(Cuts, VolumesOfRoundSolidsAddUp) {
  const auto ball = [](double radius, const gp_Ax2& at) { return BRepPrimAPI_MakeSphere(at, radius).Solid(); };
  const auto ring = [](double radius, double thick, const gp_Ax2& at) {
    return BRepPrimAPI_MakeTorus(at, radius, thick).Solid();
  };
  const auto cone = [](double foot, double top, double height, const gp_Ax2& at) {
    return BRepPrimAPI_MakeCone(at, foot, top, height).Solid();
  };
  const auto rod = [](double radius, double height, const gp_Ax2& at) {
    return BRepPrimAPI_MakeCylinder(at, radius, height).Solid();
  };
  // Only the shared volume is written down; the other two results follow from it. It is 0 where
  // bodies merely touch: the rods have their axes 5 apart and radii of 2.5 each, and the wall of
  // the other rod reaches x = 3.5, where the block begins.
  const struct {
    const char* name;
    TopoDS_Shape blank, tool;
    double shared;
  } pairs[] = {
      {"an edge that is only known by and large", ring(4, 1.5, Axis(-3, 1.5, 1, 0, 0, 1)),
       ball(3.5, Axis(-3, 0, 2.5, 1, 0, 0)), 33.91186},
      {"an edge that ends beside its corner", ball(4, Axis(3.5, 0.5, 1.5, 0, 0, 1)),
       rod(3.5, 4.5, Axis(2, -4, 3.5, 0, 1, 0)), 74.75064},
      {"a cone is lost", rod(2.5, 1, Axis(1, 0, 0.5, 0, 1, 0)), cone(1, 0.5, 4.5, Axis(-1.5, 1, 2, 1, 0, 0)), 3.25629},
      {"a rod is not cut off", cone(1.5, 0.5, 7.5, Axis(2, 2.5, 3.5, 1, 0, 0)),
       rod(2.5, 1, Axis(1.5, 2.5, 1.5, 0, 1, 0)), 2.18478},
      {"a foot as wide as the rod", cone(3.5, 1.5, 5.5, Axis(2, -1, 1, 0, 1, 0)), rod(3.5, 2, Axis(0, -1, 1, 1, 0, 0)),
       34.55903},
      {"a rod that touches a block", rod(3, 4, Axis(0.5, 0.5, 1, 0, 1, 0)), Block(4.5, 2.5, 4.5, {3.5, 2, -2}), 0},
      {"rods that touch", rod(2.5, 7, Axis(-3, -0.5, -1, 0, 0, 1)), rod(2.5, 7.5, Axis(1, 2.5, 1, 0, 0, 1)), 0},
      {"a border close to a pole",
       ball(4.6165971391928995, Axis(1.3547804672427048, 1.1951928077375706, 3.6757835971343775, 0.93496670494247869,
                                     0.34036586658147244, -0.099941670564621221)),
       ball(4.696871740019418, Axis(1.787930617670531, -3.8048789257027513, 1.9448206519844282, 0.70882594082993589,
                                    0.50713613845181948, 0.49028432840825442)),
       100.475439},
  };
  for (const auto& [name, blank, tool, shared] : pairs) {
    SCOPED_TRACE(name);
    const TopologyPtr a = Published(1, blank), b = Published(2, tool);
    // The tolerance grows with the blank. For the first ring, of about 177.7, it is about 0.00036.
    const double volume = Measured(a).volume, near = 2e-6 * volume;
    EXPECT_NEAR(Measured(Cut(EBoolean::Intersect, a, b)).volume, shared, near);
    EXPECT_NEAR(Measured(Cut(EBoolean::Subtract, a, b)).volume, volume - shared, near);
    EXPECT_NEAR(Measured(Cut(EBoolean::Unite, a, b)).volume, volume + Measured(b).volume - shared, near);
  }
}
