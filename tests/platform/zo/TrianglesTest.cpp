/*
 * Makes each known shape into a body and its triangles, then compares the sums over the triangles
 * with what Measure finds for the same body, within two percent.
 */
#include "zo/entities/Triangles.h"

#include "Shapes.h"
#include "zo/body/Measure.h"
#include "zo/names/Naming.h"

using namespace zox;

// The triangles close the body, seen from outside: they have its area and enclose its volume.
TEST(Triangles, CoverTheBody) {
  for (const KnownShape& known : kKnownShapes) {
    SCOPED_TRACE(known.name);
    TopologyPtr body;
    ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(known.make(), body); }).IsOk());
    Measures measures;
    ASSERT_TRUE(Measure(*body, measures).IsOk());
    std::vector<Triangle> triangles;
    ASSERT_TRUE(Triangulate(*body, 0.01, 0.2, triangles).IsOk());
    double area = 0, volume = 0;
    for (const Triangle& triangle : triangles) {
      const auto& [a, b, c] = triangle.corners;
      area += (b - a).cross(c - a).length() / 2;
      // This is the signed tetrahedron between the triangle and the origin. The parts outside the
      // body cancel only while the corners of all triangles run the same way round, which the area
      // can't show.
      volume += a.asVector().dot((b - a).cross(c - a)) / 6;
      ASSERT_LT(triangle.face, body->Faces().size());
    }
    EXPECT_NEAR(area, measures.area, 0.02 * measures.area);
    EXPECT_NEAR(volume, measures.volume, 0.02 * measures.volume);
    EXPECT_FALSE(Triangulate(*body, 0, 0.2, triangles).IsOk());
  }
}
