#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Wires in space, for what is made along a path or between edges.
namespace zox {

// A curve between two points. A circle ends where it starts, a spline goes through all its points.
struct SpaceCurve {
  enum class Kind : std::uint8_t { Line, Arc, Spline, Helix };

  std::uint64_t source = 0;  // names the edge: the same curve has the same name in every wire
  Kind kind = Kind::Line;
  std::vector<WrgPoint3d> points;  // from start to end
  // The axis about which an arc turns, counter-clockwise when it points at the viewer. So does a helix, which rises
  // along it.
  WrgPoint3d centre;
  WrgVector3d axis;
  double pitch = 0;  // rise of a turn; below zero it goes down
  double turns = 0;

  WrgPoint3d Start() const { return points.empty() ? WrgPoint3d() : points.front(); }
  WrgPoint3d End() const;
};

// Makes a wire of curves that follow each other; some may run backwards.
HWxResult MakeWire(FeatureName feature, std::span<const SpaceCurve> curves, TopologyPtr& wire);

struct EdgeOf {
  TopologyPtr body;
  std::uint32_t edge = kNoIndex;
};
// Makes wires of edges in any order: each as long as it can be.
HWxResult JoinEdges(FeatureName feature, std::span<const EdgeOf> edges, std::vector<TopologyPtr>& wires);

}  // namespace zox
