#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

// Faces move in one of three ways, which are tried in this order. Each is surer and quicker than the next, but takes
// fewer bodies:
//   cells/MoveByCells  flat and round faces, which may vanish, run into each other or part the body
//   skins/MoveSkin     faces that hang together, splines among them, all of which stay with their edges and corners
//   RunOffset          the kernel's own offset, for what it may be able to do of the rest (MayMoveSplines)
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
