/*
 * Measures the bodies of a part, for comparison with expected values or with another part, and
 * finds faces and edges by a point on them. Bodies without a shape are left out of the lists, so
 * an index counts only those that have one.
 */
#include "Bodies.h"

#include <algorithm>
#include <cmath>

#include "Main/Document/KVxPartDoc.h"
#include "qn/part/QNxPart.h"

std::vector<double> Volumes(KVxPartDoc* document) {
  std::vector<double> volumes;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (!body->IsNull()) volumes.push_back(MeasuresOf(body).volume);
  }
  return volumes;
}

void ExpectVolumes(KVxPartDoc* document, const std::vector<double>& expected, double tolerance) {
  const std::vector<double> volumes = Volumes(document);
  // A different count ends the check here, since the loop below reads both lists by one index.
  ASSERT_EQ(volumes.size(), expected.size()) << testing::PrintToString(volumes);
  for (std::size_t i = 0; i < volumes.size(); ++i) EXPECT_NEAR(volumes[i], expected[i], tolerance) << "body " << i;
}

std::vector<std::array<double, 5>> ShapesOf(KVxPartDoc* document) {
  std::vector<std::array<double, 5>> shapes;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->IsNull()) continue;
    const zox::Measures measures = MeasuresOf(body);
    shapes.push_back({measures.volume, measures.area, measures.centre.x, measures.centre.y, measures.centre.z});
    // Rounds to five decimals against noise in the last digits. A value such as -0.000001 becomes
    // -0 by this, and adding 0. turns that into 0.
    for (double& value : shapes.back()) value = std::round(value * 1e5) / 1e5 + 0.;
  }
  std::ranges::sort(shapes);
  return shapes;
}

static ZOxENTITY EntityAt(const ZOxBODY& body, zox::EntityKind kind, const WrgPoint3d& at) {
  const ZOxENTITY entity = zox::entity_at({body}, kind, at);
  EXPECT_TRUE(entity) << "nothing at " << at.x << ", " << at.y << ", " << at.z;
  return entity;
}

ZOxFACE FaceAt(const ZOxBODY& body, const WrgPoint3d& at) { return ZOxFACE(EntityAt(body, zox::EntityKind::Face, at)); }
ZOxEDGE EdgeAt(const ZOxBODY& body, const WrgPoint3d& at) { return ZOxEDGE(EntityAt(body, zox::EntityKind::Edge, at)); }
