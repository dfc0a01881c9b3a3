/*
 * Makes blocks and cylinders, moves, combines and measures them, and checks what comes out against
 * known numbers. The operations return a result code and hand the body over through an output
 * argument, which has to keep its old value when they fail. Where a volume would not tell enough,
 * the tests count faces, lumps and loops, follow names through an operation, or look for faces
 * shared with the arguments. The last test lets several threads start from one body.
 */
#include "zo/cut/Operations.h"

#include <gtest/gtest.h>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

#include <csignal>
#include <numbers>
#include <thread>

#include "Shapes.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Measure.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/names/Naming.h"
#include "zo/stored/BodyShape.h"

using namespace zox;

namespace {

// The block is centred on the point, so one of 10 at the origin runs from -5 to 5. The feature
// gives the names, and the shift must not change them.
TopologyPtr Cuboid(FeatureName feature, double x, double y, double z, const WrgVector3d& at = {}) {
  TopologyPtr made, moved;
  EXPECT_TRUE(MakeCuboid(feature, x, y, z, made).IsOk());
  EXPECT_TRUE(Transform(*made, WrgMatrix3d::translation(at), moved).IsOk());
  return moved;
}

double Volume(const Topology& body) {
  Measures measures;
  EXPECT_TRUE(Measure(body, measures).IsOk());
  return measures.volume;
}

}  // namespace

TEST(Operations, Booleans) {
  const TopologyPtr blank = Cuboid(1, 10, 10, 10);
  // Flush blocks lose the two faces between them, and the others merge into the 6 of one box.
  // Blocks shifted by 5 along each axis share 5 * 5 * 5 = 125, hence 1875, 875 and 125. The copy
  // is made with the feature of the blank, so equal names on both sides must not disturb the
  // union. Taking everything away is a success with an empty body, not an error.
  const struct {
    const char* name;
    EBoolean operation;
    TopologyPtr tool;
    double volume;
    std::size_t faces, lumps;
  } cases[] = {
      {"unite flush", EBoolean::Unite, Cuboid(2, 10, 10, 10, {10, 0, 0}), 2000, 6, 1},
      {"unite apart", EBoolean::Unite, Cuboid(2, 10, 10, 10, {20, 0, 0}), 2000, 12, 2},
      {"unite with its own copy", EBoolean::Unite, Cuboid(1, 10, 10, 10, {5, 5, 5}), 1875, 12, 1},
      {"subtract a corner", EBoolean::Subtract, Cuboid(2, 10, 10, 10, {5, 5, 5}), 875, 9, 1},
      {"subtract all", EBoolean::Subtract, Cuboid(2, 20, 20, 20), 0, 0, 0},
      {"subtract a void", EBoolean::Subtract, Cuboid(2, 2, 2, 2), 992, 12, 1},
      {"intersect", EBoolean::Intersect, Cuboid(2, 10, 10, 10, {5, 5, 5}), 125, 6, 1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TopologyPtr result;
    ASSERT_TRUE(Combine(9, c.operation, *blank, {&c.tool, 1}, result).IsOk());
    EXPECT_NEAR(Volume(*result), c.volume, 1e-9);
    EXPECT_EQ(result->Faces().size(), c.faces);
    EXPECT_EQ(result->Lumps().size(), c.lumps);
    ExpectLinked(*result);
  }
}

TEST(Operations, SeamsStayInLaterCuts) {
  const ZOxBODY body = make_body(Cuboid(1, 10, 10, 10));
  ASSERT_TRUE(unite_with_seams(make_body(Cuboid(2, 10, 10, 10, {10, 0, 0})), body).IsOk());
  // Each block loses only the face where they meet, 5 + 5; merged they would have 6.
  EXPECT_EQ(body.Topology()->Faces().size(), 10u);
  ASSERT_TRUE(unite(make_body(Cuboid(3, 10, 10, 10, {0, 10, 0})), body).IsOk());
  // The third block covers one face of the first and brings two new ones, 10 - 1 + 2. Its top,
  // bottom and one side run on in faces of the first block.
  EXPECT_EQ(body.Topology()->Faces().size(), 11u) << "flush with the first only";
  for (const double y : {-1.0, 2.0}) {
    ASSERT_TRUE(subtract(make_body(Cuboid(4, 4, 1, 20, {5, y, 0})), body).IsOk());
    std::size_t tops = 0;
    // Only a face that lies wholly near z = 5 has its lowest point above 4.9, so walls are not
    // counted. The slots run from x = 3 to 7 over the seam at x = 5 and must neither join nor
    // split the two tops.
    for (const ZOxFACE& face : get_all_faces(body)) tops += get_entity_box(face).Min().z > 4.9;
    EXPECT_EQ(tops, 2u) << "a slot across the seam";
  }
}

TEST(Operations, BooleansShareWithTheirArgumentsAndLeaveThemAlone) {
  TopologyPtr rod, moved, united, cut;
  ASSERT_TRUE(MakeCylinder(1, 1, 3, rod).IsOk());
  const auto written = [&] {
    std::vector<std::byte> block;
    const BodyShape body(rod);
    EXPECT_TRUE(WriteBodies({&body, 1}, block).IsOk());
    return block;
  };
  const std::vector<std::byte> before = written();
  ASSERT_TRUE(Transform(*rod, WrgMatrix3d::translation({1, 0, 0}), moved).IsOk());
  ASSERT_TRUE(Combine(9, EBoolean::Unite, *rod, {&moved, 1}, united).IsOk());
  EXPECT_EQ(written(), before);

  const TopologyPtr tool = Cuboid(2, 4, 4, 2, {0, 0, 3});
  ASSERT_TRUE(Combine(9, EBoolean::Subtract, *rod, {&tool, 1}, cut).IsOk());
  // Partners are built on the same underlying shape, whatever their location and orientation. The
  // tool takes away all above z = 2: the top goes and the wall gets shorter, so only the foot at z
  // = 0 can be shared.
  const auto isShared = [&](const TopoDS_Face& face) {
    return std::ranges::any_of(cut->Kernel().faces, [&](const TopoDS_Face& other) { return other.IsPartner(face); });
  };
  EXPECT_EQ(std::ranges::count_if(rod->Kernel().faces, isShared), 1) << "the foot";
}

TEST(Operations, BadInputLeavesTheOutput) {
  const TopologyPtr body = Cuboid(1, 1, 1, 1);
  // It starts as the body itself, so the last check of the test can tell whether a refused call
  // has touched its output.
  TopologyPtr out = body;
  EXPECT_EQ(MakeCuboid(1, 0, 1, 1, out).Code(), E_BadInput);
  EXPECT_EQ(MakeCylinder(1, std::nan(""), 1, out).Code(), E_BadInput);
  EXPECT_EQ(MakeCylinder(1, 1, 1, out, {std::nan(""), 0, 0}).Code(), E_BadInput);
  EXPECT_EQ(Combine(1, EBoolean::Unite, *body, {}, out).Code(), E_BadInput);
  TopologyPtr sheet;
  const auto makeSheet = [&] { return Naming(1).Publish(BRepBuilderAPI_MakeFace(gp_Pln(), -2, 2, -2, 2), sheet); };
  ASSERT_TRUE(KernelCall(makeSheet).IsOk());
  EXPECT_EQ(Combine(1, EBoolean::Unite, *body, {&sheet, 1}, out).Code(), E_BadInput);
  EXPECT_EQ(Combine(1, EBoolean::Unite, *sheet, {&body, 1}, out).Code(), E_BadInput);
  TopologyPtr cut;
  // A sheet is refused in a union but may be cut. The block passes through its middle, which
  // leaves the outer loop and a second one around the hole.
  EXPECT_TRUE(Combine(1, EBoolean::Subtract, *sheet, {&body, 1}, cut).IsOk());
  EXPECT_EQ(cut->Loops().size(), 2u);
  WrgMatrix3d squeeze;
  squeeze(0, 0) = 0.5;
  EXPECT_EQ(Transform(*body, squeeze, out).Code(), E_BadInput);
  // A box without width throws while it is being made, so the good result after the comma is never
  // reached and the code must come from the exception.
  EXPECT_EQ(KernelCall([] { return BRepPrimAPI_MakeBox(0, 1, 1).Solid(), HWxResult(); }).Code(), E_KernelFailed);
  EXPECT_EQ(out, body);
}

#ifndef __SANITIZE_ADDRESS__  // there a signal ends the program
TEST(OperationsDeathTest, SignalsOfTheKernelAreResults) {
  const auto loftOfOneSection = [] {
    BRepOffsetAPI_ThruSections loft(true);
    loft.AddWire(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 1))));
    loft.Build();
    return HWxResult();
  };
  // Repeated, because catching one signal must not spoil the handling of the next one.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(KernelCall(loftOfOneSection).Code(), E_KernelFailed);
  EXPECT_EXIT(std::raise(SIGSEGV), testing::KilledBySignal(SIGSEGV), "") << "one of our own is no result";
}
#endif

TEST(Operations, TransformsKeepNames) {
  TopologyPtr body;
  ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(kKnownShapes[8].make(), body); }).IsOk());
  const double volume = Volume(*body);
  WrgMatrix3d mirror;
  mirror(0, 0) = -1;
  const WrgMatrix3d turn = WrgMatrix3d::rotation(1, {1, 2, 3}, {4, 5, 6});
  // A mirror has the determinant -1, yet the volume has to stay positive, so the factors are
  // absolute values: 2 * 2 * 2 = 8 and 0.5 * 0.5 * 0.5 = 0.125.
  const std::pair<WrgMatrix3d, double> cases[] = {{turn, 1},
                                                  {mirror, 1},
                                                  {WrgMatrix3d::scaling(2, {1, 1, 1}), 8},
                                                  {turn * mirror * WrgMatrix3d::scaling(0.5), 0.125}};
  for (const auto& [matrix, factor] : cases) {
    TopologyPtr moved;
    ASSERT_TRUE(Transform(*body, matrix, moved).IsOk());
    EXPECT_NEAR(Volume(*moved), volume * factor, volume * 1e-7);
    ExpectLinked(*moved);
    for (std::uint32_t i = 0; i < body->Edges().size(); ++i) EXPECT_EQ(moved->Edges()[i].name, body->Edges()[i].name);
    for (std::uint32_t i = 0; i < body->Vertices().size(); ++i) {
      EXPECT_EQ(moved->Vertices()[i].name, body->Vertices()[i].name);
      const WrgPoint3d was = BoxOf(*body, EntityKind::Vertex, i).Min(), is = BoxOf(*moved, EntityKind::Vertex, i).Min();
      EXPECT_LT(is.distanceTo(matrix * was), 1e-9);
    }
  }
}

TEST(Operations, MovedBodiesTakePart) {
  TopologyPtr body = Cuboid(1, 10, 10, 10);
  // Each step reads and replaces the same pointer. After a hundred of them the block lies from 95
  // to 105, and the tool, which starts at 100, leaves half of it.
  for (int i = 0; i < 100; ++i) ASSERT_TRUE(Transform(*body, WrgMatrix3d::translation({1, 0, 0}), body).IsOk());
  const TopologyPtr tool = Cuboid(2, 10, 10, 10, {105, 0, 0});
  TopologyPtr result;
  ASSERT_TRUE(Combine(3, EBoolean::Subtract, *body, {&tool, 1}, result).IsOk());
  EXPECT_NEAR(Volume(*result), 500, 1e-9);
  const auto stayed = [&](const Face& face) { return result->Find(EntityKind::Face, face.name) != kNoIndex; };
  // Only the end at x = 105 lies inside the tool and goes. The four sides are cut short but keep
  // their names, as the other end does.
  EXPECT_EQ(std::ranges::count_if(body->Faces(), stayed), 5);
}

TEST(Operations, UnsoundResultsAreRefused) {
  TopologyPtr body;
  const auto publish = [&](const TopoDS_Shape& shape) {
    return KernelCall([&] { return Naming(1).Publish(shape, body); });
  };
  ASSERT_TRUE(publish(Box().Reversed()).IsOk());
  EXPECT_NEAR(Volume(*body), 1000, 1e-9) << "inside out is set right";

  const TopologyPtr sound = body;
  TopoDS_Solid twisted;
  TopoDS_Shell shell;
  BRep_Builder builder;
  builder.MakeShell(shell);
  for (const TopoDS_Face& face : sound->Kernel().faces) {
    const TopoDS_Shape other = face.Reversed();
    // One face, told by its address, is turned round. The shell has no gap, but its faces no
    // longer agree on which side is outside.
    builder.Add(shell, &face == &sound->Kernel().faces[0] ? other : face);
  }
  builder.MakeSolid(twisted);
  builder.Add(twisted, shell);
  EXPECT_EQ(publish(twisted).Code(), E_InvalidResult);
  const TopoDS_Wire gap = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(1, 0, 0)),
                                                  BRepBuilderAPI_MakeEdge(gp_Pnt(1, 0, 0), gp_Pnt(1, 1, 0)));
  EXPECT_EQ(publish(BRepBuilderAPI_MakeFace(gp_Pln(), gap)).Code(), E_InvalidResult);
  EXPECT_EQ(body, sound);
}

TEST(Operations, Measures) {
  TopologyPtr rod;
  ASSERT_TRUE(MakeCylinder(1, 2, 6, rod).IsOk());
  Measures measures;
  ASSERT_TRUE(Measure(*rod, measures).IsOk());
  const double pi = std::numbers::pi, mass = 24 * pi;
  EXPECT_NEAR(measures.volume, mass, 1e-9);
  EXPECT_NEAR(measures.area, 32 * pi, 1e-9);
  EXPECT_NEAR(measures.centre.z, 3, 1e-9);
  // Both moments are taken about the centre of mass: m * r^2 / 2 = 2 * m along the axis and m * (3
  // * r^2 + h^2) / 12 = 4 * m across it. About the foot, the second one would be larger by 9 * m.
  EXPECT_NEAR(measures.inertia[2][2], mass * 2, 1e-8);
  EXPECT_NEAR(measures.inertia[0][0], mass * (3 * 4 + 36) / 12, 1e-8);
  const BBox box = BoxOf(*rod);
  EXPECT_LT(box.Min().distanceTo({-2, -2, 0}), 1e-9);
  EXPECT_LT(box.Max().distanceTo({2, 2, 6}), 1e-9);
  // The list starts with an entry, so a call that finds nothing has to empty it.
  std::vector<EntityPlace> bad{{EntityKind::Face, 0}};
  ASSERT_TRUE(FindFaults(*rod, bad).IsOk());
  EXPECT_TRUE(bad.empty());
}

TEST(Operations, MeasuresSurfacesWithWeights) {
  // A rod with a hollow in it
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(gp_Pnt(0, 0, 10), 3).Solid();
  BRepBuilderAPI_NurbsConvert converted(Without(Rod(), ball));
  TopologyPtr body;
  ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(converted.Shape(), body); }).IsOk());
  Measures measures;
  ASSERT_TRUE(Measure(*body, measures).IsOk());
  const double pi = std::numbers::pi;
  // The rod has 500 * pi and the ball takes 36 * pi of it. The area is 250 * pi plus the 36 * pi
  // of the ball, since the wall of the hollow counts too.
  EXPECT_NEAR(measures.volume, 464 * pi, 1e-5 * 464 * pi);
  EXPECT_NEAR(measures.area, 286 * pi, 1e-5 * 286 * pi);
  EXPECT_LT(measures.centre.distanceTo({0, 0, 10}), 1e-4);

  // What a wider rod beside it leaves of a rod
  BRepBuilderAPI_NurbsConvert sickle(Without(Rod(), BRepPrimAPI_MakeCylinder(Axis(5, 0, -1, 0, 0, 1), 7, 30)));
  ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(sickle.Shape(), body); }).IsOk());
  // The part common to two circles with radii 5 and 7 whose centres are 5 apart. The cosines are
  // (25 + 25 - 49) / 50 = 0.02 and (25 + 49 - 25) / 70 = 0.7, and the root holds the four sums and
  // differences of 5, 5 and 7. That is about 52.75 of the 78.54 in the section of the rod.
  const double shared = 25 * std::acos(0.02) + 49 * std::acos(0.7) - std::sqrt(17 * 3 * 7 * 7) / 2;
  EXPECT_NEAR(Volume(*body), 20 * (25 * pi - shared), 1e-5 * 20 * (25 * pi - shared));

  // The same body has other measures elsewhere.
  TopologyPtr moved;
  ASSERT_TRUE(Measure(*body, measures).IsOk());
  const WrgPoint3d centre = measures.centre;
  ASSERT_TRUE(Transform(*body, WrgMatrix3d::translation({1, 2, 3}), moved).IsOk());
  ASSERT_TRUE(Measure(*moved, measures).IsOk());
  EXPECT_LT(measures.centre.distanceTo(centre + WrgVector3d(1, 2, 3)), 1e-6);
}

TEST(Operations, ThreadsOnBodiesThatShareFaces) {
  const TopologyPtr blank = Cuboid(1, 10, 10, 10);
  std::array<TopologyPtr, 8> results;
  std::vector<std::thread> threads;
  for (std::size_t i = 0; i < results.size(); ++i) {
    // The index is copied, because the loop changes it while the thread runs. Each thread writes
    // to its own element only and cuts a row of holes at its own y; what they share is the blank
    // they start from.
    threads.emplace_back([&, i] {
      results[i] = blank;
      for (int k = 0; k < 10; ++k) {
        const TopologyPtr tool = Cuboid(2, 0.5, 0.5, 20, {k - 4.5, static_cast<double>(i) - 3.5, 0});
        EXPECT_TRUE(Combine(3 + k, EBoolean::Subtract, *results[i], {&tool, 1}, results[i]).IsOk());
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  for (const TopologyPtr& result : results) {
    // Ten holes bring four walls each, 6 + 40, and take away 10 * 0.5 * 0.5 * 10 = 25.
    EXPECT_EQ(result->Faces().size(), 46u);
    EXPECT_NEAR(Volume(*result), 975, 1e-9);
  }
}
