#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "zo/body/Topology.h"

// Names that follow from those of the faces around an entity.
namespace zox {

// How often a face counts depends on how often it is there.
std::vector<EntityName> FacesBeside(const Topology& body, std::uint32_t edge);
std::vector<EntityName> FacesRound(const Topology& body, std::uint32_t vertex);
std::uint64_t SumOfNames(std::vector<EntityName> names);
EntityName NameOfVertex(std::uint64_t faces);  // their sum
EntityName NameOfLoop(EntityName face, std::uint64_t edges);

// A piece of a face that was split is named after the faces beside it.
std::vector<EntityName> Neighbours(const TopologyLinks& links, const Face& face);  // each once
std::uint64_t NameOfRing(std::vector<EntityName> faces);

// Edges with the same faces around them share a name. A number tells them apart, which they keep from step to step;
// those without one (kNoIndex, or missing) get it in their order.
struct EdgeNumbers {
  std::vector<std::uint32_t> known;                      // by edge
  std::unordered_map<EntityName, std::uint32_t> unused;  // by name: the first that no edge has, or had before
};
std::vector<std::uint32_t> NumbersOf(const TopologyLinks& links);  // none for the edges of wires
void DeriveNames(TopologyLinks& links, const EdgeNumbers& numbers);
TopologyPtr WithNumbers(const Topology& body, std::vector<std::uint32_t> numbers);

// The same shape under ids of its own, for a copy that goes into one body with its source.
TopologyPtr Renamed(const Topology& body, FeatureName feature);
// The same shape with other ids for some faces: {old, new}.
using NewNames = std::unordered_map<EntityName, EntityName>;
TopologyPtr WithNames(const Topology& body, const NewNames& ids);
TopologyPtr WithPieces(const Topology& body, const NewNames& ids);  // which stand for pieces of the old ones
// Of the faces that were split and of which one piece is left: with these ids they are themselves again.
NewNames LastPieces(const Topology& body);

// The id that a face of the body, or one that it was split from, had before it was Renamed; 0: none had.
EntityName NameBefore(const Topology& body, FeatureName feature, EntityName face);
// Other ids for the faces of tools that share one with the blank or a tool before: copies are told apart by their
// count.
std::vector<NewNames> DistinctNames(FeatureName feature, const Topology& blank, std::span<const TopologyPtr> tools);

// Where the entity with this id stands in a shape: one place, or, of a face that was split, those of all its pieces.
// One that was joined to another stands where that does.
std::vector<std::uint32_t> find_pieces(const Topology& body, EntityKind kind, EntityName id);

}  // namespace zox
