#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

enum class EThick {
  Solid,    // between the faces and their images
  Centred,  // the same with half of it on either side of the faces
  Sheet     // only the images
};

// Makes walls or sheets of faces that move by distances along their normals. Fails where they bend in further than the
// radius, or where a face and its smooth neighbour have different distances.
HWxResult Thicken(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces, EThick way,
                  TopologyPtr& made);

}  // namespace zox
