#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "zo/body/Topology.h"

// Names that follow from those of the faces around an entity
namespace zox {

// The names of the faces at an edge or a vertex, each as often as it is there
std::vector<EntityName> FacesBeside(const Topology& body, std::uint32_t edge);
std::vector<EntityName> FacesRound(const Topology& body, std::uint32_t vertex);
EntityName NameOfVertex(std::uint64_t faces);  // of the sum of its faces
EntityName NameOfLoop(EntityName face, std::uint64_t edges);

// The parts of a name for a piece of a face that was split: it is named after the faces beside it.
std::vector<EntityName> Neighbours(const TopologyLinks& links, const Face& face);  // each once
std::uint64_t NameOfRing(std::vector<EntityName> faces);

// The numbers that tell edges with the same faces around them apart, for these share a name. They keep them from step
// to step; those without one (kNoIndex, or missing) get it in their order.
struct EdgeNumbers {
  std::vector<std::uint32_t> known;                      // by edge
  std::unordered_map<EntityName, std::uint32_t> unused;  // by name: the first that no edge has, or had before
};
std::vector<std::uint32_t> NumbersOf(const TopologyLinks& links);  // none for the edges of wires
void DeriveNames(TopologyLinks& links, const EdgeNumbers& numbers);
TopologyPtr WithNumbers(const Topology& body, std::vector<std::uint32_t> numbers);

// The same shape under names of its own, for a copy that goes into one body with its source.
TopologyPtr Renamed(const Topology& body, FeatureName feature);
// New names for some faces: {old, new}
using NewNames = std::unordered_map<EntityName, EntityName>;
TopologyPtr WithNames(const Topology& body, const NewNames& names);
TopologyPtr WithPieces(const Topology& body, const NewNames& names);  // the new names stand for pieces of the old ones
// The same with further origins of faces
using Origins = std::vector<std::pair<EntityName, EntityName>>;  // {face, what it comes from}
TopologyPtr WithOrigins(const Topology& body, const Origins& origins);
// New names for the faces that were split and of which one piece is left: with these they are themselves again.
NewNames LastPieces(const Topology& body);

// The name that a face of the body, or one that it was split from, had before it was Renamed; 0: none had.
EntityName NameBefore(const Topology& body, FeatureName feature, EntityName face);
// New names for the faces of tools that share one with the blank or a tool before: copies are told apart by their
// count.
std::vector<NewNames> DistinctNames(FeatureName feature, const Topology& blank, std::span<const TopologyPtr> tools);

// The places of the entity with this name in a shape: one, or, of a face that was split, those of all its pieces. A
// face that was joined to another stands where that does.
std::vector<std::uint32_t> find_pieces(const Topology& body, EntityKind kind, EntityName name);

}  // namespace zox
