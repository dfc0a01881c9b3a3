#include "zo/names/PlainFace.h"

#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <Geom_Plane.hxx>

#include "Made.h"
#include "zo/body/LinkShape.h"

using namespace zox;

namespace {

struct Ring {
  std::vector<gp_Pnt> corners;  // one: of a circle its middle
  double radius = 0;            // below zero: clockwise
};

TopoDS_Wire WireOf(const Ring& ring) {
  if (ring.radius != 0) {
    const gp_Ax2 axes(ring.corners.front(), ring.radius > 0 ? gp::DZ() : -gp::DZ());
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(axes, std::abs(ring.radius))));
  }
  BRepBuilderAPI_MakePolygon polygon;
  for (const gp_Pnt& corner : ring.corners) polygon.Add(corner);
  polygon.Close();
  return polygon.Wire();
}

TopoDS_Face FaceWithin(const std::vector<Ring>& rings) {
  BRep_Builder builder;
  TopoDS_Face face;
  builder.MakeFace(face, new Geom_Plane(gp_Pln()), 1e-7);
  for (const Ring& ring : rings) builder.Add(face, WireOf(ring));
  return face;
}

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
  const Ring bow{{{0, 0, 0}, {9, 9, 0}, {9, 0, 0}, {0, 5, 0}}};
  Ring round, crossed;  // of 300 corners; two that have changed places make the outline cross itself
  for (int i = 0; i < 300; ++i) round.corners.emplace_back(9 * std::cos(kPi * i / 150), 9 * std::sin(kPi * i / 150), 0);
  crossed = round;
  std::swap(crossed.corners[100], crossed.corners[101]);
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
  };
  gp_Trsf away;
  away.SetTransformation(gp_Ax3(gp_Pnt(1, 2, 3), gp_Dir(1, 1, 1)), gp_Ax3());
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopoDS_Face face = FaceWithin(test.rings);
    EXPECT_EQ(IsSound(face), test.isSound);
    EXPECT_TRUE(!test.isSound || BRepCheck_Analyzer(face).IsValid());
    EXPECT_EQ(IsSound(TopoDS::Face(face.Moved(away))), test.isSound) << "elsewhere";
    EXPECT_EQ(IsSound(TopoDS::Face(face.Reversed())), test.isSound) << "seen from behind";
  }
  for (const TopoDS_Shape& body : {Block(3, 2, 1), Without(Block(9, 9, 2), Rod(1, 9, {4, 4, -1}))}) {
    const TopologyPtr made = Published(1, body);
    for (std::uint32_t face = 0; face < made->Faces().size(); ++face) {
      const bool isPlain = made->Faces()[face].kind == SurfaceKind::Plane;
      EXPECT_EQ(IsSoundPlainFace(*made->Links(), made->Kernel(), face), isPlain);
    }
  }
}
