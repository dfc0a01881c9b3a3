#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "zo/entities/GeomId.h"
#include "zo/handles/ZOxENTITY.h"

class QNxBody;
class QNxPart;

// The faces, edges or vertices that were picked for one input of a feature, in their order. Its model passes them on in
// both lists: line(L"Faces", faces_) and states.Faces(1, faces_). Bodies change between dialog, line and feature: the
// picks get names while they are there, and are looked up by these when they are needed.
class PickList {
 public:
  static constexpr std::size_t kNoColor = static_cast<std::size_t>(-1);

  // The colour is a place in the colour scheme of the user.
  explicit PickList(zox::EntityKind kind, std::size_t color = kNoColor, int priority = 0)
      : kind_(kind), color_(color), priority_(priority) {}

  const SmartPtr<GZxSelectionSet>& GetSelectionSet() const;  // made on first use
  void SetSelectionSet(const SmartPtr<GZxSelectionSet>& selections) {
    Clear();
    selections_ = selections;
  }
  std::string_view KindName() const;
  bool IsEmpty() const { return Names().empty(); }
  void Clear();

  // The entities that were picked, whether they are there now or not.
  std::vector<ZOxENTITY> Entities() const;
  // A list that was made by hand has the whole face, where the pick may mean a part of it that lies flush with others.
  ZOxENTITY AsPicked(const ZOxENTITY& entity) const;
  // The same picks keep their names.
  void SetEntities(const UloRef<QNxPart>& part, const std::vector<ZOxENTITY>& entities);
  template <class Entity>
  void Set(const UloRef<QNxPart>& part, const std::vector<Entity>& entities) {
    SetEntities(part, {entities.begin(), entities.end()});
  }

  // The names of just these picks, new ones as soon as something else is picked; or what a line said.
  const std::vector<_GeomId>& Names() const;
  void SetNames(std::vector<_GeomId> names);
  // Names of older lines tell no body: each is that of the owner in its place.
  void LookIn(const std::vector<UloRef<QNxBody>>& owners);

  // Adds what the names stand for at the present step, each once, and fails when one is not there. From then on the
  // names are those of what was found, so that a line says where a replay has to look.
  HWxResult Find(const UloRef<QNxPart>& part, std::vector<ZOxENTITY>& found) const;
  // Finds one entity for each name.
  HWxResult FindEach(const UloRef<QNxPart>& part, const std::vector<UloRef<QNxBody>>& bodies,
                     std::vector<ZOxENTITY>& found) const;

 private:
  zox::EntityKind kind_;
  std::size_t color_;
  int priority_;
  mutable SmartPtr<GZxSelectionSet> selections_;
  mutable std::vector<_GeomId> names_;
  mutable std::vector<ZOxENTITY> named_;  // to which the names belong; none for those of a line
};

namespace Picks {
// Selections of an entity of the part's bodies, seen along the path to its body's scene node.
SmartPtr<GZxSelection> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity);

// Finds what a single name stands for, as PickList::Find has it. The bodies serve names from lines that tell none;
// without them all of the part are looked through.
HWxResult Find(const UloRef<QNxPart>& part, _GeomId& name, const std::vector<UloRef<QNxBody>>& bodies,
               ZOxENTITY& found);
}  // namespace Picks
