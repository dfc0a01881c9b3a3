/*
 * Cuts or adds features on a block of 10 × 6 × 4, asks RemoveFaces to take their faces away and
 * checks that the neighbours close the gap. Bodies get their names from Published, faces are
 * picked by a point through FaceAt or by their bounding box, and the healed body is judged by
 * volume, number of faces and kept names. Other tests cover faces that must go along unasked,
 * holes and rooms that must stay, and removals that must be refused.
 */
#include "zo/simplify/RemoveFaces.h"

#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_PointsToBSpline.hxx>
#include <Geom_BSplineCurve.hxx>

#include "Made.h"

using namespace zox;

namespace {
// Serves the fillet and the chamfer maker alike, as both take a size and an edge. The number
// counts the explorer's visits, and it meets an edge once for each face beside it; the cases use
// only the first.
template <class Maker>
TopoDS_Shape WithEdge(const TopoDS_Shape& body, double size, int which) {
  Maker maker(body);
  int i = 0;
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next()) {
    if (i++ == which) maker.Add(size, TopoDS::Edge(edge.Current()));
  }
  return maker.Shape();
}
}  // namespace

// All faces go that don't lie on the outside of the block of 10 × 6 × 4 from which each body was made.
TEST(RemoveFaces, GivesTheBlockBack) {
  const TopoDS_Shape block = Block(10, 6, 4);
  // The number of faces to go guards the choice made below. A pocket has four walls and a floor;
  // at an edge one wall falls away, at a corner two. Rounding all edges gives 12 rounds and 8
  // corners, so 20.
  const struct {
    const char* name;
    TopoDS_Shape body;
    std::size_t removed;
  } cases[] = {
      {"hole", Without(block, Rod(1, 10, {5, 3, -1})), 1},
      {"blind hole", Without(block, Rod(1, 10, {5, 3, 2})), 2},
      {"pocket", Without(block, Block(2, 2, 2, {4, 2, 3})), 5},
      {"notch in an edge", Without(block, Block(2, 2, 2, {4, -1, 3})), 4},
      {"notch in a corner", Without(block, Block(2, 2, 2, {-1, -1, 3})), 3},
      {"round notch in an edge", Without(block, Rod(1, 10, {5, 0, -1})), 1},
      {"step", Without(block, Block(12, 2, 2, {-1, -1, 3})), 2},
      {"groove", Without(block, Block(12, 1, 2, {-1, 3, 3})), 3},
      {"fillet", WithEdge<BRepFilletAPI_MakeFillet>(block, 1, 0), 1},
      {"chamfer", WithEdge<BRepFilletAPI_MakeChamfer>(block, 1, 0), 1},
      {"all edges rounded", Rounded(block, 0.5), 20},
      {"hole through a fillet", Without(WithEdge<BRepFilletAPI_MakeFillet>(block, 1, 0), Rod(0.4, 10, {0.5, 0.5, -1})),
       3},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopologyPtr body = Published(1, test.body);
    std::vector<EntityName> inner;
    for (std::size_t i = 0; i < body->Faces().size(); ++i) {
      Bnd_Box box;
      // Without triangles and tolerances the box fits closely, so that of a flat face square to an
      // axis has no thickness there. The test for the outside depends on that.
      BRepBndLib::AddOptimal(body->Kernel().faces[i], box, false, false);
      const gp_Pnt a = box.CornerMin(), b = box.CornerMax();
      // True when the box is flat in this direction and lies at 0 or at the block's far side. The
      // floor of the pocket, flat at z = 3, is neither at 0 nor at 4 and so counts as inner.
      const auto on = [&](double x, double y, double side) {
        return std::abs(x - y) < 1e-5 && (std::abs(x) < 1e-5 || std::abs(x - side) < 1e-5);
      };
      if (!on(a.X(), b.X(), 10) && !on(a.Y(), b.Y(), 6) && !on(a.Z(), b.Z(), 4)) inner.push_back(body->Faces()[i].name);
    }
    EXPECT_EQ(inner.size(), test.removed);
    TopologyPtr healed;
    const HWxResult result = RemoveFaces(7, *body, inner, healed);
    EXPECT_TRUE(result.IsOk()) << result.Line();
    if (!result.IsOk()) continue;
    EXPECT_NEAR(Measured(healed).volume, 240, 1e-6);
    EXPECT_EQ(healed->Faces().size(), 6u);
    // Just the six sides may remain, under the names they had before.
    EXPECT_EQ(CountLost(*body, *healed), body->Faces().size() - 6) << "the others keep their names";
    ExpectLinked(*healed);
  }
}

// Else it would close the hole.
TEST(RemoveFaces, TakesTheStepOfAHoleWithItsWall) {
  const TopoDS_Shape bored = Without(Block(10, 6, 4), Rod(1, 10, {3, 3, -1}));
  const TopologyPtr body = Published(1, Without(bored, Rod(1.5, 10, {3, 3, 3})));
  TopologyPtr healed;
  // Only the wide wall is named, yet the ring at z = 3 must go with it. What stays is the bore of
  // radius 1 through the full height of 4, hence 4π less than the block and 6 + 1 faces.
  ASSERT_TRUE(RemoveFaces(7, *body, std::vector{FaceAt(*body, 4.5, 3, 3.5)}, healed).IsOk());
  EXPECT_NEAR(Measured(healed).volume, 240 - 4 * kPi, 1e-6);
  EXPECT_EQ(healed->Faces().size(), 7u);
}

// Rooms share edges with the shell round them.
TEST(RemoveFaces, KeepsRoomsThatTouchASideApart) {
  // The room has radius 1 about x = 1, so it touches the side at x = 0 along a line. Removing the
  // other hole must leave it a shell of its own, beside the outer one.
  const TopoDS_Shape touched = Without(Block(10, 6, 4), Rod(1, 2, {1, 3, 1}));
  const TopologyPtr body = Published(1, Without(touched, Rod(0.5, 10, {7, 3, -1})));
  TopologyPtr healed;
  ASSERT_TRUE(RemoveFaces(7, *body, std::vector{FaceAt(*body, 7.5, 3, 2)}, healed).IsOk());
  std::vector<EntityPlace> faults;
  EXPECT_TRUE(FindFaults(*healed, faults).IsOk());
  EXPECT_TRUE(faults.empty());
  EXPECT_EQ(healed->Shells().size(), 2u);
}

// The kernel took minutes to extend the patch between the blends, if it came back.
TEST(RemoveFaces, TakesCornersBetweenBlendsAlong) {
  const TopoDS_Shape block = Block(10, 6, 4);
  BRepFilletAPI_MakeChamfer chamfer(block);
  double width = 0.1;
  for (TopExp_Explorer edge(block, TopAbs_EDGE); edge.More(); edge.Next()) {
    const auto ends = {TopExp::FirstVertex(TopoDS::Edge(edge.Current())),
                       TopExp::LastVertex(TopoDS::Edge(edge.Current()))};
    const auto atOrigin = [](const TopoDS_Vertex& end) { return BRep_Tool::Pnt(end).Distance({}) < 1e-9; };
    const TopoDS_Edge& next = TopoDS::Edge(edge.Current());
    // The explorer comes to an edge more than once, and an edge already in a contour must not be
    // added again. The widths grow with each edge to 0.2, 0.3 and 0.4.
    if (std::ranges::any_of(ends, atOrigin) && chamfer.Contour(next) == 0) chamfer.Add(width += 0.1, next);
  }
  const TopologyPtr body = Published(1, chamfer.Shape());
  // Six sides, three chamfers and the patch where they meet.
  ASSERT_EQ(body->Faces().size(), 10u);
  // The points lie at the middle of the block's former edges. The patch in the corner isn't named,
  // but the six faces at the end demand that it goes too.
  const std::vector<EntityName> blends{FaceAt(*body, 5, 0, 0), FaceAt(*body, 0, 3, 0), FaceAt(*body, 0, 0, 2)};
  TopologyPtr healed;
  ASSERT_TRUE(RemoveFaces(7, *body, blends, healed).IsOk());
  EXPECT_NEAR(Measured(healed).volume, 240, 1e-6);
  EXPECT_EQ(healed->Faces().size(), 6u);
}

TEST(RemoveFaces, LeavesNothingOfAHollowBossInTheAir) {
  const TopologyPtr bossed =
      Cut(EBoolean::Unite, Published(1, Block(10, 6, 4)), Published(2, Block(3, 3, 7, {1, 1, 0})));
  // Both cavities lie under the boss, which rises from z = 4 to 7. The first starts at the bottom
  // of the block and reaches up to 6, so it would stay behind without its cover. The second lies
  // between 4.5 and 6.5, wholly within the boss, and has to vanish with it.
  const TopologyPtr open = Cut(EBoolean::Subtract, bossed, Published(3, Block(2, 2, 6, {1.5, 1.5, 0}))),
                    closed = Cut(EBoolean::Subtract, bossed, Published(3, Block(2, 2, 2, {1.5, 1.5, 4.5})));
  const auto outside = [&](const TopologyPtr& body) {
    return std::vector{FaceAt(*body, 1, 2, 6), FaceAt(*body, 4, 2, 6), FaceAt(*body, 2, 1, 6), FaceAt(*body, 2, 4, 6),
                       FaceAt(*body, 2, 2, 7)};
  };
  TopologyPtr rest;
  EXPECT_EQ(RemoveFaces(7, *open, outside(open), rest).Code(), E_CavityBehind);
  ASSERT_TRUE(RemoveFaces(7, *closed, outside(closed), rest).IsOk());
  EXPECT_NEAR(Measured(rest).volume, 240, 1e-6);
  EXPECT_EQ(rest->Faces().size(), 6u);
}

TEST(RemoveFaces, FillsAPocketThatTouchesASide) {
  // The pocket has radius 1 about y = 1, so its wall touches the side at y = 0 in a line where the
  // body has no thickness. The first two picks lie on different parts of that wall, the third on
  // the floor.
  const TopologyPtr block = Published(1, Without(Block(10, 6, 4), Rod(1, 3, {5, 1, 3})));
  const EntityName pocket[] = {FaceAt(*block, 5.707, 0.293, 3.5), FaceAt(*block, 5, 2, 3.5), FaceAt(*block, 5, 1, 3)};
  TopologyPtr healed;
  ASSERT_TRUE(RemoveFaces(7, *block, pocket, healed).IsOk());
  EXPECT_NEAR(Measured(healed).volume, 240, 1e-6);
}

// The hole's faces hang on the body by those that go alone, and the kernel filled it with them.
TEST(RemoveFaces, KeepsABlindHoleThatEndsInWhatGoes) {
  // The blind hole stands at y = 2 with radius 0.5, the hole to be removed at y = 3 with radius 1.
  // They overlap, so the wall of the blind hole is cut open by what goes and must be made whole
  // again.
  const TopoDS_Shape flat = Without(Block(10, 6, 4), Rod(0.5, 10, {5, 2, 2}));
  const TopoDS_Shape tip = BRepPrimAPI_MakeCone(gp_Ax2({5, 2, 2}, -gp::DZ()), 0.5, 0, 0.5).Shape();
  const TopoDS_Shape hole = Rod(1, 10, {5, 3, -1}), mouth = Rod(2, 10, {5, 3, 3.5});
  const struct {
    const char* name;
    TopoDS_Shape left;  // without what goes
    std::vector<TopoDS_Shape> tools;
    std::vector<gp_Pnt> picks;
  } cases[] = {
      {"hole", flat, {hole}, {{5, 4, 1}}},
      {"hole with a mouth", flat, {hole, mouth}, {{5, 4, 1}, {5, 5, 3.8}, {5, 4.5, 3.5}}},
      {"beside a pointed hole", Without(flat, tip), {hole, mouth}, {{5, 4, 1}, {5, 5, 3.8}, {5, 4.5, 3.5}}},
      {"mouth", flat, {mouth}, {{5, 5, 3.8}, {5, 4.5, 3.5}}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopoDS_Shape bored = test.left;
    for (const TopoDS_Shape& tool : test.tools) bored = Without(bored, tool);
    // The second body never had the tools cut from it, so its volume is what healing must bring
    // back.
    const TopologyPtr body = Published(1, bored), left = Published(1, test.left);
    std::vector<EntityName> faces;
    for (const gp_Pnt& pick : test.picks) faces.push_back(FaceAt(*body, pick.X(), pick.Y(), pick.Z()));
    TopologyPtr healed;
    const HWxResult result = RemoveFaces(7, *body, faces, healed);
    EXPECT_TRUE(result.IsOk()) << result.Line();
    if (!result.IsOk()) continue;
    EXPECT_NEAR(Measured(healed).volume, Measured(left).volume, 1e-6);
    // Six sides, the wall of the blind hole and its floor or pointed end.
    EXPECT_EQ(healed->Faces().size(), 8u);
    EXPECT_EQ(CountLost(*body, *healed), faces.size()) << "the others keep their names";
    ExpectLinked(*healed);
  }
}

// Like the holes above, but the neighbour has two widths, 0.5 from z = 1 and 0.8 from z = 2.
// Filling it in silence would be worse than a refusal, so the code is checked as well.
TEST(RemoveFaces, RefusesToFillASteppedHoleBesideThem) {
  TopoDS_Shape bored = Block(10, 6, 4);
  for (const TopoDS_Shape& tool :
       {Rod(0.5, 10, {5, 2, 1}), Rod(0.8, 10, {5, 2, 2}), Rod(1, 10, {5, 3, -1}), Rod(2, 10, {5, 3, 3.5})}) {
    bored = Without(bored, tool);
  }
  const TopologyPtr body = Published(1, bored);
  const EntityName hole[] = {FaceAt(*body, 5, 4, 1), FaceAt(*body, 5, 5, 3.8), FaceAt(*body, 5, 4.5, 3.5)};
  TopologyPtr healed;
  EXPECT_EQ(RemoveFaces(7, *body, hole, healed).Code(), E_FillsCavity);
}

TEST(RemoveFaces, RefusesWhatCannotClose) {
  const TopologyPtr block = Published(1, Block(10, 6, 4)), round = Published(1, Rounded(Block(10, 6, 4), 0.5));
  TopologyPtr healed;
  // The four sides are parallel and never meet above the missing top.
  EXPECT_FALSE(RemoveFaces(7, *block, std::vector{FaceAt(*block, 5, 3, 4)}, healed).IsOk());
  EXPECT_FALSE(RemoveFaces(7, *round, std::vector{FaceAt(*round, 5, 3, 4)}, healed).IsOk());
  // No face of the block bears this name, and an unknown name is an error, not a face to pass
  // over.
  EXPECT_FALSE(RemoveFaces(7, *block, std::vector<EntityName>{12345}, healed).IsOk());
  // None of the refusals may have left a body in the result, which they all share.
  EXPECT_FALSE(healed);
  EXPECT_TRUE(remove_faces({}).IsOk());
}

// The sides are curved both ways and had to grow until they meet: the kernel took minutes, if it came back.
TEST(RemoveFaces, RefusesWhatMayNeverClose) {
  // A square whose sides swing out and in
  const auto outline = [](double z, double half) {
    BRepBuilderAPI_MakeWire wire;
    for (int side = 0; side < 4; ++side) {
      TColgp_Array1OfPnt points(1, 5);
      for (int i = 0; i < 5; ++i) {
        // The second and fourth of the five points leave the straight line by 0.4, one inwards and
        // one outwards. The ends stay on the corners, so each side, turned by a quarter, starts
        // where the last one ended.
        const gp_Pnt on(half * (i / 2. - 1), -half + (i % 2 ? 0.4 * (2 - i) : 0), z);
        points.SetValue(i + 1, on.Rotated(gp::OZ(), side * kPi / 2));
      }
      wire.Add(BRepBuilderAPI_MakeEdge(GeomAPI_PointsToBSpline(points).Curve()));
    }
    return wire.Wire();
  };
  for (const bool isCurvedUpwards : {false, true}) {
    BRepOffsetAPI_ThruSections loft(true, false, 1e-6);
    loft.AddWire(outline(0, 4));
    // Between two outlines the sides run straight upwards. The wider one in the middle bends them
    // in that direction as well.
    if (isCurvedUpwards) loft.AddWire(outline(2, 5));
    loft.AddWire(outline(5, 3.5));
    loft.Build();
    // Takes away all that lies beyond x = 2.5 above z = 3, which leaves a step with a floor and a
    // wall; these two are then to go.
    const TopologyPtr stepped = Published(1, Without(loft.Shape(), Block(9, 20, 9, {2.5, -10, 3})));
    const std::vector<EntityName> step{FaceAt(*stepped, 3, 0, 3), FaceAt(*stepped, 2.5, 0, 4)};
    TopologyPtr healed;
    // With sides straight upwards the step must be filled; with sides curved both ways a refusal
    // is the right answer.
    EXPECT_EQ(RemoveFaces(7, *stepped, step, healed).IsOk(), !isCurvedUpwards);
  }
}
