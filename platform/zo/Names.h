#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "zo/Topology.h"

// Names that follow from those of the faces around an entity.
namespace zox {

// How often a face counts depends on how often it is there.
std::vector<EntityId> FacesBeside(const Topology& body, std::uint32_t edge);
std::vector<EntityId> FacesRound(const Topology& body, std::uint32_t vertex);
std::uint64_t SumOfNames(std::vector<EntityId> names);
EntityId NameOfVertex(std::uint64_t faces);  // their sum
EntityId NameOfLoop(EntityId face, std::uint64_t edges);

// A piece of a face that was split is named after the faces beside it.
std::vector<EntityId> Neighbours(const TopologyLinks& links, const Face& face);  // each once
std::uint64_t NameOfRing(std::vector<EntityId> faces);

// Edges with the same faces around them share a name. A number tells them apart, which they keep from step to step;
// those without one (kNoIndex, or missing) get it in their order.
struct EdgeNumbers {
  std::vector<std::uint32_t> known;                    // by edge
  std::unordered_map<EntityId, std::uint32_t> unused;  // by name: the first that no edge has, or had before
};
std::vector<std::uint32_t> NumbersOf(const TopologyLinks& links);  // none for the edges of wires
void DeriveIds(TopologyLinks& links, const EdgeNumbers& numbers);
TopologyPtr WithNumbers(const Topology& body, std::vector<std::uint32_t> numbers);

}  // namespace zox
