#pragma once

#include <optional>
#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Thin walls that grow from wires of one plane to a body.
namespace zox {

// A wire from which a wall grows
struct RibWire {
  TopologyPtr wire;
  // The middle of one of its edges, and how the wire runs there: that tells its left from its right, seen with the
  // normal of the plane towards the viewer.
  WrgPoint3d middle;
  WrgVector3d along;
};

// A round post that stands in the wall, along the normal of the plane
struct RibPost {
  std::uint64_t source = 0;  // names its faces
  WrgPoint3d point;          // in the plane
};

// The form of the walls: how thick they are, and where they grow to
struct RibRule {
  WrgVector3d normal;                // of the plane
  bool inPlane = false;              // the wall grows in the plane, not along the normal
  bool flipped = false;              // to the left of the wires, not to their right, or against the normal
  std::optional<double> distance{};  // none: up to the body
  // The thickness on both sides: right and left of the wires, or in front of the plane and behind it
  double front = 0, back = 0;
  bool extended = true;      // the wires go on to the body
  double taper = 0;          // each side leans outwards on the way
  bool thickAtRoot = false;  // the thickness is the one at the body

  std::vector<RibPost> posts{};
  double postDiameter = 0;  // where they begin
  double postOffset = 0;    // how far that is from the plane, away from the body
  double postTaper = 0;

  bool onlyWalls = false;  // the result is what is added
};

// Adds the walls to the body. Refuses one that finds no body to end on, or does not hang together with it.
HWxResult GrowRib(FeatureName feature, const TopologyPtr& body, std::span<const RibWire> wires, const RibRule& rule,
                  TopologyPtr& ribbed);

}  // namespace zox
