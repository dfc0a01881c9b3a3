#pragma once

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

struct Facets;

// Makes a face on the plane, cylinder, cone, sphere or torus on which the facets lie, as large as they are together.
// Kinds are those of ZOxSurfaceFromMesh.
HWxResult FitFace(FeatureName feature, const Facets& facets, std::uint32_t kinds, double tolerance, TopologyPtr& face);

}  // namespace zox
