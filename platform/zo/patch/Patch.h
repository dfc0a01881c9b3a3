#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Surfaces that fill what edges enclose.
namespace zox {

enum EPatchError : std::uint32_t {
  E_PatchOpen = 0xE00C0050,    // the edges don't enclose anything
  E_PatchCorner = 0xE00C0051,  // an edge can't go on with its face where the next one leaves that
  E_PatchRail = 0xE00C0052,    // ends beside the border, or leaves it in another direction than the faces there
  E_PatchShape = 0xE00C0053,   // no smooth surface fits
};

// A piece of the border: an edge of a body with, for the surface to go on with, a face beside it; or an edge of a wire.
struct PatchEdge {
  enum class EWay { Contact, Tangent, Smooth };

  TopologyPtr body{};
  std::uint32_t edge = kNoIndex;
  std::uint32_t face = kNoIndex;
  EWay way = EWay::Contact;
  double weight = 0;  // how far the surface goes on with the face
};

// The demands on a patch besides its border
struct PatchForm {
  double tension = 0;                // raises all weights, or lowers them when it is below 0
  bool closesGaps = false;           // by straight lines between the ends of the border
  std::vector<TopologyPtr> rails{};  // wires on which the surface lies
  std::vector<WrgPoint3d> points{};  // through which it goes
};

// Makes a face for each ring of edges, named after one of these. They may have any order. Flat rings that lie in others
// are holes.
using PatchBoundary = std::vector<PatchEdge>;
HWxResult Patch(FeatureName feature, std::span<const PatchBoundary> boundaries, const PatchForm& form,
                TopologyPtr& sheet);

}  // namespace zox
