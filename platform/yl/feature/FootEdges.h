#pragma once

#include <unordered_map>
#include <vector>

#include "ulo/UloRef.h"
#include "zo/body/Entity.h"

class QNxBrepId;
class UloIDed;

// Edges and corners at which features meet the faces that they stand on, as later features know them: a fillet around
// the foot of a boss. They are named after the faces around them, and go along when the features move to other faces.
class FootEdges {
 public:
  using Faces = std::unordered_map<zox::EntityName, zox::EntityName>;  // those that take the place of others

  explicit FootEdges(const std::vector<UloRef<UloIDed>>& features);
  void Follow(const Faces& faces) const;

 private:
  struct Foot {
    UloRef<QNxBrepId> record;
    std::vector<zox::EntityName> beside, ends;
    std::uint64_t number;  // among those with the same faces around them
  };
  static zox::EntityName NameOf(const Foot& foot, std::uint64_t number);
  static bool Read(Foot& foot);

  std::vector<Foot> feet_;
};
