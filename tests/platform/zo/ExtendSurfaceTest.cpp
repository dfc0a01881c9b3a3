/*
 * Tests ExtendSurface, which lets a sheet grow over chosen free edges by a distance or up to a
 * goal. The helpers build a sheet as a polygon, as one face of a solid or as a spline, and name
 * the edges to extend by points near them. Results are judged by their area, their number of faces
 * and shells, and by whether the names of the old sheet are still there. An extension that cannot
 * be made must be refused and leave no result.
 */
#include "zo/surface/ExtendSurface.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TColgp_Array2OfPnt.hxx>

#include <cmath>

#include "Made.h"
#include "zo/cut/Sheets.h"

using namespace zox;

namespace {

// The corners go round in order and must lie in one plane; the last is joined to the first by
// Close.
TopologyPtr Polygon(const std::vector<gp_Pnt>& corners) {
  BRepBuilderAPI_MakePolygon outline;
  for (const gp_Pnt& corner : corners) outline.Add(corner);
  outline.Close();
  return Published(1, BRepBuilderAPI_MakeFace(outline.Wire(), true).Face());
}

// The face of a solid next to the point, by itself
TopologyPtr FaceOf(const TopoDS_Shape& solid, const gp_Pnt& at) {
  const TopologyPtr body = Published(1, solid);
  TopologyPtr sheet;
  // The point only has to pick the face; FaceSheet then takes that face out of the body as a
  // sheet.
  EXPECT_TRUE(FaceSheet(1, *body, body->Find(EntityKind::Face, FaceAt(*body, at.X(), at.Y(), at.Z())), sheet).IsOk());
  return sheet;
}

// The edges nearest to the points
std::vector<EntityName> EdgesAt(const Topology& body, const std::vector<gp_Pnt>& points) {
  std::vector<EntityName> edges;
  for (const gp_Pnt& point : points) {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    // Compares true distances to the edges, so a point need not lie on one. On a tie the earlier
    // edge wins, so points should be clearly nearer to one edge, such as its middle.
    const auto nearest = std::ranges::min_element(body.Kernel().edges, {}, [&](const TopoDS_Edge& edge) {
      return BRepExtrema_DistShapeShape(vertex, edge).Value();
    });
    // The kernel's edges and the named edges are in the same order, so a position in one list is
    // valid in the other. An edge near two of the points is listed twice.
    edges.push_back(body.Edges()[nearest - body.Kernel().edges.begin()].name);
  }
  return edges;
}

// A sheet with z = (x² + y²) / 20 over 10 × 6
TopologyPtr Bowl() {
  // The array counts from 1, the coordinates from 0, hence the + 1 below: 11 × 7 points at a
  // spacing of 1.
  TColgp_Array2OfPnt points(1, 11, 1, 7);
  for (int x = 0; x <= 10; ++x) {
    for (int y = 0; y <= 6; ++y) points.SetValue(x + 1, y + 1, gp_Pnt(x, y, (x * x + y * y) / 20.));
  }
  const GeomAPI_PointsToBSplineSurface surface(points, 3, 8, GeomAbs_C2, 1e-6);
  return Published(1, BRepBuilderAPI_MakeFace(surface.Surface(), 1e-7).Face());
}

TopologyPtr SlantedPlane(const WrgPoint3d& point, const WrgVector3d& normal) {
  TopologyPtr plane;
  // The box bounds the plane, which would have no end otherwise; 50 each way is far more than the
  // sheets here need.
  EXPECT_TRUE(PlaneSheet(8, point, normal, BBox({-50, -50, -50}, {50, 50, 50}), plane).IsOk());
  return plane;
}

}  // namespace

TEST(ExtendSurface, GrowsOverFreeEdges) {
  const TopologyPtr sheet = Polygon({{0, 0, 0}, {10, 0, 0}, {10, 6, 0}, {0, 6, 0}});
  const TopologyPtr trapezoid = Polygon({{0, 0, 0}, {10, 0, 0}, {8, 4, 0}, {2, 4, 0}});
  // The legs are 3 wide with a gap of 4 between x = 3 and x = 7. One leg may grow by 2 but not by
  // 5, and two legs that grow by 2.5 each would overlap by 1.
  const TopologyPtr fork =
      Polygon({{0, 0, 0}, {10, 0, 0}, {10, 6, 0}, {7, 6, 0}, {7, 2, 0}, {3, 2, 0}, {3, 6, 0}, {0, 6, 0}});  // two legs
  const TopologyPtr tube = FaceOf(Rod(2, 4), {0, 2, 2}), disc = FaceOf(Rod(2, 4), {0, 0, 4});
  // The block takes off all with y below 0, which leaves half of the tube with two straight edges
  // at x = 2 and x = -2.
  const TopologyPtr half = FaceOf(Without(Rod(2, 4), Block(9, 9, 9, {-5, -9, -1})), {0, 2, 2});
  const TopologyPtr funnel = FaceOf(BRepPrimAPI_MakeCone(3, 1, 4).Solid(), {0, 2, 2});
  const TopologyPtr cap = FaceOf(Without(BRepPrimAPI_MakeSphere(5), Block(12, 12, 12, {-6, -6, -12})), {0, 0, 5});
  const TopologyPtr box = Published(1, Block(10, 6, 4));
  // Length of the cone's side: the radius falls by 2 over a height of 4, so √(2² + 4²) = √20. The
  // way from the small end to the tip is half of that, about 2.24, so growing by 3 goes past it.
  const double s = std::sqrt(20.);
  // Areas are worked out by hand. The trapezoid has 32; going on by 1 along its slanted sides
  // narrows the top from 6 to 5 and adds 5.5, while going on square to the edge adds 6. The
  // missing half of the tube is 2π, about 6.28, long, so 2 × 3.2 from both sides would meet. On
  // the sphere 5π/6 is an angle of 30°, a zone of height 2.5 and area 25π on top of the half
  // sphere's 50π.
  const struct {
    const char* name;
    TopologyPtr sheet;
    std::vector<gp_Pnt> edges;
    Extension how;
    double area;  // 0: refused
    // More than one where the new part stays a face of its own beside the old one.
    std::size_t faces = 1;
  } cases[] = {
      {"a short side", sheet, {{0, 3, 0}}, {2}, 72},
      {"two sides that meet", sheet, {{0, 3, 0}, {5, 0, 0}}, {2}, 96},
      {"all four", sheet, {{0, 3, 0}, {5, 0, 0}, {10, 3, 0}, {5, 6, 0}}, {2}, 140},
      {"between slanted edges", trapezoid, {{5, 4, 0}}, {1}, 37.5},
      {"square to its edge", trapezoid, {{5, 4, 0}}, {.distance = 1, .followsEdges = false}, 38},
      {"an edge picked twice", sheet, {{0, 3, 0}, {0, 3, 0}}, {2}, 72},
      {"a leg", fork, {{3, 4, 0}}, {2}, 52},
      {"a leg into the other one", fork, {{3, 4, 0}}, {5}, 0},
      {"both legs, which cross", fork, {{3, 4, 0}, {7, 4, 0}}, {2.5}, 0},
      {"a disc", disc, {{2, 0, 4}}, {1}, 9 * kPi},
      {"a tube", tube, {{2, 0, 4}}, {1}, 20 * kPi},
      {"a cone", funnel, {{3, 0, 0}}, {1}, 4 * kPi * s + kPi * (6 + 2 / s)},
      {"a cone past its tip", funnel, {{1, 0, 4}}, {3}, 0},
      {"round half a tube", half, {{2, 0, 2}}, {1}, 8 * kPi + 4},
      {"the side and an end of it", half, {{2, 0, 2}, {0, 2, 4}}, {1}, (2 * kPi + 1) * 5},
      {"both sides, which would meet", half, {{2, 0, 2}, {-2, 0, 2}}, {3.2}, 0},
      {"too far round", half, {{2, 0, 2}}, {7}, 0},
      {"a part of a sphere", cap, {{5, 0, 0}}, {5 * kPi / 6}, 50 * kPi * 1.5, 2},
      {"past the pole", cap, {{5, 0, 0}}, {8}, 0},
      {"up to a slanted plane", tube, {{2, 0, 4}}, {.goal = SlantedPlane({0, 0, 6}, {-0.3, 0, 1})}, 24 * kPi},
      {"up to a plane that it misses", tube, {{2, 0, 4}}, {.goal = SlantedPlane({9, 0, 0}, {1, 0, 0})}, 0},
      {"up to a body", sheet, {{10, 3, 0}}, {.goal = Published(2, Block(2, 8, 2, {13, -1, -1}))}, 78},
      {"past the side of a body", sheet, {{10, 3, 0}}, {.goal = Published(2, Block(2, 8, 2, {13, 3, -1}))}, 0},
      {"a closed edge", box, {{0, 0, 2}}, {1}, 0},
      {"by nothing", sheet, {{0, 3, 0}}, {0}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr extended;
    const HWxResult done = ExtendSurface(7, *test.sheet, EdgesAt(*test.sheet, test.edges), test.how, extended);
    EXPECT_EQ(done.IsOk(), test.area > 0) << done.Source() << ' ' << done.Line();
    // Refused cases end here, as they leave no sheet to measure.
    if (!extended) continue;
    EXPECT_NEAR(Measured(extended).area, test.area, 1e-5);
    EXPECT_EQ(extended->Faces().size(), test.faces);
    // No name of the old sheet may be lost, whichever edges grew.
    EXPECT_EQ(CountLost(*test.sheet, *extended), 0u);
    ExpectLinked(*extended);
  }
}

// Edges keep their names, or a later feature would work on another edge when this one is suppressed.
TEST(ExtendSurface, LeavesAllEdgesTheirNames) {
  const TopologyPtr sheet = Polygon({{0, 0, 0}, {10, 0, 0}, {10, 6, 0}, {0, 6, 0}});
  const std::vector<gp_Pnt> middles{{0, 3, 0}, {5, 0, 0}, {10, 3, 0}, {5, 6, 0}},
      after{{-1, 3, 0}, {5, -1, 0}, {11, 3, 0}, {5, 7, 0}};
  const std::vector<EntityName> edges = EdgesAt(*sheet, middles);
  for (std::size_t i = 0; i < 4; ++i) {
    SCOPED_TRACE(i);
    TopologyPtr extended;
    // Only edge i grows, by 1, so only its middle moves outward. The other three middles still lie
    // on their edges, which have merely become longer or stayed as they were.
    ASSERT_TRUE(ExtendSurface(7, *sheet, {&edges[i], 1}, {1}, extended).IsOk());
    std::vector<gp_Pnt> now = middles;
    now[i] = after[i];
    // Compares in order: the edge found at each place must bear the name that it had before.
    EXPECT_EQ(EdgesAt(*extended, now), edges);
  }
}

TEST(ExtendSurface, FollowsASplineSurface) {
  const TopologyPtr bowl = Bowl();
  TopologyPtr extended;
  // The height belongs to the point on the bowl: (10² + 3²) / 20 = 5.45.
  const HWxResult done = ExtendSurface(7, *bowl, EdgesAt(*bowl, {{10, 3, 5.45}}), {1}, extended);
  ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
  ASSERT_EQ(extended->Faces().size(), 2u);
  EXPECT_EQ(extended->Shells().size(), 1u);
  EXPECT_EQ(CountLost(*bowl, *extended), 0u);
  // The new part bends on: a straight strip would lie 3e-3 lower in its middle.
  const auto isNew = [&](const Face& face) { return bowl->Find(EntityKind::Face, face.name) == kNoIndex; };
  // The new face is the one whose name the bowl does not know. Its position also serves for the
  // kernel's faces, which are in the same order.
  const auto added = std::ranges::find_if(extended->Faces(), isNew) - extended->Faces().begin();
  const gp_Pnt middle = MiddleOf(extended->Kernel().faces[added]).point;
  EXPECT_GT(middle.X(), 10.2);
  // Without y² / 20 only the profile x² / 20 is left. Its tangent at x = 10 has height 5 and slope
  // 1, so it is z = x - 5. At x = 10.2 the parabola is 0.2² / 20 = 0.002 above it, which is the
  // margin asked for, and the check before makes sure that the middle is farther out than that.
  EXPECT_GT(middle.Z() - middle.Y() * middle.Y() / 20, middle.X() - 5 + 2e-3);
}

TEST(ExtendSurface, FillsTheCornersOfASplineSurface) {
  const TopologyPtr bowl = Bowl();
  TopologyPtr extended;
  // Three sides that follow each other, so two corners have to be filled between the strips.
  const std::vector<EntityName> edges = EdgesAt(*bowl, {{10, 3, 5.45}, {5, 6, 3.05}, {5, 0, 1.25}});
  const HWxResult done = ExtendSurface(7, *bowl, edges, {1}, extended);
  ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
  EXPECT_EQ(extended->Faces().size(), 2u);  // the strips are one
  EXPECT_EQ(extended->Shells().size(), 1u);
  // No slit is left open: the outline has three edges on the side that stays, one opposite and two on each other side.
  const auto free = [&](const Edge& edge) { return extended->Coedges()[edge.coedge].partner == kNoIndex; };
  EXPECT_EQ(std::ranges::count_if(extended->Edges(), free), 8);
}

// The slanted end can go on only straight, and so does the side that meets it.
TEST(ExtendSurface, ClosesTheCornersBetweenAllKindsOfEdges) {
  TopoDS_Shape half = Without(Rod(2, 9), Block(9, 9, 19, {-5, -9, -1}));
  const gp_Trsf slanted = [] {
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1({0, 0, 5}, gp::DY()), 0.3);
    return turn;
  }();
  // The box is turned by 0.3 about an axis along y at z = 5, so the half tube ends in a slanted
  // curve instead of a half circle.
  half = Without(half, Block(20, 20, 20, {-10, -10, 5}).Moved(TopLoc_Location(slanted)));
  const TopologyPtr sheet = FaceOf(half, {0, 2, 2});
  // The slanted plane falls along x: at x = 2 it lies 2 · tan(0.3) below 5. There the straight
  // side meets the slanted end.
  const gp_Pnt corner(2, 0, 5 - 2 * std::tan(0.3));
  const TopoDS_Vertex there = BRepBuilderAPI_MakeVertex(corner);
  // True when a free edge of the body passes through the old corner. Once both edges have grown
  // and the corner between them is filled, the old corner lies inside the sheet and no free edge
  // reaches it.
  const auto opensThere = [&](const Topology& body) {
    // The edge has to come in by reference, since its address gives its position in the list.
    return std::ranges::any_of(body.Edges(), [&](const Edge& edge) {
      return body.Coedges()[edge.coedge].partner == kNoIndex &&
             BRepExtrema_DistShapeShape(there, body.Kernel().edges[&edge - body.Edges().data()]).Value() < 1e-5;
    });
  };
  ASSERT_TRUE(opensThere(*sheet));
  TopologyPtr extended;
  const HWxResult done = ExtendSurface(7, *sheet, EdgesAt(*sheet, {{2, 0, 2}, {0, 2, 5}}), {0.5}, extended);
  ASSERT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
  EXPECT_FALSE(opensThere(*extended));
  EXPECT_EQ(extended->Shells().size(), 1u);
  ExpectLinked(*extended);
}

TEST(ExtendSurface, RefusesToFold) {
  const TopologyPtr ring = FaceOf(Without(Rod(4, 1), Rod(1, 1)), {0, 3, 1});
  TopologyPtr extended;
  // The hole shrinks from radius 1 to 0.5, so the area is 16π - 0.25π = 15.75π.
  EXPECT_TRUE(ExtendSurface(7, *ring, EdgesAt(*ring, {{1, 0, 1}}), {0.5}, extended).IsOk());
  EXPECT_NEAR(Measured(extended).area, 15.75 * kPi, 1e-5);
  // By 1.5 the edge would run past the middle of the hole, which is only 1 away, and the ring
  // would fold over itself.
  EXPECT_FALSE(ExtendSurface(7, *ring, EdgesAt(*ring, {{1, 0, 1}}), {1.5}, extended).IsOk());
}

TEST(ExtendSurface, KeepsStraightEdgesWhole) {
  const TopologyPtr sheet = Polygon({{0, 0, 0}, {10, 0, 0}, {10, 6, 0}, {0, 6, 0}});
  TopologyPtr longer, wider;
  ASSERT_TRUE(ExtendSurface(7, *sheet, EdgesAt(*sheet, {{10, 3, 0}}), {1}, longer).IsOk());
  // The long sides must grow as single lines. Were a piece added to each instead, the next feature
  // would pick just one of the pieces.
  EXPECT_EQ(longer->Edges().size(), 4u);
  EXPECT_TRUE(std::ranges::all_of(longer->Edges(), [](const Edge& edge) { return edge.kind == CurveKind::Line; }));
  ASSERT_TRUE(ExtendSurface(8, *longer, EdgesAt(*longer, {{5, 6, 0}}), {1}, wider).IsOk());
  // 11 × 7: the second feature widens the whole length, including the part that the first one
  // added.
  EXPECT_NEAR(Measured(wider).area, 77, 1e-6);
}
