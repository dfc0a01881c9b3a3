#pragma once

#include <span>
#include <vector>

#include "zo/Topology.h"

// Names that follow from those of the faces around an entity.
namespace zox {

// How often a face counts depends on how often it is there.
std::vector<EntityId> FacesBeside(const Topology& body, std::uint32_t edge);
std::vector<EntityId> FacesRound(const Topology& body, std::uint32_t vertex);
EntityId NameOfVertex(std::uint64_t faces);  // their sum
EntityId NameOfLoop(EntityId face, std::uint64_t edges);

// A piece of a face that was split is named after the faces beside it.
std::vector<EntityId> Neighbours(const TopologyLinks& links, const Face& face);  // each once
std::uint64_t NameOfRing(std::vector<EntityId> faces);

}  // namespace zox
