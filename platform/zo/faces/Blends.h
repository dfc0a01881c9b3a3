#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/offset/OffsetBody.h"

// Fillets that step aside while the faces beside them change.
namespace zox {

// A fillet that was taken away, with what is needed to make it again
struct Blend {
  EntityName face = 0;  // of the fillet
  double radius = 0;
  EntityName first = 0, second = 0;  // the faces between which it lies
  WrgPoint3d middle;
  std::vector<EntityName> around{};  // for a ball in a corner: the fillets that it closes
  bool isPassed = false;             // such a corner, round which a wide fillet goes over a narrower one made before it
};

bool HasBlendsBeside(const Topology& body, std::span<const EntityName> faces);
// Those that are no fillets themselves
std::vector<EntityName> WithoutFillets(const Topology& body, std::span<const EntityName> faces);

// The face and all others into which it goes on smoothly along its sides, seen with the pull upwards, also over
// fillets. Those themselves are not among them.
std::vector<EntityName> WallsInChain(const Topology& body, EntityName face, const WrgVector3d& pull);

// Leaves sharp edges where fillets run smoothly into these faces, or in the place of the faces when they are fillets
// themselves, and takes along the fillets into which those go on. When there are none the body stays as it is.
HWxResult TakeBlendsAway(FeatureName feature, const Topology& body, std::span<const EntityName> faces,
                         TopologyPtr& sharp, std::vector<Blend>& blends, bool areFillets = false);

// Rounds the edges between the same faces again. The fillets get their names back.
HWxResult BlendAgain(FeatureName feature, const Topology& body, std::span<const Blend> blends, TopologyPtr& blended);

// A fillet, by the name of its face, with the radius that it is to have
struct BlendRadius {
  EntityName face = 0;
  double radius = 0;
};
// Rounds edges by other radii, each with all into which it goes on.
HWxResult ResizeBlends(FeatureName feature, const Topology& body, std::span<const BlendRadius> fillets,
                       TopologyPtr& resized);

// Moves faces of a solid as OffsetFaces does, and the fillets beside them with them.
HWxResult OffsetBlendedFaces(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                             TopologyPtr& moved, bool numbersFaces = false);

}  // namespace zox
