#pragma once

#include <cstdint>
#include <vector>

#include "zo/body/Topology.h"

namespace zox {

// A detail of a solid that it can do without: a hole, a pocket, a round or a chamfer. Faces and loops are given by
// their index.
struct SmallFeature {
  enum EKind : std::uint16_t { Round = 1, Chamfer = 2, Revolved = 8, Pocket = 16, Hole = 64, Tunnel = 512 };

  EKind kind = Pocket;
  bool isCut = true;                 // false: a boss, a hollow with a boss in it, or a blend that fills a corner
  std::vector<std::uint32_t> faces;  // that go with it
  std::vector<std::uint32_t> rims;   // inner loops of faces that stay
  std::uint32_t sides[2] = {kNoIndex, kNoIndex};  // faces between which a round or chamfer lies
  double size = 0;                                // radius of a hole or round, distances of a chamfer
  double other = 0;

  bool IsBlend() const { return kind == Round || kind == Chamfer; }
};

// Finds the details that other faces surround, or that lie between two faces; notches and open slots are none. Some lie
// within others: a hole in the floor of a pocket is a feature, too.
std::vector<SmallFeature> FindSmallFeatures(const Topology& body);

double GetLoopPerimeter(const Topology& body, std::uint32_t loop);

}  // namespace zox
