#pragma once

#include <cstddef>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "zo/GeomId.h"
#include "zo/ZOxENTITY.h"

class QNxBody;
class QNxPart;

// The faces, edges or vertices that were picked for one input of a feature, in their order. Its model passes them on in
// both lists: line(L"Faces", faces_) and states.Faces(1, faces_). Bodies change between dialog, line and feature, so
// the entities are looked up when they are needed: Find looks in the part as it is at the present step.
class PickList {
 public:
  static constexpr std::size_t kNoColor = static_cast<std::size_t>(-1);

  // The colour is a place in the colour scheme of the user.
  explicit PickList(zox::EntityKind kind, std::size_t color = kNoColor, int priority = 0)
      : kind_(kind), color_(color), priority_(priority) {}

  const SmartPtr<GZxSelectionSet>& GetSelectionSet() const;  // made on first use
  void SetSelectionSet(const SmartPtr<GZxSelectionSet>& selections) {
    selections_ = selections;
    names_.clear();
  }
  bool IsEmpty() const { return Names().empty(); }
  void Clear();

  // What was picked, whether it is there now or not.
  std::vector<ZOxENTITY> Entities() const;
  void SetEntities(const UloRef<QNxPart>& part, const std::vector<ZOxENTITY>& entities);
  template <class Entity>
  void Set(const UloRef<QNxPart>& part, const std::vector<Entity>& entities) {
    SetEntities(part, {entities.begin(), entities.end()});
  }

  // As a transcript line has them: as they were taken, or read, unless something else was picked since.
  std::vector<_GeomId> Names() const;
  void TakeNames() const;
  void SetNames(std::vector<_GeomId> names);

  // Each once. A face that was split after the present step is found by any of its pieces, and one that was split
  // before is one of its pieces. Fails when one is not there.
  HWxResult Find(const UloRef<QNxPart>& part, std::vector<ZOxENTITY>& found) const;

 private:
  zox::EntityKind kind_;
  std::size_t color_;
  int priority_;
  mutable SmartPtr<GZxSelectionSet> selections_;
  mutable std::vector<_GeomId> names_;  // those taken of the picks, or what a line said
  mutable bool wasPicked_ = false;      // the names are those of picks
};

namespace Picks {
// Selections of an entity of the part's bodies, seen along the path to its body's scene node.
SmartPtr<GZxSelection> Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity);

// What a single name stands for, as PickList::Find has it. Two bodies may have an entity of one name: only these bodies
// are looked through, or all of the part when there are none.
HWxResult Find(const UloRef<QNxPart>& part, _GeomId name, const std::vector<UloRef<QNxBody>>& bodies, ZOxENTITY& found);
}  // namespace Picks
