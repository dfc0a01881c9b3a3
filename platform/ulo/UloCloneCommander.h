#pragma once

#include <unordered_map>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class UloIDed;
class UloMetaType;
class UloSegment;

// Copies a group of objects. References among them lead to the copies, or to what their targets are mapped to; all
// others are kept.
class UloCloneCommander {
 public:
  // Copies of objects in one segment are made in another; by default beside their source.
  void MapSegment(UloSegment* source, UloSegment* target) { segments_[source] = target; }
  void MapObject(const UloRefBase& source, const UloRefBase& target) { targets_[source.Key()] = target; }
  void Add(const UloRefBase& source) { sources_.push_back(UloRef<UloIDed>::Trusted(source)); }
  // The copy is of a base class, and has the fields of that.
  void Add(const UloRefBase& source, const UloMetaType* base) {
    bases_[source.Key()] = base;
    Add(source);
  }
  // The first failure of a class's PostClone; the copies are made in any case.
  HWxResult CloneObjects(int = 0, int = 3);
  // An object that is there already refers to what its references are mapped to, but for those to its users.
  void Redirect(const UloRefBase& object) const;

  const std::vector<UloRef<UloIDed>>& Clones() const { return clones_; }  // in the order of their sources
  UloRef<UloIDed> SourceOfClone(const UloRefBase& clone) const;           // null for what is no copy
  // The copy of an object or what it is mapped to, else the object itself.
  template <class T>
  UloRef<T> CloneOf(const UloRef<T>& source) const {
    return UloRef<T>::Trusted(Target(source));
  }

 private:
  const UloRefBase& Target(const UloRefBase& source) const;
  void MakeClones();
  void CopyFields(size_t from);

  std::unordered_map<UloSegment*, UloSegment*> segments_;
  std::unordered_map<uint64_t, UloRefBase> targets_;
  std::unordered_map<uint64_t, const UloMetaType*> bases_;
  std::unordered_map<uint64_t, UloRef<UloIDed>> sourceOf_;
  std::vector<UloRef<UloIDed>> sources_, clones_;
};
