/*
 * Tests how far a thread reaches on round faces. LayThread gets face indices and, unless the whole
 * face is meant, a start with an edge, an offset and a length; it returns heights from and to,
 * which are compared with those in the table. EdgeAt and FaceAt turn points in space into the edge
 * and face of the body.
 */
#include "zo/details/Thread.h"

#include "Made.h"

using namespace zox;

namespace {
// Returns the index of the edge nearest to the point, the first one if several are equally near.
// The point need not lie on an edge, but the body must have one, as an empty list would give 0.
std::uint32_t EdgeAt(const Topology& body, const gp_Pnt& at) {
  const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(at);
  const auto& edges = body.Kernel().edges;
  const auto distance = [&](const TopoDS_Edge& edge) { return BRepExtrema_DistShapeShape(point, edge).Value(); };
  return static_cast<std::uint32_t>(std::ranges::min_element(edges, {}, distance) - edges.begin());
}
}  // namespace

TEST(LayThread, CoversRoundFacesFromTheirEdgesOn) {
  const TopologyPtr pin = Published(1, Rod(0.5, 3)), disc = Published(1, Rod(0.5, 0.2));
  const TopologyPtr tip = Published(1, BRepPrimAPI_MakeCone(1, 0.5, 4).Solid());
  const TopologyPtr bored = Published(1, Without(Block(10, 6, 4), Rod(0.8, 6, {2, 2, -1})));
  const TopologyPtr half = Published(1, Without(Rod(0.5, 3), Block(2, 2, 5, {-1, 0, -1})));
  const struct {
    const char* name;
    TopologyPtr body;
    gp_Pnt face, edge;  // an edge below the ground: the whole face
    double offset, length;
    bool flipped;
    // Heights count from the foot of the surface, not of the body: the bore was cut with a rod
    // that starts at z = -1, so the block from 0 to 4 becomes 1 to 5. Lengths run along the axis,
    // even on a cone: 0.5 and 1 from the edge at 4 give 2.5 to 3.5. A length beyond the end is cut
    // off there, as on the disc.
    double from, to;  // heights above the foot of the surface; the same: refused
  } cases[] = {
      {"a whole pin", pin, {0.5, 0, 1}, {0, 0, -9}, 0, 0, false, 0, 3},
      {"its end", pin, {0.5, 0, 1}, {0.5, 0, 3}, 0, 1, false, 2, 3},
      {"past an offset", pin, {0.5, 0, 1}, {0.5, 0, 0}, 0.5, 1, false, 0.5, 1.5},
      {"away from the pin", pin, {0.5, 0, 1}, {0.5, 0, 3}, 0, 1, true, 0, 0},
      {"further than the pin", pin, {0.5, 0, 1}, {0.5, 0, 3}, 3, 1, false, 0, 0},
      {"longer than a disc", disc, {0.5, 0, 0.1}, {0.5, 0, 0.2}, 0, 5, false, 0, 0.2},
      {"a cone", tip, {0.75, 0, 2}, {0, 0, -9}, 0, 0, false, 0, 4},
      {"its tip", tip, {0.75, 0, 2}, {0.5, 0, 4}, 0.5, 1, false, 2.5, 3.5},
      {"a hole", bored, {2.8, 2, 2}, {0, 0, -9}, 0, 0, false, 1, 5},
      {"its mouth", bored, {2.8, 2, 2}, {2.8, 2, 4}, 0, 1, false, 4, 5},
      {"half a pin", half, {0, -0.5, 1}, {0, -0.5, 3}, 0, 1, false, 2, 3},
      {"from an edge along it", half, {0, -0.5, 1}, {0.5, 0, 1.5}, 0, 1, false, 0, 0},
      {"a flat face", pin, {0, 0, 3}, {0, 0, -9}, 0, 0, false, 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const std::uint32_t face =
        test.body->Find(EntityKind::Face, FaceAt(*test.body, test.face.X(), test.face.Y(), test.face.Z()));
    const ThreadStart start{{test.body, EdgeAt(*test.body, test.edge)}, test.offset, test.length, test.flipped};
    std::vector<ThreadedFace> threaded;
    // The edges meant here lie at z = 0 or higher, so a negative height can stand for no start at
    // all.
    const HWxResult done = LayThread(*test.body, {&face, 1}, test.edge.Z() < 0 ? nullptr : &start, threaded);
    EXPECT_EQ(done.IsOk(), test.from < test.to) << done.Source() << ' ' << done.Line();
    if (!done.IsOk()) continue;
    ASSERT_EQ(threaded.size(), 1u);
    EXPECT_NEAR(threaded.front().from, test.from, 1e-9);
    EXPECT_NEAR(threaded.front().to, test.to, 1e-9);
  }
}
