#pragma once

#include <functional>
#include <set>
#include <vector>

#include "zo/body/Topology.h"

struct ShrinkWrapOptions;

// Work on one shape of a shrink-wrap, wherever it stands
struct BodyWorkItem {
  zox::TopologyPtr body;
  std::vector<zox::EntityName> preservedFaces = {};  // what they belong to stays
  std::set<std::vector<zox::EntityName>> left = {};  // the faces of each feature that could not be removed
};

// Takes small features off all bodies, in all threads, and closes what is left of holes and cuts when asked to.
void RemoveFeatures(std::vector<BodyWorkItem>& items, const ShrinkWrapOptions& options);

// Runs the work in all threads, or in this one alone where the environment says so.
void RunBodyWorkers(std::size_t count, const std::function<void(std::size_t)>& work);
