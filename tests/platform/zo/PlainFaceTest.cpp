/*
 * Builds flat faces out of rings of corners, lines and arcs and checks what IsSoundPlainFace says
 * of them. A ring becomes a wire, the wires become a face, and IsSound links that face and asks
 * about it. The first test holds the answers against a table and the second against
 * BRepCheck_Analyzer on random faces. The direction of a ring counts throughout: outlines run
 * counter-clockwise and holes clockwise, seen from above.
 */
#include "zo/names/PlainFace.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <Geom_Plane.hxx>
#include <map>
#include <random>

#include "Made.h"
#include "zo/body/LinkShape.h"

using namespace zox;

namespace {

struct Ring {
  std::vector<gp_Pnt> corners;   // one: of a circle its middle
  double radius = 0;             // below zero: clockwise
  std::map<int, gp_Pnt> bent{};  // on the way from a corner, by its number, to the next: the side is an arc
};

// Each corner becomes a single vertex that the two sides beside it share, so the sides hang
// together by topology and not merely by equal coordinates.
TopoDS_Wire WireOf(const Ring& ring) {
  if (ring.radius != 0) {
    // A circle runs counter-clockwise about its axis, so turning the axis down makes it clockwise
    // seen from above, as a hole needs.
    const gp_Ax2 axes(ring.corners.front(), ring.radius > 0 ? gp::DZ() : -gp::DZ());
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(axes, std::abs(ring.radius))));
  }
  const int count = static_cast<int>(ring.corners.size());
  std::vector<TopoDS_Vertex> corners;
  for (const gp_Pnt& corner : ring.corners) corners.push_back(BRepBuilderAPI_MakeVertex(corner));
  BRepBuilderAPI_MakeWire wire;
  for (int i = 0; i < count; ++i) {
    // The remainder closes the ring: of 4 corners, side 3 runs from corner 3 back to corner 0.
    const int next = (i + 1) % count;
    const auto bent = ring.bent.find(i);
    if (bent == ring.bent.end()) {
      wire.Add(BRepBuilderAPI_MakeEdge(corners[i], corners[next]));
    } else {
      const GC_MakeArcOfCircle arc(ring.corners[i], bent->second, ring.corners[next]);
      wire.Add(BRepBuilderAPI_MakeEdge(arc.Value(), corners[i], corners[next]));
    }
  }
  return wire.Wire();
}

// The builder adds the wires as they come, without turning, sorting or checking them. That is what
// lets the faulty rings reach the code under test.
TopoDS_Face FaceWithin(const std::vector<Ring>& rings) {
  BRep_Builder builder;
  TopoDS_Face face;
  builder.MakeFace(face, new Geom_Plane(gp_Pln()), 1e-7);
  for (const Ring& ring : rings) builder.Add(face, WireOf(ring));
  return face;
}

// The shape linked here is a single face, hence index 0.
bool IsSound(const TopoDS_Face& face) {
  TopologyLinks links;
  KernelBody kernel;
  LinkShape(face, links, kernel);
  return IsSoundPlainFace(links, kernel, 0);
}

}  // namespace

TEST(PlainFace, IsSoundOnlyWhenTheKernelFindsNoFaultEither) {
  const Ring square{{{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}}};
  const Ring hole{{{1, 1, 0}, {1, 3, 0}, {3, 3, 0}, {3, 1, 0}}};
  // The side from (0, 0) to (9, 9) and the one from (9, 0) to (0, 5) cross near (3.21, 3.21).
  const Ring bow{{{0, 0, 0}, {9, 9, 0}, {9, 0, 0}, {0, 5, 0}}};
  Ring round, crossed;  // of 300 corners; two that have changed places make the outline cross itself
  for (int i = 0; i < 300; ++i) round.corners.emplace_back(9 * std::cos(kPi * i / 150), 9 * std::sin(kPi * i / 150), 0);
  crossed = round;
  std::swap(crossed.corners[100], crossed.corners[101]);
  // The side from corner 2 to corner 3 is a quarter circle of radius 4. About (5, 5) it bulges
  // out, as 5 + 4 · 0.7071 = 7.828; the hollow one turns about (9, 9), as 9 - 2.828 = 6.172.
  const Ring roundCorner{{{0, 0, 0}, {9, 0, 0}, {9, 5, 0}, {5, 9, 0}, {0, 9, 0}}, 0, {{2, {7.828, 7.828, 0}}}};
  const Ring hollowCorner{roundCorner.corners, 0, {{2, {6.172, 6.172, 0}}}};
  // The small holes near the arcs need the true curve, not its chord. The one at (8, 6) reaches
  // 3.16 + 0.5 = 3.66 from (5, 5), within the radius of 4. The one at (6.5, 7) reaches 3.7 from
  // (9, 9) and so lies wholly in what the hollow corner takes away. The one at (8.5, 7) has its
  // middle 4.03 from (5, 5) and crosses the arc.
  const struct {
    const char* name;
    std::vector<Ring> rings;
    bool isSound;
  } cases[] = {
      {"a square", {square}, true},
      {"with holes", {square, hole, {{{6, 6, 0}}, -1}}, true},
      {"its outline last", {hole, {{{6, 6, 0}}, -1}, square}, true},
      {"a ring", {{{{0, 0, 0}}, 3}, {{{0.5, 0, 0}}, -1}}, true},
      {"inside out", {{{{0, 0, 0}, {0, 9, 0}, {9, 9, 0}, {9, 0, 0}}}}, false},
      {"a bow", {bow}, false},
      {"many corners", {round}, true},
      {"two corners in the wrong order", {crossed}, false},
      {"a spike", {{{{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {9, 4, 0}, {0, 4, 0}}}}, false},
      {"a corner off the plane", {{{{0, 0, 0}, {9, 0, 0}, {9, 9, 1}, {0, 9, 0}}}}, false},
      {"a hole that runs the wrong way", {square, {{{6, 6, 0}}, 1}}, false},
      {"a hole outside", {square, {{{16, 6, 0}}, -1}}, false},
      {"a hole across the outline", {square, {{{9, 6, 0}}, -1}}, false},
      {"a hole that touches the outline", {square, {{{8, 6, 0}}, -1}}, false},
      {"holes that cross", {square, hole, {{{3, 3, 0}}, -1}}, false},
      {"a hole in a hole", {square, hole, {{{2, 2, 0}}, -0.5}}, false},
      {"two outlines", {square, {{{20, 6, 0}}, 1}}, false},
      {"a slot", {square, {{{2, 2, 0}, {2, 4, 0}, {7, 4, 0}, {7, 2, 0}}, 0, {{0, {1, 3, 0}}, {2, {8, 3, 0}}}}}, true},
      {"overlapping holes", {square, {{{4, 2, 0}, {4, 4, 0}}, 0, {{0, {1, 3, 0}}, {1, {7, 3, 0}}}}}, true},
      {"half a disc", {{{{0, 0, 0}, {8, 0, 0}}, 0, {{1, {4, 4, 0}}}}, {{{4, 2, 0}}, -1}}, true},
      {"a hole in a round corner", {roundCorner, {{{8, 6, 0}}, -0.5}}, true},
      {"a hole beside a hollow corner", {hollowCorner, {{{6.5, 7, 0}}, -0.5}}, false},
      {"a hole across an arc", {roundCorner, {{{8.5, 7, 0}}, -0.5}}, false},
      {"an arc across a side", {{{{0, 0, 0}, {9, 0, 0}, {9, 3, 0}, {0, 3, 0}}, 0, {{2, {4, -1, 0}}}}}, false},
      {"arcs that run along each other", {{{{0, 0, 0}, {8, 0, 0}}, 0, {{0, {4, 4, 0}}, {1, {4, 4, 0}}}}}, false},
  };
  gp_Trsf away;
  // A rigid move onto a tilted plane, so that an answer that leans on z = 0 or on the world's axes
  // shows up.
  away.SetTransformation(gp_Ax3(gp_Pnt(1, 2, 3), gp_Dir(1, 1, 1)), gp_Ax3());
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopoDS_Face face = FaceWithin(test.rings);
    EXPECT_EQ(IsSound(face), test.isSound);
    // Asked in one direction only: a face called sound must be valid for the kernel too, while a
    // refusal needs no consent.
    EXPECT_TRUE(!test.isSound || BRepCheck_Analyzer(face).IsValid());
    EXPECT_EQ(IsSound(TopoDS::Face(face.Moved(away))), test.isSound) << "elsewhere";
    EXPECT_EQ(IsSound(TopoDS::Face(face.Reversed())), test.isSound) << "seen from behind";
  }
  // Faces of whole bodies, by their own index. The wall of the bore is no plane and has to be
  // refused.
  for (const TopoDS_Shape& body : {Block(3, 2, 1), Without(Block(9, 9, 2), Rod(1, 9, {4, 4, -1}))}) {
    const TopologyPtr made = Published(1, body);
    for (std::uint32_t face = 0; face < made->Faces().size(); ++face) {
      const bool isPlain = made->Faces()[face].kind == SurfaceKind::Plane;
      EXPECT_EQ(IsSoundPlainFace(*made->Links(), made->Kernel(), face), isPlain);
    }
  }
}

// Outlines of lines and arcs with a few holes, half of them wrong
TEST(PlainFace, AgreesWithTheKernelOnRandomFaces) {
  // The seed is fixed and the standard lays down the engine's numbers, so a failure comes back
  // with the same round.
  std::mt19937 random(7);
  const auto pick = [&](double from, double to) { return from + (to - from) * (random() % 1000) / 1000; };
  int sound = 0, valid = 0;
  for (int round = 0; round < 400; ++round) {
    Ring outline;
    const int corners = 3 + static_cast<int>(random() % 5);
    for (int i = 0; i < corners; ++i) {
      // A corner moves by less than 0.8 of its sector, so the angles keep rising and neighbours
      // stay at least a fifth of a sector apart.
      const double angle = 2 * kPi * (i + pick(0, 0.8)) / corners, out = pick(5, 9);
      outline.corners.emplace_back(out * std::cos(angle), out * std::sin(angle), 0);
    }
    for (int i = 0; i < corners; ++i) {
      if (random() % 2) continue;
      const gp_Pnt &from = outline.corners[i], &to = outline.corners[(i + 1) % corners];
      // The offset is square to the side and up to 0.6 of its length; beyond half the length the
      // arc is more than a semicircle.
      const gp_Vec along(from, to), aside = along.Crossed(gp::DZ()) * pick(-0.6, 0.6);
      // Flatter sides stay straight, since three points almost in line hardly determine a circle.
      if (aside.Magnitude() > 0.1) outline.bent[i] = from.Translated(along * 0.5 + aside);
    }
    std::vector<Ring> rings{outline};
    for (int hole = static_cast<int>(random() % 4); hole > 0; --hole) {
      // The negative radius gives holes their right direction. Nothing keeps them off each other
      // or the outline, and that is where the wrong faces come from.
      rings.push_back({{{pick(-4, 4), pick(-4, 4), 0}}, -pick(0.2, 1)});
    }
    const TopoDS_Face face = FaceWithin(rings);
    const bool isValid = BRepCheck_Analyzer(face).IsValid(), isSound = IsSound(face);
    EXPECT_TRUE(isValid || !isSound) << round;
    sound += isSound;
    valid += isValid;
  }
  // Without these two limits a check that refuses everything would pass. Of 200 valid faces at
  // least 180 must be called sound.
  EXPECT_GT(sound, 100);
  EXPECT_GE(sound, valid * 0.9);
}
