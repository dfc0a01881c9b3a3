#pragma once

#include <optional>
#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Faces that lie flush are one, which keeps the outlines of those that it took in: its parts. A place on it, or on an
// edge beside it, has the name of the part that is there. That finds the whole, and when the faces part again, the one
// that was meant.
namespace zox {

// The parts of a face by their places in the links' `joined`; none when it has always been one.
std::vector<std::uint32_t> PartsOf(const Topology& body, std::uint32_t face);
// The place of the entity that has this name itself, not as a part or a place on it; kNoIndex without one.
std::uint32_t FindOwn(const Topology& body, EntityKind kind, EntityName name);

// The places of the faces at an entity: two of an edge, and as many as there are of a vertex
std::vector<std::uint32_t> FacesAround(const Topology& body, EntityKind kind, std::uint32_t index);

// The loop that is the only border of a face, which is known by the face. Walls that run round have two or none.
std::uint32_t BorderOf(const Topology& body, std::uint32_t face);

// Whether any of the part that is known by these faces lies on that piece of a face or edge; also when there have never
// been parts.
bool Reaches(const Topology& body, EntityKind kind, std::uint32_t piece, const std::vector<EntityName>& known);
// Whether others lie there on each face around it. Outlines that a pushed face has left behind tell nothing.
bool IsOfOthers(const Topology& body, EntityKind kind, std::uint32_t piece, const std::vector<EntityName>& known);

// The faces by which people know an entity, as they were before cuts parted them; sorted. Where one has parts, the one
// that is there. A name that tells none means the part in the middle, and of a whole face the first.
std::vector<EntityName> KnownFaces(const Topology& body, EntityKind kind, EntityName name);
EntityName WholeOf(const Topology& body, EntityName face);
// The same of several faces. Those with parts count with all of them: which one is there does not matter.
std::vector<EntityName> WholesOf(const Topology& body, const std::vector<std::uint32_t>& faces);
// Whether a face, or a part of it, is that one or a piece of it.
bool IsFrom(const Topology& body, std::uint32_t face, EntityName ancestor);

// The name of an entity where it is known by these faces, and where it has this point.
EntityName NameBy(const Topology& body, EntityKind kind, std::uint32_t index, const std::vector<EntityName>& known);
EntityName NameAt(const Topology& body, EntityKind kind, std::uint32_t index, const WrgPoint3d& point);
// The name of an edge in a loop of this name: where that is known by a part of its face, the name beside the part.
EntityName NameInLoop(const Topology& body, std::uint32_t edge, EntityName loop);
// A point on a part, or on the edge beside it, that has this name; nothing for entities without parts.
std::optional<WrgPoint3d> PlaceOfPart(const Topology& body, EntityKind kind, EntityName name);

// A name for all edges between these faces, by which people know them. It serves where no single edge can be named: one
// that is in pieces in a part stands for another number of them in the next.
inline constexpr std::uint64_t kBetween = 4711;
EntityName NameBetween(const std::vector<EntityName>& known);
std::vector<std::uint32_t> EdgesBetween(const Topology& body, EntityName name);

// The places that these names mean: {name, index}, sorted.
std::vector<std::pair<EntityName, std::uint32_t>> NamesOfParts(const Topology& body, EntityKind kind);

}  // namespace zox
