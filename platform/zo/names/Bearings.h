#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

// The marks by which an entity is known besides its name, to find it again when that is lost. A name changes with each
// face that meets the entity, while people know an edge by the faces on both sides, wherever it ends, and a piece of a
// face by the face that was parted. The name of an edge that has twins says little once their number has changed: both
// ends of a bore through a pipe are such. So does that of a corner of a sheet, which is known by its edges.
struct Bearings {
  std::vector<EntityName> faces;                // KnownFaces
  std::vector<EntityName> signs;                // further faces there, when others have the same; of a vertex its edges
  std::vector<std::vector<EntityName>> others;  // and those of each of the others
  std::uint32_t twins = 0;                      // that an edge had
  std::vector<WrgPoint3d> places;               // on it, and on others that no sign tells from it

  bool operator==(const Bearings&) const = default;
  template <class V>
  void Members(V visit) {
    visit(faces);
    visit(signs);
    visit(others);
    visit(twins);
    visit(places);
  }
};

// Without faces when it could not be told from others.
Bearings TakeBearings(const Topology& body, EntityKind kind, EntityName name);

// What told an entity, for those who want to know why it was that one
enum class FoundBy { Nothing, Name, Pieces, Faces, Place, Edges, Source };
// The names that the entity has now: one, or those of the pieces that it is in. A loop may have become part of a larger
// one: then it is gone.
std::vector<EntityName> Find(const Topology& body, EntityKind kind, EntityName name, const Bearings& bearings,
                             FoundBy* by = nullptr);

}  // namespace zox
