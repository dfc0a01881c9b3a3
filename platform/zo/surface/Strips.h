#pragma once

#include <functional>
#include <span>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"

// Bands that set out from edges of faces. Surfaces are extended by them, and ruled surfaces are made of them.
namespace zox {

// An edge of a body, and the face beside it that gives the directions. Both are indices.
struct StripEdge {
  std::uint32_t edge = kNoIndex;
  std::uint32_t face = kNoIndex;
  EntityName source = 0;  // after which the strip is named; 0: after the edge
};

inline TopoDS_Edge EdgeInFace(const Topology& body, const StripEdge& strip) {
  return EdgeInFace(body, strip.edge, strip.face);
}

// The form of the strips along edges
struct StripForm {
  double width = 0;
  // The direction in which the strip leaves a point of its edge: a vector of length 1
  std::function<gp_Vec(const EdgeFrame&)> direction = [](const EdgeFrame& frame) { return frame.out; };
  // Whether the gap between two strips that meet is filled: straight ones are mitred, others get a face between them.
  bool fillsCorners = true;
  // Whether two strips that cross at an inner corner are cut there. Curved ones are refused.
  bool trimsCorners = true;
  // Whether a straight strip that no other follows is bounded by the line in which the next edge of the face goes on.
  // Else it ends square.
  bool followsEdges = false;
};

// Makes the strips as sheets, joined where they meet. Each face is named after its edge, one in a corner after the
// vertex; its normal is that of the face from which it sets out, where it goes on smoothly. Refuses strips that fold,
// that have no width or that are too wide.
HWxResult MakeStrips(FeatureName feature, const Topology& body, std::span<const StripEdge> edges, const StripForm& form,
                     TopologyPtr& strips);

}  // namespace zox
