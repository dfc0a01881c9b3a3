#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

// A face to tilt about the line or circle in which it meets the neutral plane.
struct FaceDraft {
  EntityName face = 0;
  double angle = 0;  // from the pull, whatever the face had before
  WrgPoint3d point;  // of the neutral plane
  WrgVector3d normal;
};

// Tilts faces of a solid. A positive angle takes material off on the side of the neutral plane to which the pull
// points, and adds it on the other. Faces that go on smoothly turn, too. All names stay.
HWxResult DraftFaces(FeatureName feature, const Topology& body, const WrgVector3d& pull,
                     std::span<const FaceDraft> faces, TopologyPtr& drafted);

// Sets the neutral plane so that an edge of the face stays: for a straight one the plane through it and the face's
// normal, for a circle its own.
HWxResult HoldEdge(const Topology& body, EntityName edge, FaceDraft& draft);

}  // namespace zox
