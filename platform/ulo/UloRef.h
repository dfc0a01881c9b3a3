#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <vector>

#include "ulo/UloSlot.h"

// A reference to a persistent object of any segment or database. It stays safe whatever becomes of the target:
// null, not read yet (read when it is first needed), loaded, gone (deleted, or its creation undone; valid again
// when undo revives the object) or bogus (file, segment or class not found).
class UloRefBase {
 public:
  UloRefBase() = default;
  explicit UloRefBase(const UloIDed* object);
  UloRefBase(UloSlot* slot, uint64_t key) : slot_(slot), key_(key) {}

  bool IsNull() const { return key_ == 0; }
  bool HasTarget() const { return Live() && slot_->state != UloSlot::State::Gone; }
  bool IsLoaded() const { return Live() && slot_->object && slot_->state == UloSlot::State::Alive; }
  bool IsTargetBogus() const { return Live() && slot_->state == UloSlot::State::Bogus; }

  // The object, read from the file when nobody has needed it before; null when there is none.
  UloIDed* Target() const { return IsLoaded() ? slot_->object : Read(); }
  void LoadTarget() const { Target(); }
  UloIDed* Needed() const {
    UloIDed* target = Target();
    if (!target) [[unlikely]]
      Missing();
    return target;
  }

  // Known without reading the target; null when there is none.
  const UloMetaType* TypeOf() const { return Live() ? slot_->type : nullptr; }
  UloSegment* Segment() const { return Live() ? slot_->segment : nullptr; }
  uint32_t Id() const { return Live() ? slot_->id : 0; }
  uint64_t Key() const { return key_; }
  UloSlot* Slot() const { return Live() ? slot_ : nullptr; }

  friend bool operator==(const UloRefBase& a, const UloRefBase& b) { return a.key_ == b.key_; }
  friend std::strong_ordering operator<=>(const UloRefBase& a, const UloRefBase& b) { return a.key_ <=> b.key_; }

 protected:
  bool IsA(const UloMetaType* type) const;

 private:
  bool Live() const { return slot_ && slot_->key == key_; }
  UloIDed* Read() const;
  [[noreturn]] void Missing() const;

  UloSlot* slot_ = nullptr;
  uint64_t key_ = 0;
};

template <class T>
class UloRef : public UloRefBase {
 public:
  UloRef() = default;
  UloRef(std::nullptr_t) {}
  UloRef(const T* object) : UloRefBase(object) {}

  // Converts to a base class as it is; to any other class only when the target is of it, else to null. Nothing is read
  // for it.
  template <class U>
  requires(!std::same_as<U, T>) UloRef(const UloRef<U>& other)
  requires std::derived_from<U, T> : UloRefBase(other) {}
  template <class U>
  requires(!std::same_as<U, T>) explicit UloRef(const UloRef<U>& other) requires(!std::derived_from<U, T>)
      : UloRefBase(other) {
    if (!IsA(T::Meta())) *this = {};
  }
  explicit UloRef(const UloRefBase& other) : UloRefBase(other) {
    if (!IsA(T::Meta())) *this = {};
  }
  // Converts without a test, for the store, which knows what it stored.
  static UloRef Trusted(const UloRefBase& other) {
    UloRef ref;
    static_cast<UloRefBase&>(ref) = other;
    return ref;
  }

  T* Get() const { return static_cast<T*>(Target()); }
  // Access to the object. Without one it throws: what needed it ends there, and its transaction takes back what it has
  // done.
  T* operator->() const { return static_cast<T*>(Needed()); }
  T& operator*() const { return *operator->(); }
  // There is an object to work with, though it may not have been read yet.
  explicit operator bool() const { return HasTarget() && !IsTargetBogus(); }
};

using UloRefVect = std::vector<UloRef<UloIDed>>;

template <>
struct std::hash<UloRefBase> {
  size_t operator()(const UloRefBase& ref) const noexcept { return ref.Key() * 0x9E3779B97F4A7C15u; }
};
template <class T>
struct std::hash<UloRef<T>> : std::hash<UloRefBase> {};
