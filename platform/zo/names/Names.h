#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "zo/body/Topology.h"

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

// The same shape under ids of its own, for a copy that goes into one body with its source.
TopologyPtr Renamed(const Topology& body, FeatureId feature);
// The same shape with other ids for some faces: {old, new}.
using FaceIds = std::unordered_map<EntityId, EntityId>;
TopologyPtr WithIds(const Topology& body, const FaceIds& ids);
TopologyPtr WithPieces(const Topology& body, const FaceIds& ids);  // which stand for pieces of the old ones
// Of the faces that were split and of which one piece is left: with these ids they are themselves again.
FaceIds LastPieces(const Topology& body);

// The id that a face of the body, or one that it was split from, had before it was Renamed; 0: none had.
EntityId IdBefore(const Topology& body, FeatureId feature, EntityId face);
// Other ids for the faces of tools that share one with the blank or a tool before: copies are told apart by their
// count.
std::vector<FaceIds> DistinctIds(FeatureId feature, const Topology& blank, std::span<const TopologyPtr> tools);

// Where the entity with this id stands in a shape: one place, or, of a face that was split, those of all its pieces.
// One that was joined to another stands where that does.
std::vector<std::uint32_t> find_pieces(const Topology& body, EntityKind kind, EntityId id);

}  // namespace zox
