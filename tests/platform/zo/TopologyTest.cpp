/*
 * Tests that a topology is numbered and linked as expected, and that names survive changes of
 * size, cuts and roundings. Part and Rounded build the same model from different dimensions with
 * fixed feature numbers, and NamesOf takes the names out for comparison. Names come about in two
 * ways here: Part goes through Combine, while Rounded drives Naming directly, step by step.
 */
#include <gtest/gtest.h>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <gp_Circ.hxx>

#include <numeric>
#include <set>

#include "Shapes.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"

using namespace zox;

TEST(Topology, KnownShapes) {
  for (const KnownShape& known : kKnownShapes) {
    SCOPED_TRACE(known.name);
    TopologyPtr body;
    ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(known.make(), body); }).IsOk());
    // The order has to match that in the table: faces, loops, edges, vertices.
    const std::array counts{body->Faces().size(), body->Loops().size(), body->Edges().size(), body->Vertices().size()};
    EXPECT_EQ(counts, known.counts);
    EXPECT_EQ(std::ranges::count_if(body->Loops(), &Loop::external), known.external);
    // Among the known shapes, those with faces are solids; the others have nothing to enclose a
    // volume.
    EXPECT_EQ(body->IsSolid(), known.counts[0] > 0);
    ExpectLinked(*body);
  }
}

// A block with a hole, a slot that splits the top, and a boss whose top is flush with a side
TopologyPtr Part(double length, double radius, double slot) {
  // Moves the tool first and then combines it with the blank. The feature number belongs to the
  // combination, so it stays the same whatever the dimensions are.
  const auto combined = [](FeatureName feature, EBoolean operation, const TopologyPtr& blank, const TopologyPtr& tool,
                           const WrgVector3d& at) {
    TopologyPtr moved, result;
    EXPECT_TRUE(Transform(*tool, WrgMatrix3d::translation(at), moved).IsOk());
    EXPECT_TRUE(Combine(feature, operation, *blank, {&moved, 1}, result).IsOk());
    return result;
  };
  TopologyPtr block, hole, groove, boss;
  EXPECT_TRUE(MakeCuboid(1, length, 20, 10, block).IsOk());
  EXPECT_TRUE(MakeCylinder(2, radius, 50, hole).IsOk());
  EXPECT_TRUE(MakeCuboid(3, slot, 50, 6, groove).IsOk());
  EXPECT_TRUE(MakeCuboid(4, 4, 10, 10, boss).IsOk());
  // The places depend on the length, so the hole stays clear of the slot. For a length of 41, a
  // radius of 1 and a slot of 11 it reaches from -11.25 to -9.25, and the slot begins at -5.5.
  TopologyPtr part = combined(5, EBoolean::Subtract, block, hole, {-length / 4, 0, -20});
  part = combined(6, EBoolean::Subtract, part, groove, {0, 0, 5});
  return combined(7, EBoolean::Unite, part, boss, {length / 2 + 2, 5, 0});
}

// Keeps the order of the entities, so comparing two such lists also compares their numbering.
template <class Entity>
std::vector<EntityName> NamesOf(const std::vector<Entity>& entities) {
  std::vector<EntityName> names;
  for (const Entity& entity : entities) names.push_back(entity.name);
  return names;
}

TEST(Topology, IdsStayWhenDimensionsChange) {
  const TopologyPtr part = Part(40, 2, 5);
  // The block has seven, as the slot splits its top, the slot three, the hole one and the boss
  // two. The flush faces of the boss merge with those of the block.
  ASSERT_EQ(part->Faces().size(), 13u);
  for (const TopologyPtr& changed : {Part(60, 2, 5), Part(40, 4, 5), Part(41, 1, 11)}) {
    EXPECT_EQ(NamesOf(changed->Faces()), NamesOf(part->Faces()));
    EXPECT_EQ(NamesOf(changed->Edges()), NamesOf(part->Edges()));
    EXPECT_EQ(NamesOf(changed->Vertices()), NamesOf(part->Vertices()));
  }
}

TEST(Topology, PiecesAreFoundUnderTheOldFace) {
  TopologyPtr block, groove, split;
  ASSERT_TRUE(MakeCuboid(1, 10, 10, 10, block).IsOk());
  ASSERT_TRUE(MakeCuboid(2, 2, 20, 20, groove).IsOk());
  Marks marks;
  // A different number on each face, so that a piece with the mark of the wrong face is noticed.
  for (std::uint32_t i = 0; i < 6; ++i) marks.Set({EntityKind::Face, i, Mark::HoleTag, L"", {L"", {i + 1.0}}});
  block = block->WithMarks(marks);
  ASSERT_TRUE(Combine(3, EBoolean::Subtract, *block, {&groove, 1}, split).IsOk());
  ASSERT_EQ(split->Lumps().size(), 2u);
  std::size_t pieces = 0;
  for (std::uint32_t i = 0; i < block->Faces().size(); ++i) {
    for (std::uint32_t k = 0; k < split->Faces().size(); ++k) {
      // A piece need not bear the name of the old face; ComesFrom tells whether it descends from
      // it.
      if (!split->ComesFrom(split->Faces()[k].name, block->Faces()[i].name)) continue;
      ++pieces;
      const MarkValue* mark = split->GetMarks().Find(EntityKind::Face, k, Mark::HoleTag);
      ASSERT_TRUE(mark);
      EXPECT_EQ(mark->numbers[0], i + 1.0);
    }
  }
  EXPECT_EQ(pieces, 10u);  // four sides in two pieces each, two whole
  // The two new walls of the groove have taken over no mark.
  EXPECT_EQ(split->GetMarks().Records().size(), 10u);
}

// A rod with one rim rounded: names go over by the kernel's history alone.
TopologyPtr Rounded(double radius, double fillet) {
  TopologyPtr profile, rod, rounded;
  // HWX_TRY leaves only this lambda when a step fails, and the outcome is checked after it.
  const HWxResult made = KernelCall([&]() -> HWxResult {
    const TopoDS_Edge circle = BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), radius));
    const TopoDS_Wire wire = BRepBuilderAPI_MakeWire(circle);
    HWX_TRY(Naming(1).Publish(BRepBuilderAPI_MakeFace(wire, true), profile));
    HWX_TRY(WritableCopy(*profile, profile));
    BRepPrimAPI_MakePrism prism(profile->Kernel().shape, gp_Vec(0, 0, 10));
    Naming extruded(2);
    // The two ends of the prism get numbers of their own, which keeps their names apart. Follow
    // then carries over the names of the profile, for which the history of the prism is needed.
    extruded.Number(prism.FirstShape(), 1);
    extruded.Number(prism.LastShape(), 2);
    extruded.Follow(*profile, prism);
    HWX_TRY(extruded.Publish(prism.Shape(), rod));
    BRepFilletAPI_MakeFillet rounding(rod->Kernel().shape);
    // The edge is looked up by its name, which gives the index of the matching edge in the
    // kernel's list.
    rounding.Add(fillet, rod->Kernel().edges[rod->Find(EntityKind::Edge, rod->Edges()[0].name)]);
    Naming named(3);
    named.Follow(*rod, rounding);
    return named.Publish(rounding.Shape(), rounded);
  });
  EXPECT_TRUE(made.IsOk());
  // A face is new if the rod has no face of its name. The rounding may add just one; the others
  // must keep their names, though the rounding trims two of them.
  const auto isNew = [&](const Face& face) { return rod->Find(EntityKind::Face, face.name) == kNoIndex; };
  EXPECT_EQ(std::ranges::count_if(rounded->Faces(), isNew), 1);
  // The new face is named after the feature and the edge that it replaces. Its size has no part in
  // this, so another radius leads to the same name.
  EXPECT_EQ(std::ranges::count(rounded->Faces(), Mix(3, rod->Edges()[0].name, std::uint64_t{7}), &Face::name), 1);
  return rounded;
}

TEST(Topology, NamesFollowTheHistoryOfOperations) {
  const TopologyPtr rounded = Rounded(5, 1);
  // The side, the two ends and the rounding.
  ASSERT_EQ(rounded->Faces().size(), 4u);
  EXPECT_EQ(NamesOf(Rounded(7, 3)->Edges()), NamesOf(rounded->Edges()));
}
