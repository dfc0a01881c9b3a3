#pragma once

#include "zo/faces/Draft.h"

// Draft for faces that are to turn by themselves: the kernel would take along those into which they go on smoothly.
namespace zox {

// Whether one of the faces goes on smoothly into a face that is not among them.
bool HaveSmoothNeighbours(const Topology& body, std::span<const FaceDraft> faces);

// Tilts faces by cutting off what stands out of the tilted planes. Refuses a face that is not flat, and one that would
// have to leave the body, where it would come off from its smooth neighbours.
HWxResult DraftAlone(FeatureName feature, const Topology& body, const WrgVector3d& pull,
                     std::span<const FaceDraft> faces, TopologyPtr& drafted);

}  // namespace zox
