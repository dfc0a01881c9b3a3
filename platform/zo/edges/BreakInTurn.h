#pragma once

#include <functional>

#include "zo/edges/BreakEdges.h"

namespace zox {

// Ways to break edges at once, and to tell whether that has changed anything else
struct EdgeWork {
  std::function<HWxResult(const Topology& body, const std::vector<EdgePlaces>& edges, TopologyPtr& broken)> atOnce;
  std::function<HWxResult(const Topology& body, const std::vector<EdgePlaces>& edges, const Topology& broken)> check;
};

// Breaks edges of a solid one after the other where that can't be done at once: first those that meet no others, and in
// corners the convex ones before the others or after them.
HWxResult BreakInTurn(const Topology& body, const std::vector<EdgePlaces>& edges, const EdgeWork& work,
                      TopologyPtr& broken);

}  // namespace zox
