#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

namespace zox {

// A face, by its name, that moves along its normal
struct FaceDistance {
  EntityName face = 0;
  double distance = 0;
};

enum class EOffset {
  Moved,  // the faces moved and keep their names
  Second  // they are second walls with names of their own; a face that stays in its place keeps its name
};

// Makes a solid body with its faces moved along their normals, outwards by positive distances: all by the same, single
// ones by their own. Fails where a face would vanish, run into another one, or turn inside out.
HWxResult OffsetBody(FeatureName feature, const Topology& body, double distance, std::span<const FaceDistance> own,
                     EOffset ids, TopologyPtr& offset);

}  // namespace zox
