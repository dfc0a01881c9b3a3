#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

namespace zox {

// The marks by which an entity is known besides its name, to find it again when that is lost. A name changes with each
// face that meets the entity, while people know an edge by the faces on both sides, wherever it ends, and a piece of a
// face by the face that was parted. The name of an edge that has twins says little once their number has changed: both
// ends of a bore through a pipe are such.
struct Bearings {
  std::vector<EntityName> faces;  // as from WholeFaces
  std::vector<EntityName> signs;  // further faces there, which tell it from others that have the same
  std::vector<std::pair<EntityName, EntityName>> joined;  // faces that have become part of these, see TopologyLinks
  std::uint32_t twins = 0;                                // the number of twins, for an edge
  std::vector<WrgPoint3d> places;                         // points on it, and on others that no sign tells from it

  bool operator==(const Bearings&) const = default;
  template <class V>
  void Members(V visit) {
    visit(faces);
    visit(signs);
    visit(joined);
    visit(twins);
    visit(places);
  }
};

// The faces by which people know an entity, as they were before cuts parted them.
std::vector<EntityName> WholeFaces(const Topology& body, EntityKind kind, std::uint32_t index);
// The bearings of an entity as it is now; without faces when it could not be told from others.
Bearings TakeBearings(const Topology& body, EntityKind kind, std::uint32_t index);
// The places of the entity: one, or those of the pieces that it is in now. A loop may have become part of a larger one:
// then it is gone.
std::vector<std::uint32_t> Find(const Topology& body, EntityKind kind, EntityName name, const Bearings& bearings);

}  // namespace zox
