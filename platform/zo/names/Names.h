#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "zo/body/Topology.h"

// Names that follow from those of the faces around an entity
//
// What is what, in names:
//   name    the number of an entity in its body, made of other names; nothing else in the body has it
//   piece   a face that a cut has left of a larger one; it is named after the faces beside it
//   origin  the face from which a piece was split, or from which a new face was made
//   whole   the face that people see in a piece or a part: the oldest one that it comes from
//   part    what a face was before it was joined to others that lie flush; the face has the name of its first part
//   known   how people tell an edge: by the wholes on both sides of it, wherever it ends
//   twin    an edge with the same faces around it as another one; a number tells them apart
//   sign    a further face, by which entities that are known alike are told apart
//   place   a point on an entity, which counts when no sign tells it from others
//
// One face through a cut, a join and a pattern: the top T of a bar is cut across by a groove. Both halves are pieces
// with names of their own, and T is their origin and their whole: who picked T finds both. When one of them is cut away
// the other is T again. Another bar is joined flush to it: the face is T still, and has the top B of the other bar as a
// further part, so that a hole that was placed on B stays there. A pattern repeats the bar: the copy of T is named
// after T and its place in the pattern, and NameBefore leads from it back to T.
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
TopologyPtr Renamed(const Topology& body, const NewNames& names);  // also where others come from them
TopologyPtr WithNames(const Topology& body, const NewNames& names);
TopologyPtr WithPieces(const Topology& body, const NewNames& names);  // the new names stand for pieces of the old ones
// The same with further origins of faces
using Origins = std::vector<std::pair<EntityName, EntityName>>;  // {face, what it comes from}
TopologyPtr WithOrigins(const Topology& body, const Origins& origins);
// The same without the parts of its faces that lie beside the body. A piece of another one has all that its faces had.
TopologyPtr WithOwnParts(const Topology& body);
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
