#pragma once

#include <gtest/gtest.h>
#include <BRepAdaptor_Curve.hxx>

#include <algorithm>
#include <random>
#include <span>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/cut/CutAll.h"
#include "zo/cut/Operations.h"

// Bodies for cuts, and the check that the quick ways make what the kernel makes of the whole

inline zox::TopologyPtr Cuboid(zox::FeatureName feature, double x, double y, double z, const WrgPoint3d& corner) {
  zox::TopologyPtr made;
  EXPECT_TRUE(zox::MakeCuboid(feature, x, y, z, made, {corner.x + x / 2, corner.y + y / 2, corner.z + z / 2}).IsOk());
  return made;
}
inline zox::TopologyPtr Peg(zox::FeatureName feature, double radius, double height, const WrgPoint3d& foot) {
  zox::TopologyPtr made;
  EXPECT_TRUE(zox::MakeCylinder(feature, radius, height, made, foot).IsOk());
  return made;
}

inline double Between(std::mt19937& random, double least, double most) {
  return least + (most - least) * static_cast<double>(random() % 1000003) / 1000003;
}
// A plate of 5 mm with ledges, pockets and slots that may part it
inline zox::TopologyPtr UnevenPlate(std::mt19937& random, double width, double depth) {
  const auto at = [&](double least, double most) { return Between(random, least, most); };
  zox::TopologyPtr plate = Cuboid(1, width, depth, 5, {0, 0, 0});
  for (zox::FeatureName j = 10; j < 13; ++j) {
    const bool adds = random() % 2;
    const zox::TopologyPtr change =
        adds ? Cuboid(j, at(5, 30), at(5, 20), 3, {at(0, 20), at(0, 15), 5})
             : Cuboid(j, at(1, 20), at(1, 40), at(1, 8), {at(-5, 30), at(-5, 20), at(-1, 4)});
    const zox::EBoolean operation = adds ? zox::EBoolean::Unite : zox::EBoolean::Subtract;
    EXPECT_TRUE(zox::Combine(j, operation, *plate, {&change, 1}, plate).IsOk());
  }
  return plate;
}

inline std::vector<zox::EntityName> NamesOf(const zox::Topology& body) {
  std::vector<zox::EntityName> names;
  const auto add = [&](const auto& entities) {
    for (const auto& entity : entities) names.push_back(entity.name);
  };
  add(body.Faces());
  add(body.Edges());
  add(body.Vertices());
  std::ranges::sort(names);
  return names;
}

inline double VolumeOf(const zox::TopologyPtr& body) {
  zox::Measures measures;
  EXPECT_TRUE(body && zox::Measure(*body, measures).IsOk());
  return measures.volume;
}

// Expects each edge where the other body has the one with its name: features stand on edges by their names.
inline void ExpectEdgesInPlace(const zox::Topology& body, const zox::Topology& other) {
  const auto middleOf = [](const TopoDS_Edge& edge) {
    const BRepAdaptor_Curve curve(edge);
    return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  };
  for (std::uint32_t edge = 0; edge < body.Edges().size(); ++edge) {
    const std::uint32_t same = other.Find(zox::EntityKind::Edge, body.Edges()[edge].name);
    if (same == zox::kNoIndex) continue;
    EXPECT_LT(middleOf(body.Kernel().edges[edge]).Distance(middleOf(other.Kernel().edges[same])), 1e-6) << edge;
  }
}

// Cuts, and expects the same as when the kernel cuts all of the body with each tool. The body is then cut.
inline void CutBothWays(zox::FeatureName feature, zox::EBoolean operation, zox::TopologyPtr& body,
                        std::span<const zox::TopologyPtr> tools) {
  zox::TopologyPtr quick, plain;
  const HWxResult done = zox::Combine(feature, operation, *body, tools, quick);
  {
    const zox::CutAll all(true);
    EXPECT_EQ(zox::Combine(feature, operation, *body, tools, plain).Code(), done.Code());
  }
  if (!quick || !plain) return;
  EXPECT_NEAR(VolumeOf(quick), VolumeOf(plain), 1e-9 * (1 + VolumeOf(plain)));
  EXPECT_EQ(quick->Lumps().size(), plain->Lumps().size());
  EXPECT_EQ(quick->Shells().size(), plain->Shells().size());
  EXPECT_TRUE(NamesOf(*quick) == NamesOf(*plain)) << "feature " << feature;
  EXPECT_EQ(quick->Links()->joined, plain->Links()->joined);
  ExpectEdgesInPlace(*quick, *plain);
  body = plain;
}
