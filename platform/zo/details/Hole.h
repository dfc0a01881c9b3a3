#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/BBox.h"
#include "zo/body/Topology.h"

namespace zox {

enum EHoleError : std::uint32_t {
  E_BadMouth = 0xE00C0042,  // a counterbore or sink that is no wider than the hole, or as deep
  E_ThinWall = 0xE00C0043,  // a hole that touches a side of the body or another hole
  E_HoleTooLarge = 0xE00C0061
};

// The form of a drilled hole. Depths count from the point at which it is drilled.
struct HoleForm {
  double radius = 0;
  double depth = 0;       // as far as it has the full radius; 0: through all
  double tip = 0;         // angle of the cone at its end; 0 or a straight one: it ends flat
  double mouth = 0;       // radius of a counterbore or a countersink; 0: neither
  double mouthDepth = 0;  // of a counterbore
  double mouthAngle = 0;  // of a countersink
};

struct HolePlace {
  WrgPoint3d point;
  WrgVector3d into;          // the way that the drill goes
  std::uint64_t source = 0;  // what the hole is named after
};

// A tool that drills a hole
struct HoleTool {
  TopologyPtr shape;
  // The way on which the drill comes, as far as the space goes. Null where something of the body stands in it, and for
  // holes of a given depth.
  TopologyPtr above{};
};

// Makes the tools for holes in a solid. Those through all also go through the space: others may use them there.
HWxResult MakeHoleTools(FeatureName feature, const Topology& body, const HoleForm& form,
                        std::span<const HolePlace> places, const Topology* end, FeatureName owner, const BBox& space,
                        std::vector<HoleTool>& tools);
// Has tools begin where the material does in which their mouths lie: a hole through all is never closed above.
HWxResult OpenMouths(FeatureName feature, std::span<const HoleTool> tools, const TopologyPtr& body,
                     std::vector<TopologyPtr>& opened);

// Drills holes into a solid, alike all of them. With `end`, a sheet of one face, they end at its surface instead. With
// an `owner`, their faces have names of their own: others get the same holes.
HWxResult DrillHoles(FeatureName feature, const Topology& body, const HoleForm& form, std::span<const HolePlace> places,
                     const Topology* end, TopologyPtr& drilled, FeatureName owner = 0);

}  // namespace zox
