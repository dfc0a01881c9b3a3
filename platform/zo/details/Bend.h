#pragma once

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

enum EBendError : std::uint32_t {
  E_BendTooTight = 0xE00C0047,   // the body is as thick as the radius, on the inside
  E_BendMeetsBody = 0xE00C0048,  // the part that turns runs into the rest
  E_BendMissesBody = 0xE00C004C  // nothing lies in the arc
};

// A line in the plane that a body lies at. What lies beyond the line turns, about an axis along it.
struct BendForm {
  WrgPoint3d point;    // of the line, where the arc begins
  WrgVector3d beyond;  // across the line, to the part that turns
  WrgVector3d normal;  // of the plane. It keeps its length through the bend
  double radius = 0;   // at the plane; above zero the body bends to where the normal points, below zero away from it
  double angle = 0;
};

// Bends a solid. What the arc was made from is bent with it, holes and all.
HWxResult Bend(FeatureName feature, const Topology& body, const BendForm& form, TopologyPtr& bent);

}  // namespace zox
