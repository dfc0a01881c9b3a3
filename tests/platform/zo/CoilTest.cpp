/*
 * Winds flat profiles round the Z axis with Coil and compares the solids or sheets with numbers
 * from a formula. Outline, Slanted and Disc make the wires, Path and With describe the way, and
 * the tests go on to measure, mesh or cut the result. Expected volumes are the area of the profile
 * times the way of its centroid round the axis, in which the pitch has no part. Refusals are
 * checked by their error code and by the coil staying empty.
 */
#include "zo/sweep/Coil.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <cmath>
#include <numbers>

#include "Made.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {
using Points = std::vector<WrgPoint2d>;

// A wire along the points, in the XZ plane
TopologyPtr Outline(const Points& points, bool closed = true) {
  std::vector<PlaneCurve> curves;
  // A closed outline gets a last side from the last point back to the first, by way of the
  // remainder below. An open one stops a side earlier.
  for (std::size_t i = 0; i + (closed ? 0 : 1) < points.size(); ++i) {
    curves.push_back({.source = i + 1, .start = points[i], .end = points[(i + 1) % points.size()]});
  }
  // The third axis is -Y because X x Z = -Y; with +Y the system would be left-handed.
  const WrgMatrix3d plane({}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, WrgVector3d::kYAxis * -1);
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(7, curves, plane, wire).IsOk());
  return wire;
}
// Such a wire in a plane that leans to the Z axis
TopologyPtr Slanted(const Points& points) {
  TopologyPtr slanted;
  // Leaning by 0.4 about a line through the profile lowers the square from 0.4 to 0.4 * cos(0.4) =
  // 0.368 along the axis. That is why a pitch of 0.38 leaves a gap below while 0.36 doesn't.
  EXPECT_TRUE(Transform(*Outline(points), WrgMatrix3d::rotation(0.4, WrgVector3d::kXAxis, {5, 0, 0}), slanted).IsOk());
  return slanted;
}
TopologyPtr Disc(double x, double z, double radius) {
  const WrgMatrix3d plane({}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, WrgVector3d::kYAxis * -1);
  // An arc that starts where it ends is a full circle.
  const PlaneCurve circle{
      .source = 50, .start = {x + radius, z}, .end = {x + radius, z}, .isArc = true, .centre = {x, z}};
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(7, {&circle, 1}, plane, wire).IsOk());
  return wire;
}
// A profile 5 from the Z axis, 0.4 wide and high
const Points kSquare = {{4.8, 0}, {5.2, 0}, {5.2, 0.4}, {4.8, 0.4}};

CoilPath Path(double pitch, double turns) { return {.axis = WrgVector3d::kZAxis, .pitch = pitch, .turns = turns}; }
CoilPath With(CoilPath path, auto change) {
  change(path);
  return path;
}
}  // namespace

TEST(Coil, HasTheVolumeOfItsFormula) {
  const double tangent = std::tan(kPi / 18), area = 0.16, turn = 2 * kPi;
  const CoilPath plain = Path(1, 3);
  // With a taper the radius has grown by 3 * tangent after three turns, 1.5 * tangent on average,
  // which over three turns makes 4.5 * tangent. Faces are 4 sides for each half turn and 2 ends: 4
  // * 6 + 2 = 26. The flat ends lie level for a quarter turn each and ease in over a half and a
  // quarter turn at half the pitch, so the height is 1.75 + 0.25 + 0.125 = 2.125.
  const struct {
    const char* name;
    CoilPath path;
    double volume, height;  // of the last area above the first
    std::size_t faces;
  } cases[] = {
      {"plain", plain, area * turn * 15, 3, 26},
      {"left-handed", With(plain, [](auto& p) { p.leftHanded = true; }), area * turn * 15, 3, 26},
      {"downwards", With(plain, [](auto& p) { p.axis = p.axis * -2; }), area * turn * 15, -3, 26},
      {"part of a turn", Path(1, 0.3), area * turn * 1.5, 0.3, 6},
      {"widening", With(plain, [](auto& p) { p.taper = kPi / 18; }), area * turn * (15 + 4.5 * tangent), 3, 26},
      {"narrowing", With(plain, [](auto& p) { p.taper = -kPi / 18; }), area * turn * (15 - 4.5 * tangent), 3, 26},
      {"spiral", With(plain, [](auto& p) { p.isSpiral = true; }), area * turn * (15 + 4.5), 0, 26},
      {"flat ends",
       With(plain,
            [](auto& p) {
              p.start = {kPi / 2, kPi}, p.end = {kPi / 2, kPi / 2};
            }),
       area * turn * 15, 2.125, 34},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr coil;
    const TopologyPtr wire = Outline(kSquare);
    const HWxResult made = Coil(9, {&wire, 1}, test.path, ECoil::Solid, coil);
    ASSERT_TRUE(made.IsOk()) << made.Source() << ' ' << made.Line();
    EXPECT_TRUE(coil->IsSolid());
    EXPECT_NEAR(Measured(coil).volume, test.volume, 1e-5 * test.volume);
    EXPECT_EQ(coil->Faces().size(), test.faces);
    const BBox box = BoxOf(*coil);
    EXPECT_NEAR(box.Max().z - box.Min().z, std::abs(test.height) + 0.4, 1e-6);
    // A coil that goes down has its last area at the lower end of the box. At the upper end the
    // height of the profile, 0.4, comes off first.
    EXPECT_NEAR(test.height < 0 ? box.Min().z : box.Max().z - 0.4, test.height, 1e-6);
    ExpectLinked(*coil);
    std::vector<EntityPlace> faults;
    ASSERT_TRUE(FindFaults(*coil, faults).IsOk());
    EXPECT_TRUE(faults.empty());
  }
}

// The kernel takes the inside of this coil for its outside.
TEST(Coil, HasItsMaterialInside) {
  const TopologyPtr wire = Outline({{5.6574, 0}, {6.0015, 0}, {5.692, 0.2875}});
  TopologyPtr coil;
  ASSERT_TRUE(
      Coil(9, {&wire, 1}, With(Path(0.32301, 3.63941), [](auto& p) { p.taper = -0.2853; }), ECoil::Solid, coil).IsOk());
  // The triangle's area is 0.04946 and its centroid starts at 5.784; the taper brings the mean
  // radius to about 5.611, which over 3.63941 turns gives 6.347.
  EXPECT_NEAR(Measured(coil).volume, 6.3472, 1e-3);
}

TEST(Coil, KeepsItsNames) {
  const TopologyPtr wire = Outline(kSquare);
  TopologyPtr before, after;
  ASSERT_TRUE(Coil(9, {&wire, 1}, Path(1, 3), ECoil::Solid, before).IsOk());
  CoilPath other = Path(1.5, 4.5);
  other.leftHanded = true;
  other.start = {1, 1};
  ASSERT_TRUE(Coil(9, {&wire, 1}, other, ECoil::Solid, after).IsOk());
  // More turns, the other hand and a flat start may add names, but those of the simpler coil must
  // still be there.
  EXPECT_EQ(CountLost(*before, *after), 0u);
}

TEST(Coil, HasHalfTurnsThatAreFoundAsWholeOnes) {
  const TopologyPtr wire = Outline(kSquare);
  TopologyPtr coil;
  ASSERT_TRUE(Coil(9, {&wire, 1}, Path(1, 2.4), ECoil::Solid, coil).IsOk());
  constexpr auto kMade = static_cast<std::uint64_t>(EntityKind::Edge);
  constexpr int kMiddle = 2;  // the part of the way that has the pitch
  for (const std::size_t turn : {0, 1, 2}) {
    // The name is put together as Coil does it: the side of the profile, then 8 * turn plus the
    // part of the way, then the feature, 9. Both halves of a turn share it, so the search finds
    // two faces, but only one for the last 0.4 of a turn.
    const EntityName side = Mix(9, Mix(wire->Edges().front().name, 8 * turn + kMiddle), kMade);
    EXPECT_EQ(find_pieces(*coil, EntityKind::Face, side).size(), turn < 2 ? 2u : 1u);
  }

  // Of faces that go further round, the kernel's mesher leaves out a part.
  const TopoDS_Shape shape = BRepBuilderAPI_Copy(coil->Kernel().shape);
  BRepMesh_IncrementalMesh(shape, 0.005, false, 0.2);
  double area = 0;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    TopLoc_Location at;
    const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(TopoDS::Face(face.Current()), at);
    for (int i = 1; i <= mesh->NbTriangles(); ++i) {
      int a, b, c;
      mesh->Triangle(i).Get(a, b, c);
      // Half the cross product of two sides is the area of a triangle. The location of the mesh
      // can be ignored, as moving a triangle doesn't change its area.
      area += gp_Vec(mesh->Node(a), mesh->Node(b)).CrossMagnitude(gp_Vec(mesh->Node(a), mesh->Node(c))) / 2;
    }
  }
  EXPECT_NEAR(area, Measured(coil).area, 0.01 * area);
}

TEST(Coil, OfSeveralWires) {
  const std::vector<TopologyPtr> tube = {Disc(5, 0, 0.4), Disc(5, 0, 0.2), Disc(7, 0, 0.1)};
  TopologyPtr coil, sheet;
  ASSERT_TRUE(Coil(9, tube, Path(1, 2), ECoil::Solid, coil).IsOk());
  EXPECT_EQ(coil->Lumps().size(), 2u);
  // The second disc is a hole in the first, which leaves 0.16 - 0.04 = 0.12 times kPi at radius 5;
  // the third is a coil of its own at radius 7, with 0.01 times kPi.
  EXPECT_NEAR(Measured(coil).volume, 2 * kPi * kPi * 2 * (5 * 0.12 + 7 * 0.01), 1e-2);

  // A strip along the axis, and one across it
  const TopologyPtr upright = Outline({{5, 0}, {5, 0.5}}, false), across = Outline({{4, 0}, {5, 0}}, false),
                    bent = Outline({{4, 0}, {5, 0}, {5, 0.5}}, false);
  ASSERT_TRUE(Coil(9, {&upright, 1}, Path(1, 2), ECoil::Sheet, sheet).IsOk());
  EXPECT_FALSE(sheet->IsSolid());
  EXPECT_NEAR(Measured(sheet).area, 0.5 * 2 * kPi * 5 * 2, 1e-4);
  ASSERT_TRUE(Coil(9, {&across, 1}, Path(1, 0.5), ECoil::Sheet, sheet).IsOk());
  EXPECT_EQ(sheet->Faces().size(), 1u);
  ASSERT_TRUE(Coil(9, {&bent, 1}, Path(1, 2), ECoil::Sheet, sheet).IsOk());
  // Two sides over four half turns make 8 faces, joined along the bend into one lump. The same
  // open wire bounds no area, so a solid of it is refused.
  EXPECT_EQ(sheet->Faces().size(), 8u);
  EXPECT_EQ(sheet->Lumps().size(), 1u);
  EXPECT_FALSE(Coil(9, {&bent, 1}, Path(1, 2), ECoil::Solid, sheet).IsOk());
}

TEST(Coil, CutsAShaftFlush) {
  // The profile's upright side lies exactly on the shaft's surface, where a cut could leave
  // slivers. The groove takes an area of 0.12 at the centroid radius 5 - 0.4 / 3.
  const TopologyPtr wire = Outline({{5, 0.7}, {5, 1.3}, {4.6, 1}}), shaft = Published(1, Rod(5, 5));
  TopologyPtr coil;
  ASSERT_TRUE(Coil(9, {&wire, 1}, Path(1, 3), ECoil::Solid, coil).IsOk());
  const TopologyPtr cut = Cut(EBoolean::Subtract, shaft, coil);
  ASSERT_TRUE(cut);
  EXPECT_NEAR(Measured(cut).volume, 125 * kPi - 0.12 * 2 * kPi * (5 - 0.4 / 3) * 3, 1e-3);
  EXPECT_EQ(cut->Lumps().size(), 1u);
  std::vector<EntityPlace> faults;
  ASSERT_TRUE(FindFaults(*cut, faults).IsOk());
  EXPECT_TRUE(faults.empty());
}

TEST(Coil, RefusesWhatRunsIntoItself) {
  // The square is 0.4 high, so a pitch of 0.4 touches and 0.4001 doesn't. With a flat end of 3
  // radians the last turn rises only 0.5 * (2 * kPi - 3) / (2 * kPi) = 0.26. After two turns the
  // square is at 2 to 2.4, where the disc at 2.2 began. A taper of -0.8 would narrow the radius by
  // 6.2 over a height of 6, past the axis.
  const struct {
    const char* name;
    std::vector<TopologyPtr> wires;
    CoilPath path;
    std::uint32_t error;
  } cases[] = {
      {"turns overlap", {Outline(kSquare)}, Path(0.3, 3), E_CoilMeetsItself},
      {"turns touch", {Outline(kSquare)}, Path(0.4, 3), E_CoilMeetsItself},
      {"touch in flat ends",
       {Outline(kSquare)},
       With(Path(0.5, 3),
            [](auto& p) {
              p.end = {3, 0};
            }),
       E_CoilMeetsItself},
      {"a full turn lies flat",
       {Outline(kSquare)},
       With(Path(1, 3),
            [](auto& p) {
              p.start = {7, 0};
            }),
       E_CoilMeetsItself},
      {"spiral", {Outline(kSquare)}, With(Path(0.4, 2), [](auto& p) { p.isSpiral = true; }), E_CoilMeetsItself},
      {"every other turn", {Outline(kSquare), Disc(5, 2.2, 0.1)}, Path(1, 3), E_CoilMeetsItself},
      {"in another plane", {Slanted(kSquare)}, Path(0.36, 3), E_CoilMeetsItself},
      {"in another plane with a gap", {Slanted(kSquare)}, Path(0.38, 3), 0},
      {"less than a turn", {Outline(kSquare)}, Path(0.3, 0.99), 0},
      {"gap", {Outline(kSquare)}, Path(0.4001, 3), 0},
      {"touches the axis", {Outline({{0, 0}, {1, 0}, {1, 1}})}, Path(2, 1), E_CoilOnAxis},
      {"round the axis", {Disc(0.1, 0, 1)}, Path(3, 1), E_CoilOnAxis},
      {"narrows to the axis", {Outline(kSquare)}, With(Path(2, 3), [](auto& p) { p.taper = -0.8; }), E_CoilOnAxis},
      {"ends too long",
       {Outline(kSquare)},
       With(Path(1, 1),
            [](auto& p) {
              p.start = p.end = {2, 2};
            }),
       E_BadInput},
      {"no pitch", {Outline(kSquare)}, Path(0, 1), E_BadInput},
      {"no turns", {Outline(kSquare)}, Path(1, 0), E_BadInput},
      {"nothing", {}, Path(1, 1), E_BadInput},
  };
  for (const auto& test : cases) {
    TopologyPtr coil;
    EXPECT_EQ(Coil(9, test.wires, test.path, ECoil::Solid, coil).Code(), test.error) << test.name;
    // A refused call must leave the result empty, and a successful one must fill it.
    EXPECT_EQ(!coil, test.error != 0) << test.name;
  }
}
