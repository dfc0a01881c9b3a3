/*
 * Lays strips along edges of a face and compares their area with values worked out by hand.
 * EdgesOf collects the edges, Leaning sets the width and the direction of the strips, and AreaOf
 * makes and measures them. Further tests check how strips end beside neighbouring edges, which way
 * they face, and that forms which would fold over or have no width are refused.
 */
#include "zo/surface/Strips.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>

#include <cmath>

#include "Made.h"

using namespace zox;

namespace {

// An edge of a solid lies between two faces, so the face is kept with it: it decides what normal
// and outwards mean. Going through the coedges finds the edges as this one face uses them.
std::vector<StripEdge> EdgesOf(const Topology& body, EntityName name) {
  std::vector<StripEdge> edges;
  const std::uint32_t face = body.Find(EntityKind::Face, name);
  for (const Coedge& coedge : body.Coedges()) {
    if (body.Links()->FaceOf(coedge) == face) edges.push_back({coedge.edge, face});
  }
  return edges;
}

// The form of strips that lean from the normal of the face outwards
StripForm Leaning(double width, double angle, bool fillsCorners = true) {
  StripForm form;
  form.width = width;
  form.fillsCorners = fillsCorners;
  // An angle of 0 goes straight up from the face, kPi / 2 flat outwards and -kPi / 2 flat inwards.
  // The direction has unit length as long as the normal and out are perpendicular unit vectors.
  form.direction = [angle](const EdgeFrame& at) { return at.normal * std::cos(angle) + at.out * std::sin(angle); };
  return form;
}

double AreaOf(const Topology& body, const std::vector<StripEdge>& edges, const StripForm& form) {
  TopologyPtr strips;
  const HWxResult made = MakeStrips(5, body, edges, form, strips);
  EXPECT_TRUE(made.IsOk()) << made.Source() << ' ' << made.Line();
  return strips ? Measured(strips).area : 0;
}

}  // namespace

TEST(Strips, StandOnTheRimOfAFace) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  const std::vector<StripEdge> rim = EdgesOf(*block, FaceAt(*block, 5, 3, 4));
  // The rim is 32 long. Filled corners add sin(angle) each: 4 in all when flat outwards, 2 at kPi
  // / 6, and -4 when flat inwards, where the strips are cut short instead of overlapping.
  EXPECT_NEAR(AreaOf(*block, rim, Leaning(1, 0)), 32, 1e-6);
  EXPECT_NEAR(AreaOf(*block, rim, Leaning(1, kPi / 2)), 36, 1e-6);
  EXPECT_NEAR(AreaOf(*block, rim, Leaning(1, kPi / 2, false)), 32, 1e-6);
  EXPECT_NEAR(AreaOf(*block, rim, Leaning(1, -kPi / 2)), 28, 1e-6);
  EXPECT_NEAR(AreaOf(*block, rim, Leaning(1, kPi / 6)), 34, 1e-6);

  const TopologyPtr rod = Published(1, Rod(2, 4));
  const std::vector<StripEdge> circle = EdgesOf(*rod, FaceAt(*rod, 0, 0, 4));
  // In turn a cylinder of radius 2, a flat ring between the radii 2 and 3, and a cone that widens
  // from 2 to 2 + sqrt(0.5) along a slope of 1.
  EXPECT_NEAR(AreaOf(*rod, circle, Leaning(1, 0)), 4 * kPi, 1e-6);
  EXPECT_NEAR(AreaOf(*rod, circle, Leaning(1, kPi / 2)), 5 * kPi, 1e-6);
  EXPECT_NEAR(AreaOf(*rod, circle, Leaning(1, kPi / 4)), kPi * (4 + std::sqrt(0.5)), 1e-6);

  // Lines and arcs in turn.
  const TopologyPtr rounded = Cut(EBoolean::Unite, Published(1, Block(6, 2, 4)), Published(2, Rod(1, 4, {6, 1, 0})));
  const std::vector<StripEdge> outline = EdgesOf(*rounded, FaceAt(*rounded, 3, 1, 4));
  // Straight strips of 6, 6 and 2, a square of 1 at each of the two sharp corners, and half a ring
  // between the radii 1 and 2. The arc continues the lines smoothly, so there is no corner to
  // fill.
  EXPECT_NEAR(AreaOf(*rounded, outline, Leaning(1, kPi / 2)), 6 + 6 + 2 + 2 + 1.5 * kPi, 1e-6);
}

TEST(Strips, FollowTheEdgesBesideThem) {
  BRepBuilderAPI_MakePolygon outline;
  for (const gp_Pnt& corner : {gp_Pnt(0, 0, 0), gp_Pnt(10, 0, 0), gp_Pnt(8, 4, 0), gp_Pnt(2, 4, 0)}) {
    outline.Add(corner);
  }
  outline.Close();
  const TopologyPtr trapezoid = Published(1, BRepBuilderAPI_MakeFace(outline.Wire(), true).Face());
  StripForm form;
  form.width = 1;
  const double side = std::sqrt(20.);
  // Strips that don't follow are rectangles as long as their edge. Those that do are bounded by
  // the neighbouring edges drawn on: the sides close in by 0.5 each per unit of height, so above
  // the top 6 shrinks to 5, a mean of 5.5, and below the bottom 10 grows to 11. Beside the slanted
  // edges both ends are parallel, which leaves the area as it was.
  for (const auto& [follows, expected] :
       {std::pair(false, std::array{side, side, 6., 10.}), std::pair(true, std::array{side, side, 5.5, 10.5})}) {
    form.followsEdges = follows;
    std::vector<double> areas;
    for (const StripEdge& edge : EdgesOf(*trapezoid, trapezoid->Faces()[0].name)) {
      areas.push_back(AreaOf(*trapezoid, {edge}, form));
    }
    std::ranges::sort(areas);
    for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(areas[i], expected[i], 1e-6);
  }
}

TEST(Strips, KeepTheSideOfTheirFace) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  TopologyPtr strips;
  StripForm form;
  form.width = 1;
  ASSERT_TRUE(MakeStrips(5, *block, EdgesOf(*block, FaceAt(*block, 5, 3, 4)), form, strips).IsOk());
  for (const TopoDS_Face& face : strips->Kernel().faces) EXPECT_GT(MiddleOf(face).normal.Z(), 0.99);
}

TEST(Strips, RefuseToFold) {
  const TopologyPtr rod = Published(1, Rod(1, 4));
  const std::vector<StripEdge> circle = EdgesOf(*rod, FaceAt(*rod, 0, 0, 4));
  // A strip of 1.5 inwards from a circle of radius 1 would run past the centre and over itself. A
  // direction along the edge, set below, spans no area.
  StripForm form = Leaning(1.5, -kPi / 2);
  TopologyPtr strips;
  EXPECT_EQ(MakeStrips(5, *rod, circle, form, strips).Code(), E_InvalidResult);
  form.direction = [](const EdgeFrame& at) { return at.along; };
  EXPECT_EQ(MakeStrips(5, *rod, circle, form, strips).Code(), E_InvalidResult);
}
