#pragma once

#include <type_traits>

#include "ulo/Ulo.h"

class UloCell;

// Keeps a pointer in memory that transactions track: an undo brings the former one back. Null when the object it points
// to is gone.
class UloTransactedPtrBase {
 public:
  // The database whose transactions it follows; before the first store. It stays the same from then on.
  void DbPointee(UloDatabase* database);

 protected:
  void* Address() const;
  void Store(void* address, const UloRefBase& life);

 private:
  UloRef<UloCell> cell_;
};

// The object lies in a segment: a persistent one, or any other that Ulo::New has made.
template <class T>
class UloTransactedPtr : public UloTransactedPtrBase {
 public:
  T* Get() const { return static_cast<T*>(Address()); }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }
  explicit operator bool() const { return Address() != nullptr; }

  void Set(T* object) {
    if constexpr (std::is_base_of_v<UloIDed, T>) {
      Store(object, UloRefBase(object));
    } else if constexpr (std::is_polymorphic_v<T>) {
      Store(object, UloSegment::WatchPlain(dynamic_cast<const void*>(object)));
    } else {
      Store(object, UloSegment::WatchPlain(object));
    }
  }
  void Clear() { Store(nullptr, {}); }
  T* Take() {
    T* object = Get();
    Clear();
    return object;
  }
};
