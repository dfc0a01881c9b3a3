/*
 * Builds ruled strips from edges of solids and from free wires, and compares their area with one
 * worked out by hand. RimOf gathers the edges round a face for RuleFromEdges, while RuleFromWire
 * needs no face. In the tables an area of 0 stands for a refusal, so one number says both whether
 * the call should succeed and how large the result is. Most sums turn on the corners, where strips
 * leave a gap to fill or overlap and have to be trimmed.
 */
#include "zo/surface/RuledSurface.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <cmath>

#include "Made.h"

using namespace zox;

namespace {

using EWay = RuledForm::EWay;

// Finds the face by a point on it and pairs its edges with that face. An edge of a solid lies
// between two faces, so the edge alone would not say which one the strip refers to.
std::vector<StripEdge> RimOf(const Topology& body, double x, double y, double z) {
  std::vector<StripEdge> edges;
  const std::uint32_t face = body.Find(EntityKind::Face, FaceAt(body, x, y, z));
  for (const Coedge& coedge : body.Coedges()) {
    if (body.Links()->FaceOf(coedge) == face) edges.push_back({coedge.edge, face});
  }
  return edges;
}

}  // namespace

TEST(RuledSurface, SetsOutFromEdges) {
  const TopologyPtr block = Published(1, Block(10, 6, 4)), rod = Published(1, Rod(2, 4));
  // A corner is cut out of the block.
  const TopologyPtr angle = Cut(EBoolean::Subtract, block, Published(2, Block(4, 3, 4, {6, 3, 0})));
  // An arc and a line.
  const TopologyPtr half = Cut(EBoolean::Subtract, rod, Published(2, Block(4, 4, 4, {0, -2, 0})));
  // The length of a vector does not count: up is 2 long, yet a distance of 1 gives a strip 1 high.
  const WrgVector3d up{0, 0, 2}, slanted{1, 0, 1}, across{1, 0.2, 0};
  // The two flags at the end of a form stand for trimming and filling corners. The rim of the
  // block is 32 long. A tangent strip 1 wide gains a square of 1 at an outer corner and loses one
  // at an inner corner: 32 + 4 = 36 for the block, 32 + 5 - 1 = 36 for the angle. Leaning by 30
  // degrees moves the far edge out by 0.5, which adds 0.5 per corner: 34.
  const struct {
    const char* name;
    const TopologyPtr& body;
    RuledForm form;
    double area;  // 0: refused
  } cases[] = {
      {"normal", block, {EWay::Normal, {}, 1}, 32},
      {"into the block", block, {EWay::Normal, {}, -1}, 32},
      {"leaning outwards", block, {EWay::Normal, {}, 1, kPi / 6}, 34},
      {"tangent", block, {EWay::Tangent, {}, 1}, 36},
      {"without corners", block, {EWay::Tangent, {}, 1, 0, true, false}, 32},
      {"inwards", block, {EWay::Tangent, {}, -1}, 28},
      {"inwards, corners not filled", block, {EWay::Tangent, {}, -1, 0, true, false}, 28},
      {"inwards, corners not trimmed", block, {EWay::Tangent, {}, -1, 0, false}, 0},
      {"farther than the middle", block, {EWay::Tangent, {}, -3.1}, 0},
      {"along a vector", block, {EWay::Vector, up, 1}, 32},
      {"along a slanted vector", block, {EWay::Vector, slanted, 1}, 20 * std::sqrt(0.5) + 12},
      {"along an edge", block, {EWay::Vector, {1, 0, 0}, 1}, 0},
      {"an inner corner", angle, {EWay::Tangent, {}, 1}, 36},
      {"an inner corner, not trimmed", angle, {EWay::Tangent, {}, 1, 0, false}, 0},
      {"upright at an inner corner", angle, {EWay::Normal, {}, 1, 0, false, false}, 32},
      {"an inner corner, outer ones not filled", angle, {EWay::Tangent, {}, 1, 0, true, false}, 31},
      {"nothing", block, {EWay::Normal, {}, 0}, 0},
      {"round", rod, {EWay::Normal, {}, 1}, 4 * kPi},
      {"a cone", rod, {EWay::Normal, {}, 1, kPi / 4}, kPi * (4 + std::sqrt(0.5))},
      {"round, across its plane", rod, {EWay::Vector, across, 1}, 0},
      {"curves that cross at a corner", half, {EWay::Tangent, {}, -0.5}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made;
    // Nothing of half is left at x > 0, so its top face is looked up at x = -1.
    const HWxResult result =
        RuleFromEdges(5, *test.body, RimOf(*test.body, test.body == half ? -1 : 1, 0.5, 4), test.form, made);
    EXPECT_EQ(result.IsOk(), test.area > 0) << result.Source() << ' ' << result.Line();
    if (made) {
      EXPECT_NEAR(Measured(made).area, test.area, 1e-6);
    }
  }
}

TEST(RuledSurface, RefusesToCrossItself) {
  const TopologyPtr block = Published(1, Block(10, 6, 4));
  std::vector<StripEdge> sides;
  for (const StripEdge& strip : RimOf(*block, 1, 0.5, 4)) {
    BRepAdaptor_Curve curve(block->Kernel().edges[strip.edge]);
    // Keeps the two long sides, which share no corner. What is refused below is therefore due to
    // strips that cross in the middle, not to a corner.
    if (std::abs(curve.Line().Direction().X()) > 0.5) sides.push_back(strip);
  }
  ASSERT_EQ(sides.size(), 2u);
  TopologyPtr made;
  // The sides are 6 apart: two strips of 2.5 leave a gap of 1, two of 3.5 overlap. Leaning inwards
  // by 45 degrees, a length of 5 reaches 3.54, again past the middle at 3.
  EXPECT_TRUE(RuleFromEdges(5, *block, sides, {EWay::Tangent, {}, -2.5}, made).IsOk());
  EXPECT_NEAR(Measured(made).area, 50, 1e-6);
  EXPECT_FALSE(RuleFromEdges(5, *block, sides, {EWay::Tangent, {}, -3.5}, made).IsOk());
  EXPECT_FALSE(RuleFromEdges(5, *block, sides, {EWay::Normal, {}, 5, -kPi / 4}, made).IsOk());
  sides[1] = sides[0];
  EXPECT_TRUE(RuleFromEdges(5, *block, sides, {EWay::Tangent, {}, -2.5}, made).IsOk());
  EXPECT_NEAR(Measured(made).area, 25, 1e-6) << "an edge counts once";
}

TEST(RuledSurface, SetsOutFromAWire) {
  // An open path of 3 + 4 = 7 with one corner, so a strip 2 high has an area of 14. Turned flat by
  // 90 degrees, a strip 1 wide gains the corner square outside, 8, or loses it inside, 6.
  BRepBuilderAPI_MakePolygon corner(gp_Pnt(0, 0, 0), gp_Pnt(3, 0, 0), gp_Pnt(3, 4, 0));
  const TopologyPtr path = Published(1, corner.Wire());
  const TopologyPtr circle =
      Published(1, BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(Axis(0, 0, 0, 0, 0, 1), 2))).Wire());
  // Direction and distance give a step of (0, 1, 1). Crossed with the tangent 2 * (-sin, cos, 0)
  // it has the length 2 * √(1 + sin²), summed over a full turn.
  const double oblique = 15.2807911;  // 2 ∫ √(1 + sin²)
  const struct {
    const char* name;
    const TopologyPtr& wire;
    RuledForm form;
    double area;  // 0: refused
  } cases[] = {
      {"upright", path, {EWay::Vector, {0, 0, 1}, 2}, 14},
      {"downwards", path, {EWay::Vector, {0, 0, 1}, -2}, 14},
      {"along a piece", path, {EWay::Vector, {1, 0, 0}, 2}, 0},
      {"turned to the outside", path, {EWay::Vector, {0, 0, 1}, 1, kPi / 2}, 8},
      {"turned to the inside", path, {EWay::Vector, {0, 0, 1}, 1, -kPi / 2}, 6},
      {"a cylinder", circle, {EWay::Vector, {0, 0, 1}, 1}, 4 * kPi},
      {"a slanted cylinder", circle, {EWay::Vector, {0, 1, 1}, std::sqrt(2.)}, oblique},
      {"in the plane of the circle", circle, {EWay::Vector, {1, 0.3, 0}, 1}, 0},
      {"a cone", circle, {EWay::Vector, {0, 0, 1}, 1, kPi / 4}, kPi * (4 + std::sqrt(0.5))},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TopologyPtr made;
    const HWxResult result = RuleFromWire(5, *test.wire, test.form, made);
    EXPECT_EQ(result.IsOk(), test.area > 0) << result.Source() << ' ' << result.Line();
    // A refused case is expected to end with the check above; the area is measured only where
    // there is a body.
    if (made) {
      EXPECT_NEAR(Measured(made).area, test.area, 1e-6);
    }
  }
}
