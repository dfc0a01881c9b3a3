/*
 * Cuts solids and sheets with planes and other bodies, and checks the parts by volume or area, by
 * the number of faces and by names. Split gives the parts before and behind the tool, SplitFaces
 * divides faces but leaves the body whole, and Trim drops the regions of a sheet in which given
 * points lie. In the tables a 0 stands for a tool that must be refused; the output then stays
 * null, and the remaining checks of that case are skipped.
 */
#include "zo/cut/Split.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>

#include "Made.h"
#include "Spring.h"
#include "zo/cut/Sheets.h"
#include "zo/offset/HollowOut.h"
#include "zo/stored/BodyShape.h"
#include "zo/surface/Stitch.h"

using namespace zox;

namespace {

// The box reaches 10 from the origin each way and so holds the bodies that these planes cut. The
// normal decides which part is the front: for {1, 0, 0} it is the one with the larger x.
TopologyPtr Plane(const WrgPoint3d& point, const WrgVector3d& normal) {
  TopologyPtr sheet;
  EXPECT_TRUE(PlaneSheet(20, point, normal, BBox({-10, -10, -10}, {10, 10, 10}), sheet).IsOk());
  return sheet;
}

}  // namespace

TEST(Split, MakesTwoBodies) {
  const TopologyPtr block = Published(1, Block(10, 6, 4)), rod = Published(1, Rod(2, 4));
  const TopologyPtr u = Published(1, Without(Block(10, 6, 4), Block(4, 8, 4, {3, -1, 1})));
  // A plane at x = 2 has 8 * 6 * 4 = 192 before it and 2 * 6 * 4 = 48 behind it. A solid tool has
  // its outside in front. Beside its axis the rod loses a segment of 4 * acos(0.75) - 1.5 *
  // sqrt(1.75), about 0.9066, times the height of 4. The two legs are 3 by 6 and rise 2 above the
  // plane, which makes 72; below it are the base of 60 and 36 of the legs.
  const struct {
    const char* name;
    TopologyPtr body, tool;
    double front, back;  // 0: refused
  } cases[] = {
      {"in the middle", block, Plane({5, 3, 2}, {1, 0, 0}), 120, 120},
      {"slanted", block, Plane({5, 3, 2}, {1, 2, 3}), 120, 120},
      {"at a third", block, Plane({2, 0, 0}, {1, 0, 0}), 192, 48},
      {"a rod beside its axis", rod, Plane({1.5, 0, 0}, {1, 0, 0}), 3.626487, 16 * kPi - 3.626487},
      {"a rod through its seam", rod, Plane({0, 0, 0}, {0, 1, 0}), 8 * kPi, 8 * kPi},
      {"by a solid", block, Published(2, Rod(1, 9, {5, 3, -1})), 240 - 4 * kPi, 4 * kPi},
      {"two legs", u, Plane({0, 0, 2}, {0, 0, 1}), 6 * 6 * 2, 10 * 6 + 36},
      {"past the body", block, Plane({-1, 0, 0}, {1, 0, 0}), 0, 0},
      {"ends inside", block, Published(2, BRepBuilderAPI_MakeFace(gp_Pln(), 2, 4, 2, 20).Shape()), 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr front, back;
    const HWxResult split = Split(7, *test.body, *test.tool, &front, &back);
    EXPECT_EQ(split.IsOk(), test.front > 0) << split.Source() << ' ' << split.Line();
    if (!front) continue;
    EXPECT_NEAR(Measured(front).volume, test.front, 1e-5);
    EXPECT_NEAR(Measured(back).volume, test.back, 1e-5);
    ExpectLinked(*front);
    // United again, the parts must give the body back. The faces made by the cut vanish and the
    // divided ones grow together, or there would be more faces than before.
    const TopologyPtr again = Cut(EBoolean::Unite, front, back);
    EXPECT_NEAR(Measured(again).volume, test.front + test.back, 1e-5);
    EXPECT_EQ(again->Faces().size(), test.body->Faces().size());
    EXPECT_EQ(CountLost(*test.body, *again), 0u);
  }
}

TEST(Split, FacesStayDivided) {
  const TopologyPtr block = Published(1, Block(10, 6, 4)), rod = Published(1, Rod(2, 4));
  const EntityName top = FaceAt(*block, 5, 3, 4);
  const TopologyPtr spring = Spring(0.5, 8), ring = Published(1, BRepPrimAPI_MakeTorus(5, 1).Solid());
  // The plane at x = 4 crosses 4 of the 6 faces of the block, which makes 10, or 7 if the top
  // alone may be divided. A plane through the axis halves the side and both ends of the rod: 6.
  // The spring has 3 sides in 4 pieces a turn over 8 turns, and 2 ends. The rod around the corner
  // of the block divides the top, the bottom and two sides: 10. A plane at z = 2 doesn't meet the
  // top, so there is nothing to divide.
  const struct {
    const char* name;
    TopologyPtr body;
    std::vector<EntityName> faces;
    TopologyPtr tool;
    std::size_t count;  // 0: refused
  } cases[] = {
      {"all", block, {}, Plane({4, 0, 0}, {1, 0, 0}), 10},
      {"the top", block, {top}, Plane({4, 0, 0}, {1, 0, 0}), 7},
      {"a rod", rod, {}, Plane({0, 0, 0}, {0, 1, 0}), 6},
      {"a spring", spring, {}, Plane({0, 0, 0}, {1, 0, 0}), 8 * 3 * 4 + 2},
      {"a spring where its half turns begin", spring, {}, Plane({0, 0, 0}, {0, 1, 0}), 0},
      {"by the skin of a solid", block, {}, Published(2, Rod(1, 9, {5, 3, -1})), 8},
      {"by a solid that stands on it", block, {}, Published(2, Block(3, 3, 3, {2, 1, 4})), 7},
      {"by a rod whose seam lies in a face", block, {}, Published(2, Rod(2, 4)), 10},
      {"the face of a ring", ring, {ring->Faces()[0].name}, Published(2, Block(3, 3, 9, {2, 1, -2})), 3},
      {"past the body", block, {}, Plane({11, 0, 0}, {1, 0, 0}), 0},
      {"another face", block, {top}, Plane({0, 0, 2}, {0, 0, 1}), 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr divided;
    const HWxResult split = SplitFaces(7, *test.body, test.faces, *test.tool, divided);
    EXPECT_EQ(split.IsOk(), test.count > 0) << split.Source() << ' ' << split.Line();
    if (!divided) continue;
    EXPECT_EQ(divided->Faces().size(), test.count);
    EXPECT_NEAR(Measured(divided).volume, Measured(test.body).volume, 1e-6);
    if (test.body == spring || test.body == ring) continue;
    // The hole goes through one piece at the top and one at the bottom and touches no dividing
    // line, so it adds its own wall and nothing else. If the cut merged faces of the same surface,
    // the count would drop.
    const TopologyPtr drilled = Cut(EBoolean::Subtract, divided, Published(3, Rod(0.3, 9, {1.2, 0.8, -1})));
    EXPECT_EQ(drilled->Faces().size(), test.count + 1) << "a later cut leaves them apart";
  }
}

TEST(Split, TrimsSheets) {
  const TopologyPtr flat = Published(1, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 10, 0, 6).Shape());
  const auto skin = [](const TopoDS_Shape& solid, int without) {  // its faces but some
    TopoDS_Shell shell;
    BRep_Builder builder;
    builder.MakeShell(shell);
    const TopologyPtr body = Published(1, solid);
    for (const TopoDS_Face& face : body->Kernel().faces) {
      const double height = MiddleOf(face).normal.Z();
      // With 1 the top is left out, whose normal points up, and with 2 the bottom as well. Upright
      // walls have a height of about 0 and stay.
      if (height < 0.5 && (without < 2 || height > -0.5)) builder.Add(shell, face);
    }
    return Published(1, shell);
  };
  const TopologyPtr box = skin(Block(10, 6, 4), 1), tube = skin(Rod(2, 4), 2);
  // The open box has a bottom of 60 and walls of 128. Beyond x = 4 there remain 36 of the bottom,
  // 24 of each long wall and the end wall of 24, which makes 108. The tube has an area of 16 *
  // kPi, and half of it stays.
  const struct {
    const char* name;
    TopologyPtr sheet, tool;
    WrgPoint3d gone;
    double area;  // 0: refused
  } cases[] = {
      {"right of a plane", flat, Plane({4, 0, 0}, {1, 0, 0}), {9, 1, 0}, 24},
      {"left of a plane", flat, Plane({4, 0, 0}, {1, 0, 0}), {1, 1, 0}, 36},
      {"a hole", flat, Published(2, Rod(1, 2, {5, 3, -1})), {5, 3, 0}, 60 - kPi},
      {"an open box", box, Plane({4, 0, 0}, {1, 0, 0}), {1, 1, 0}, 108},
      {"a tube through its seam", tube, Plane({0, 0, 0}, {0, 1, 0}), {0, 2, 1}, 8 * kPi},
      {"past the sheet", flat, Plane({-1, 0, 0}, {1, 0, 0}), {1, 1, 0}, 0},
      {"along an edge", box, Plane({0, 0, 0}, {1, 0, 0}), {1, 1, 0}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr trimmed;
    const SheetRegion gone{test.gone};
    const HWxResult trim = Trim(7, *test.sheet, *test.tool, {&gone, 1}, trimmed);
    EXPECT_EQ(trim.IsOk(), test.area > 0) << trim.Source() << ' ' << trim.Line();
    TopologyPtr front, back;  // a split keeps both parts
    const HWxResult split = Split(7, *test.sheet, *test.tool, &front, &back);
    EXPECT_EQ(split.IsOk(), test.area > 0) << split.Source() << ' ' << split.Line();
    if (!trimmed) continue;
    const double whole = Measured(test.sheet).area, inFront = Measured(front).area;
    EXPECT_NEAR(inFront + Measured(back).area, whole, 1e-6);
    // What Trim keeps can be the front or the back, so the distances from half the area are
    // compared. Of 60, with 24 kept and 36 in front, both are 6 away from 30.
    EXPECT_NEAR(std::abs(inFront - whole / 2), std::abs(test.area - whole / 2), 1e-6);
    EXPECT_NEAR(Measured(trimmed).area, test.area, 1e-6);
    ExpectLinked(*trimmed);
  }
}

// Edges keep their names, or a feature on an edge of a sheet would move to another one when the sheet is cut before it.
TEST(Split, LeavesEdgesOfSheetsTheirNames) {
  const TopologyPtr flat = Published(1, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 10, 0, 6).Shape());
  // Gives the name of the first edge within 1e-6 of the point, or 0 where the sheet has no edge,
  // as after it was cut away.
  const auto edgeAt = [](const TopologyPtr& sheet, const WrgPoint3d& at) -> EntityName {
    const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(gp_Pnt(at.x, at.y, at.z));
    for (std::size_t i = 0; i < sheet->Edges().size(); ++i) {
      if (BRepExtrema_DistShapeShape(point, sheet->Kernel().edges[i]).Value() < 1e-6) return sheet->Edges()[i].name;
    }
    return 0;
  };
  const std::vector<WrgPoint3d> middles{{0, 3, 0}, {5, 0, 0}, {10, 3, 0}, {5, 6, 0}};
  std::vector<EntityName> names;
  for (const WrgPoint3d& at : middles) names.push_back(edgeAt(flat, at));

  // Expects the names of what is left of the old edges, and a new one.
  const auto expectNames = [&](const TopologyPtr& cut, const WrgPoint3d& fresh) {
    ASSERT_TRUE(cut);
    for (std::size_t i = 0; i < middles.size(); ++i) {
      const EntityName name = edgeAt(cut, middles[i]);
      EXPECT_TRUE(name == names[i] || name == 0) << i;
    }
    EXPECT_EQ(std::ranges::count(names, edgeAt(cut, fresh)), 0) << "a new edge has the name of another";
  };
  const WrgPoint3d centre(5, 3, 0);
  for (std::size_t i = 0; i < middles.size(); ++i) {
    SCOPED_TRACE(i);
    const WrgVector3d out = middles[i] - centre;
    // For the edge at x = 0, out is {-5, 0, 0}, so the first cut lies at x = 2 and the second at x
    // = 3. The second trim removes the strip between them, and a point on the edge of the first
    // cut is enough to tell which part that is.
    const WrgPoint3d first = centre + out * 0.6, second = centre + out * 0.4;
    const SheetRegion gone{middles[i]}, goneThen{first};
    TopologyPtr trimmed, again, front, back, stitched;
    ASSERT_TRUE(Trim(7, *flat, *Plane(first, out), {&gone, 1}, trimmed).IsOk());
    expectNames(trimmed, first);
    EXPECT_EQ(trimmed->Find(EntityKind::Edge, names[i]), kNoIndex);
    ASSERT_TRUE(Trim(8, *trimmed, *Plane(second, out), {&goneThen, 1}, again).IsOk());
    expectNames(again, second);
    // The second cut has another feature name, 8 and not 7, and its edge must not inherit the name
    // of the one it replaces.
    EXPECT_NE(edgeAt(again, second), edgeAt(trimmed, first));
    ASSERT_TRUE(Split(7, *flat, *Plane(first, out), &front, &back).IsOk());
    expectNames(front, first);
    expectNames(back, first);

    // This sheet lies 9 above the other, far beyond the tolerance of 0.01, so no edges are joined
    // and the names have to come through unchanged.
    const TopologyPtr other = Published(2, BRepBuilderAPI_MakeFace(gp_Pln({0, 0, 9}, {0, 0, 1}), 0, 9, 0, 9).Shape());
    ASSERT_TRUE(Stitch(9, std::vector{other, trimmed}, 0.01, true, stitched).IsOk());
    expectNames(stitched, first);
    EXPECT_EQ(edgeAt(stitched, first), edgeAt(trimmed, first));
    std::vector<std::byte> block;
    std::vector<BodyShape> read{BodyShape(again)};
    // The order matters: the vector is written first and then serves as the target of the reading.
    ASSERT_TRUE(WriteBodies(read, block).IsOk() && ReadBodies(block, read).IsOk());
    expectNames(read.front().Get(), second);
    EXPECT_EQ(edgeAt(read.front().Get(), second), edgeAt(again, second));
  }
}

TEST(Split, FindsThePartOfASheetAgainWhenTheToolHasMoved) {
  const TopologyPtr flat = Published(1, BRepBuilderAPI_MakeFace(gp_Pln(), 0, 10, 0, 6).Shape());
  const SheetRegion right{{7, 1, 0}};
  DividedSheet divided;
  ASSERT_TRUE(DivideSheet(7, *flat, *Plane({4, 0, 0}, {1, 0, 0}), {&right, 1}, divided).IsOk());
  ASSERT_EQ(divided.faces.size(), 2u);
  ASSERT_EQ(divided.chosen.size(), 1u);
  EXPECT_NE(divided.faces[0].part, divided.faces[1].part);
  const bool isSecond = divided.faces[1].part == divided.chosen[0];
  // The point at x = 7 lies before the plane at x = 4 but behind the one at x = 9. The side kept
  // from the first division decides: the piece in front, 1 by 6, goes and 54 remain. By the point
  // alone, the large piece would go and 6 remain.
  const SheetRegion chosen{right.point, divided.faces[isSecond].side};
  EXPECT_EQ(chosen.side, ESide::Front);
  TopologyPtr trimmed;
  ASSERT_TRUE(Trim(7, *flat, *Plane({9, 0, 0}, {1, 0, 0}), {&chosen, 1}, trimmed).IsOk());
  EXPECT_NEAR(Measured(trimmed).area, 54, 1e-6);
}

// The kernel turned the pieces of a shell inside out as soon as another solid belonged to the body.
TEST(Split, KeepsWallsTheRightWayRoundBesideAnotherSolid) {
  const TopologyPtr rod = Published(1, Rounded(Rod(2, 2), 0.2));
  const EntityName top = FaceAt(*rod, 0.1, 0.1, 2);
  TopologyPtr cup, front, back;
  ASSERT_TRUE(HollowOut(2, *rod, {&top, 1}, 0.2, {}, EWallSide::Outside, cup).IsOk());
  // The block hovers over the opening of the cup without touching it, so the body has two separate
  // solids, and the volume grows by exactly 1.
  const TopologyPtr both = Cut(EBoolean::Unite, cup, Published(3, Block(1, 1, 1, {-0.5, -0.5, 2})));
  ASSERT_TRUE(Split(8, *both, *Plane({0, 0, 1}, WrgVector3d::kZAxis), &front, &back).IsOk());
  EXPECT_NEAR(Measured(front).volume + Measured(back).volume, Measured(cup).volume + 1, 1e-6);
  // The kernel gives a solid that is turned inside out a negative volume.
  EXPECT_GT(Measured(back).volume, 0);
}
