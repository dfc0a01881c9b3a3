/*
 * Fills holes and open borders with patches and compares heights, areas and error codes with known
 * values. A test makes a body, collects border edges from it, each with the face to go on from and
 * the way to do so, and hands them to Patch. The result is then probed with a vertical line,
 * measured, or stitched to the body it came from. Several tests repeat the same case at other
 * sizes, where results must scale along.
 */
#include "zo/patch/Patch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Standard_Version.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TopoDS.hxx>
#include <cmath>
#include <functional>

#include "Made.h"
#include "zo/cut/Sheets.h"
#include "zo/surface/Stitch.h"
#include "zo/wires/Wires.h"

using namespace zox;
using EWay = PatchEdge::EWay;

namespace {
// A sheet of 10 × 6 that is bulged to a height of 1 in its middle
TopologyPtr Bulged() {
  TColgp_Array2OfPnt points(1, 21, 1, 21);
  for (int i = 0; i <= 20; ++i) {
    for (int j = 0; j <= 20; ++j) {
      // Both sines are 0 at the ends, so the border lies flat at height 0, and i = j = 10 gives
      // the top at (5, 3, 1).
      points.SetValue(i + 1, j + 1, {i * 0.5, j * 0.3, std::sin(kPi * i / 20) * std::sin(kPi * j / 20)});
    }
  }
  const Handle(Geom_BSplineSurface) surface = GeomAPI_PointsToBSplineSurface(points, 3, 8, GeomAbs_C2, 1e-5).Surface();
  return Published(1, BRepBuilderAPI_MakeFace(surface, 1e-7).Face());
}

// The free edges of which `where` accepts the middle
using Where = std::function<bool(const gp_Pnt&)>;
PatchBoundary Rim(const TopologyPtr& body, const Where& where, EWay way = EWay::Contact, double weight = 0) {
  PatchBoundary rim;
  for (std::uint32_t i = 0; i < body->Edges().size(); ++i) {
    const Coedge& coedge = body->Coedges()[body->Edges()[i].coedge];
    const BRepAdaptor_Curve curve(body->Kernel().edges[i]);
    // This is the middle of the parameter range. For a full circle it is the point opposite the
    // start, which still tells a hole's rim from the outer border.
    const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    // A coedge without a partner belongs to an edge with a face on one side only. That face is the
    // one the patch has to go on from.
    if (coedge.partner == kNoIndex && where(middle))
      rim.push_back({body, i, body->Links()->FaceOf(coedge), way, weight});
  }
  return rim;
}
// The height is taken from the point itself, so the distance is purely horizontal. The limit of
// 2.2 takes in rims of radius 1 to 2 and the square hole, whose edge middles are 1.5 away, but not
// the outer border, which is at least 3 away.
bool IsInHole(const gp_Pnt& at) { return at.Distance({5, 3, at.Z()}) < 2.2; }
// The tubes are 4 high, so this accepts the upper rim and leaves out the lower one at height 0.
bool IsOnTop(const gp_Pnt& at) { return at.Z() > 3.99; }

TopologyPtr FaceOf(const TopologyPtr& body, double x, double y, double z) {
  TopologyPtr sheet;
  EXPECT_TRUE(FaceSheet(1, *body, body->Find(EntityKind::Face, FaceAt(*body, x, y, z)), sheet).IsOk());
  return sheet;
}

double HeightAt(const TopologyPtr& sheet, double x, double y) {
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(gp_Pnt(x, y, -50), gp_Pnt(x, y, 50));
  const BRepExtrema_DistShapeShape nearest(line, sheet->Kernel().shape);
  // If the line misses the sheet, the value is one that no expected height comes near, so a gap in
  // the patch fails the comparison.
  return nearest.Value() < 1e-4 ? nearest.PointOnShape1(1).Z() : -99;
}

TopologyPtr Arc(const WrgPoint3d& from, const WrgPoint3d& over, const WrgPoint3d& to) {
  SpaceCurve curve;
  curve.kind = SpaceCurve::Kind::Spline;
  curve.points = {from, over, to};
  TopologyPtr wire;
  EXPECT_TRUE(MakeWire(4, {&curve, 1}, wire).IsOk());
  return wire;
}
}  // namespace

TEST(Patch, GoesOnWithTheFacesAround) {
  const TopologyPtr sheet = Bulged(), rod = Published(2, Rod(1.5, 9, {5, 3, -4})),
                    bar = Published(3, Block(3, 3, 9, {3.5, 1.5, -4}));
  const TopologyPtr round = Cut(EBoolean::Subtract, sheet, rod), square = Cut(EBoolean::Subtract, sheet, bar),
                    tube = FaceOf(Published(1, Rod(2, 4)), 2, 0, 2), wide = FaceOf(Published(1, Rod(20, 4)), 20, 0, 2);
  // With mere contact the round hole gets 0.801, between the lowest point of its rim, 0.707 at (5,
  // 4.5), and the highest, 0.891 at (6.5, 3). Going on tangentially brings back nearly the former
  // height of 1. Domes grow with their rim: radius 2 rises by 1.523 above 4, and radius 20 by ten
  // times that, to 19.23.
  const struct {
    const char* name;
    const TopologyPtr& body;
    EWay way;
    double weight, tension, height;  // in the middle
  } cases[] = {
      {"a round hole", round, EWay::Contact, 0, 0, 0.801},
      {"tangent", round, EWay::Tangent, 0, 0, 0.990},
      {"heavier", round, EWay::Tangent, 1, 0, 1.065},
      {"without tension", round, EWay::Tangent, 1, -1, 0.990},
      {"smooth", round, EWay::Smooth, 0.5, 0, 1.001},
      {"a square hole", square, EWay::Contact, 0, 0, 0.926},
      {"tangent", square, EWay::Tangent, 0, 0, 1.001},
      {"smooth", square, EWay::Smooth, 0.5, 0, 1.000},
      {"a tube", tube, EWay::Contact, 0, 0, 4},
      {"out of a tube", tube, EWay::Tangent, 0, 0, 5.523},
      {"farther", tube, EWay::Tangent, 1, 0, 7.175},
      {"out of a wide one", wide, EWay::Tangent, 0, 0, 19.23},
  };
  const double exact = OCC_VERSION_HEX < 0x070800 ? 2e-3 : 2e-2;  // later kernels fill with slightly flatter surfaces
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // The body decides here and not the name, since some names occur twice in the table.
    const bool isTube = test.body == tube || test.body == wide;
    const PatchBoundary rim = Rim(test.body, isTube ? Where(IsOnTop) : Where(IsInHole), test.way, test.weight);
    TopologyPtr patch, joined;
    ASSERT_TRUE(Patch(5, {&rim, 1}, {.tension = test.tension}, patch).IsOk());
    EXPECT_NEAR(HeightAt(patch, isTube ? 0 : 5, isTube ? 0 : 3), test.height, exact);
    if (isTube) {
      // The whole patch has to stay between the rim and the height in its middle, so it neither
      // dips into the tube nor bulges higher elsewhere.
      EXPECT_NEAR(BoxOf(*patch).Min().z, 4, 1e-4);
      EXPECT_NEAR(BoxOf(*patch).Max().z, test.height, exact);
    }
    const TopologyPtr both[] = {test.body, patch};
    // The patch and its body become one lump only if their borders meet within 1e-3.
    ASSERT_TRUE(Stitch(6, both, 1e-3, false, joined).IsOk());
    EXPECT_EQ(joined->Lumps().size(), 1u);
  }
}

TEST(Patch, FollowsRails) {
  const TopologyPtr holed = Cut(EBoolean::Subtract, Bulged(), Published(3, Block(3, 3, 9, {3.5, 1.5, -4})));
  // The rails start and end in the middle of two sides of the hole. There x is halfway, which
  // gives a sine of 1, and y is a quarter or three quarters of the width, which gives sin(π / 4) =
  // 0.707.
  const double rim = std::sin(kPi / 4);
  const TopologyPtr over = Arc({5, 1.5, rim}, {5, 3, 1.4}, {5, 4.5, rim}),
                    beside = Arc({5, 1.5, rim + 0.01}, {5, 3, 1.4}, {5, 4.5, rim});
  const struct {
    const char* name;
    EWay way;
    PatchForm form;
    std::uint32_t code;
  } cases[] = {
      {"a curve", EWay::Contact, {.rails = {over}}, 0},
      {"points", EWay::Tangent, {.points = {{5, 3, 1.4}}}, 0},
      {"ends beside the border", EWay::Contact, {.rails = {beside}}, E_PatchRail},
      {"leaves the faces with a bend", EWay::Tangent, {.rails = {over}}, E_PatchRail},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const PatchBoundary border = Rim(holed, IsInHole, test.way);
    TopologyPtr patch;
    const HWxResult made = Patch(5, {&border, 1}, test.form, patch);
    ASSERT_EQ(made.Code(), test.code);
    // A refused patch leaves nothing to measure.
    if (!made.IsOk()) continue;
    EXPECT_NEAR(HeightAt(patch, 5, 3), 1.4, 1e-3);
  }
}

// Four lines of which one corner is raised, one of them also in two pieces; without and with a point to pass
TEST(Patch, IsTheSameAtAnySizeAndForAnyDivision) {
  for (const double size : {1., 100.}) {
    const auto at = [size](double x, double y, double z) { return WrgPoint3d(x * size, y * size, z * size); };
    for (const bool isDivided : {false, true}) {
      std::vector<WrgPoint3d> corners{at(0, 0, 0), at(1, 0, 0), at(1, 0.6, 0), at(0, 0.6, 0.3)};
      // The added point lies on the first line, so the outline stays the same and merely has five
      // edges instead of four.
      if (isDivided) corners.insert(corners.begin() + 1, at(0.2, 0, 0));
      std::vector<SpaceCurve> lines(corners.size());
      for (std::size_t i = 0; i < corners.size(); ++i)
        lines[i].points = {corners[i], corners[(i + 1) % corners.size()]};
      TopologyPtr wire;
      ASSERT_TRUE(MakeWire(4, lines, wire).IsOk());
      PatchBoundary border;
      // A wire has no faces to go on from, so the other members of the border edge keep their
      // defaults.
      for (std::uint32_t i = 0; i < wire->Edges().size(); ++i) border.push_back({wire, i});
      // Without a point the middle comes out near 0.075, the mean height of the four corners.
      for (const double height : {0.0729, 0.2}) {  // by itself, and as the point asks
        PatchForm form;
        if (height == 0.2) form.points = {at(0.5, 0.3, height)};
        TopologyPtr patch;
        ASSERT_TRUE(Patch(5, {&border, 1}, form, patch).IsOk());
        EXPECT_NEAR(HeightAt(patch, 0.5 * size, 0.3 * size) / size, height, 2e-4);
        for (const TopoDS_Shape& edge : patch->Kernel().edges) {
          // The limit grows with the size, so at 100 it is 6e-3. It shows that edges aren't simply
          // made tolerant until they fit.
          EXPECT_LT(BRep_Tool::Tolerance(TopoDS::Edge(edge)), 6e-5 * size);
        }
      }
    }
  }
}

// In place of a fillet of radius 1, whose middle is 0.414 off the edge
TEST(Patch, TakesThePlaceOfARoundedEdgeAtAnySize) {
  // The rounded face itself would have an area of π / 2 times the length, 15.708 for 10 and 3.142
  // for 2. A tangent patch without weight comes close to that, while a heavier or smooth one
  // bulges farther out.
  const struct {
    double length;
    EWay way;
    double weight, area;
  } cases[] = {
      {10, EWay::Tangent, 0, 15.751}, {10, EWay::Tangent, 1, 16.451}, {10, EWay::Smooth, 0, 16.717},
      {2, EWay::Tangent, 0, 3.147},   {20, EWay::Smooth, 1, 36.193},
  };
  for (const auto& test : cases) {
    for (const double size : {0.01, 1., 100.}) {
      SCOPED_TRACE(testing::Message() << test.length << ' ' << test.area << ' ' << size);
      const TopoDS_Shape block = Block(test.length * size, 6 * size, 4 * size);
      BRepFilletAPI_MakeFillet fillet(block);
      const gp_Pnt middle(test.length / 2 * size, 0, 0);
      for (TopExp_Explorer edge(block, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
        const bool isThere = line.Value(line.LastParameter() / 2).Distance(middle) < 1e-3 * size;
        // The explorer comes to an edge once for each face that has it, so the second visit must
        // not add the fillet again.
        if (isThere && fillet.NbContours() == 0) fillet.Add(size, TopoDS::Edge(edge.Current()));
      }
      const TopologyPtr body = Published(1, fillet.Shape());
      // The point lies where the sharp edge was. The rounded face is 0.414 radii away from it, and
      // the flat faces at least a full radius.
      const std::uint32_t gone = body->Find(EntityKind::Face, FaceAt(*body, middle.X(), 0, 0));
      PatchBoundary rim;
      for (std::uint32_t i = 0; i < body->Edges().size(); ++i) {
        const Coedge& coedge = body->Coedges()[body->Edges()[i].coedge];
        const std::uint32_t one = body->Links()->FaceOf(coedge),
                            other = body->Links()->FaceOf(body->Coedges()[coedge.partner]);
        // The body is closed, so each edge has a face on both sides. Those beside the rounded face
        // form the rim, and the patch goes on from the face across the edge, not from the one it
        // replaces.
        if (one != gone && other != gone) continue;
        const bool isLong = BRepAdaptor_Curve(body->Kernel().edges[i]).GetType() == GeomAbs_Line;
        // The rounded face ends in an arc at either end of the block. The end faces stand square
        // to it, so the patch can only touch them there.
        rim.push_back({body, i, one == gone ? other : one, isLong ? test.way : EWay::Contact, test.weight});
      }
      TopologyPtr patch;
      ASSERT_TRUE(Patch(5, {&rim, 1}, {}, patch).IsOk());
      // Areas grow with the square of the size, so dividing by it makes one expected value fit all
      // three sizes.
      EXPECT_NEAR(Measured(patch).area / (size * size), test.area, 2e-3);
    }
  }
}

TEST(Patch, TakesEdgesThatEncloseSomething) {
  const TopologyPtr block = Published(1, Block(10, 6, 4)), top = FaceOf(block, 5, 3, 4), wall = FaceOf(block, 5, 0, 2),
                    holed = Cut(EBoolean::Subtract, top, Published(2, Rod(1, 9, {5, 3, 0})));
  const auto all = [](const gp_Pnt&) { return true; };
  PatchBoundary open = Rim(top, all), mixed = Rim(top, all), none, sharp;
  open.pop_back();
  // Edges 0, 1, 2, 3 become 2, 3, 0, 1 and after the swap 3, 2, 0, 1, so neighbours in the list no
  // longer all meet.
  std::ranges::rotate(mixed, mixed.begin() + 2);
  std::swap(mixed[0], mixed[1]);
  for (std::uint32_t i = 0; i < block->Edges().size(); ++i) {
    const Coedge& coedge = block->Coedges()[block->Edges()[i].coedge];
    const std::uint32_t high = block->Find(EntityKind::Face, FaceAt(*block, 5, 3, 4));
    const std::uint32_t one = block->Links()->FaceOf(coedge),
                        other = block->Links()->FaceOf(block->Coedges()[coedge.partner]);
    // The patch would have to leave the upright walls tangentially. At a corner two level edges
    // meet, which already fix a level tangent plane, so no surface can do both.
    if (one == high || other == high) sharp.push_back({block, i, one == high ? other : one, EWay::Tangent});
  }
  const struct {
    const char* name;
    PatchBoundary border;
    bool closesGaps;
    double area;  // 0: refused
    std::uint32_t code;
  } cases[] = {
      {"in any order", mixed, false, 60, 0},    {"with a hole", Rim(holed, all), false, 60 - kPi, 0},
      {"open", open, false, 0, E_PatchOpen},    {"closed with a line", open, true, 60, 0},
      {"nothing", none, false, 0, E_PatchOpen}, {"corners that leave no way", sharp, false, 0, E_PatchCorner},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr patch;
    EXPECT_EQ(Patch(5, {&test.border, 1}, {.closesGaps = test.closesGaps}, patch).Code(), test.code);
    if (test.area > 0) {
      EXPECT_NEAR(Measured(patch).area, test.area, 1e-6);
    }
  }
  // The name doesn't depend on the order, but on the edges.
  const PatchBoundary boundaries[] = {Rim(top, all), Rim(wall, all)};
  TopologyPtr one, two;
  ASSERT_TRUE(Patch(5, {&mixed, 1}, {}, one).IsOk());
  ASSERT_TRUE(Patch(5, boundaries, {}, two).IsOk());
  // Each border encloses an area of its own here, so two faces arise, unlike a border that lies
  // within another.
  EXPECT_EQ(two->Faces().size(), 2u);
  EXPECT_NE(two->Find(EntityKind::Face, one->Faces().front().name), kNoIndex);
}

// The patch fills a gap round a disc in a flat sheet, and also goes on with both. Over a bent sheet two patches would
// lie on each other.
TEST(Patch, HasAHoleRoundAnIsland) {
  const TopologyPtr sheet = FaceOf(Published(1, Block(10, 6, 4)), 5, 3, 4);
  const TopologyPtr holed = Cut(EBoolean::Subtract, sheet, Published(2, Rod(2, 9, {5, 3, 0}))),
                    island = Cut(EBoolean::Intersect, sheet, Published(3, Rod(1, 9, {5, 3, 0})));
  for (const EWay way : {EWay::Contact, EWay::Tangent, EWay::Smooth}) {
    // One limit serves both rims: the hole has radius 2 and the disc radius 1, and the outer
    // border of the sheet is too far away.
    const PatchBoundary rims[] = {Rim(holed, IsInHole, way, 1), Rim(island, IsInHole, way, 1)};
    TopologyPtr patch;
    ASSERT_TRUE(Patch(5, rims, {}, patch).IsOk());
    EXPECT_EQ(patch->Faces().size(), 1u);
    // In a flat sheet the way makes no difference: the ring has 4π - π = 3π in any case.
    EXPECT_NEAR(Measured(patch).area, 3 * kPi, 1e-6);
  }
  const TopologyPtr bulged = Bulged();
  const PatchBoundary bent[] = {Rim(Cut(EBoolean::Subtract, bulged, Published(2, Rod(2, 9, {5, 3, -4}))), IsInHole),
                                Rim(Cut(EBoolean::Intersect, bulged, Published(3, Rod(1, 9, {5, 3, -4}))), IsInHole)};
  TopologyPtr none;
  EXPECT_EQ(Patch(5, bent, {}, none).Code(), E_PatchShape);
}
