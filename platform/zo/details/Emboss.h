#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/wires/Outlines.h"

// Raised and sunk areas on solids: text on a cover, a pad for a label. The areas lie within their outlines; `into`
// points from there at the body. Their sides are named after the edges of the outlines and their new faces after these,
// so that later features find them after any change of a dimension.
namespace zox {

// The surface below the areas is raised by the height, or sunk when it is below zero.
HWxResult Emboss(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                 double height, TopologyPtr& embossed);

// The plane itself becomes the new face: what stands out of it goes, or what lies below it is filled up, or both. With
// a taper the sides lean outwards by this angle.
enum class EToPlane { CutOff, FillUp, Both };
HWxResult EmbossToPlane(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                        EToPlane way, double taper, TopologyPtr& embossed);

// The areas are wound round the cylinder or cone on which the faces lie and that the plane touches: lengths across it
// stay. Faces are given by their indices.
HWxResult EmbossWrapped(FeatureName feature, const TopologyPtr& body, const Outlines& outlines, const WrgVector3d& into,
                        std::span<const std::uint32_t> faces, double height, TopologyPtr& embossed);

}  // namespace zox
