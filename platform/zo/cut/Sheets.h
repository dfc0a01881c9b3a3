#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/BBox.h"
#include "zo/body/Topology.h"

// Sheets to cut bodies with. `around` is the box of what is to be cut: the sheets reach past it. Their one face is
// named after the feature, so a cut with a moved sheet gives the same names. The front is the side to which the normal
// points.
namespace zox {

HWxResult PlaneSheet(FeatureName feature, const WrgPoint3d& point, const WrgVector3d& normal, const BBox& around,
                     TopologyPtr& sheet);

// The wall that a wire of a plane leaves when it moves both ways along the normal of that plane. Its front is left of
// the wire for one who has the normal pointing at him. Each face is named after its edge.
HWxResult WallSheet(FeatureName feature, const Topology& wire, const WrgVector3d& normal, const BBox& around,
                    TopologyPtr& sheet);

// The area within closed wires of one plane, with holes where wires lie in others.
HWxResult AreaSheet(FeatureName feature, std::span<const TopologyPtr> wires, TopologyPtr& sheet);

// A face within a closed wire in space, flat when the wire is.
HWxResult PatchSheet(FeatureName feature, const Topology& wire, TopologyPtr& sheet);

// The parts of a sheet that hang together, each by itself.
HWxResult PartSheets(FeatureName feature, const Topology& sheet, std::vector<TopologyPtr>& parts);

// A face of a body by itself.
HWxResult FaceSheet(FeatureName feature, const Topology& body, std::uint32_t face, TopologyPtr& sheet);

}  // namespace zox
