#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint2d.h"
#include "wrg/WrgPoint3d.h"
#include "zo/wires/Outlines.h"

class WrgMatrix3d;

// What sketches give to the modeler: wires, and the solids made from them
namespace zox {

// A piece of a wire in the coordinates of its plane: a line, or an arc that turns counter-clockwise from start to end.
// A circle ends where it starts.
struct PlaneCurve {
  std::uint64_t source = 0;  // names the edge: the same piece has the same name in every wire
  WrgPoint2d start{};
  WrgPoint2d end{};
  bool isArc = false;
  WrgPoint2d centre{};
};

// Makes a wire of pieces that follow each other; some may run backwards.
HWxResult MakeWire(FeatureName feature, std::span<const PlaneCurve> curves, const WrgMatrix3d& plane,
                   TopologyPtr& wire);

// Moves the areas within outlines along a path. With a taper the sides lean outwards by this angle.
HWxResult Extrude(FeatureName feature, const Outlines& outlines, const WrgVector3d& path, double taper,
                  TopologyPtr& solid);

// Turns the areas within outlines about an axis in their plane, counter-clockwise when that points at the viewer. The
// axis may bound an area but not cross it. In a full turn by a feature of an earlier release, flat faces are numbered
// instead of named after their edges, and nobody looks whether an outline touches itself.
HWxResult Revolve(FeatureName feature, const Outlines& outlines, const WrgPoint3d& point, const WrgVector3d& direction,
                  double angle, TopologyPtr& solid, bool isOfEarlierRelease = false);

}  // namespace zox
