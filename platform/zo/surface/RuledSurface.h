#pragma once

#include "wrg/WrgPoint3d.h"
#include "zo/surface/Strips.h"

namespace zox {

// The direction and length of the lines of a ruled surface
struct RuledForm {
  // Normal and Tangent are those of the face beside each edge, the vector is the same for all.
  enum class EWay { Normal, Tangent, Vector };

  EWay way = EWay::Normal;
  WrgVector3d vector;
  double distance = 0;  // below 0: to the other side
  // The angle from the normal outwards, from the tangent towards the normal, or of the vector about each edge
  double angle = 0;
  bool trimsCorners = true;
  bool fillsCorners = true;
};

// Makes a sheet of straight lines that set out from edges of a body. Refuses one that would fold or cross itself.
HWxResult RuleFromEdges(FeatureName feature, const Topology& body, std::span<const StripEdge> edges,
                        const RuledForm& form, TopologyPtr& surface);

// Makes such a sheet from a wire, along the vector. The angle turns that about the way of the wire.
HWxResult RuleFromWire(FeatureName feature, const Topology& wire, const RuledForm& form, TopologyPtr& surface);

}  // namespace zox
