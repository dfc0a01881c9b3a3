#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/offset/OffsetBody.h"

namespace zox {

enum class EThick {
  Solid,    // between the faces and their images
  Flush,    // the same to be joined to the body or cut from it: no crack or fin too thin to see stays beside it
  Centred,  // the same with half of it on either side of the faces
  Sheet     // only the images
};

// Makes walls or sheets of faces that move by distances along their normals. Fails where they bend in further than the
// radius, or where a face and its smooth neighbour have different distances. The tip of a face, such as that of a loft
// that ends in a point, would have to open: the kernel closes it within its tolerance, and else E_TooThickForTip tells.
enum EThickenError : std::uint32_t { E_TooThickForTip = 0xE00C0038 };
HWxResult Thicken(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces, EThick way,
                  TopologyPtr& made);

}  // namespace zox
