#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "ulo/UloIDed.h"
#include "ulo/UloRef.h"
#include "ulo/UloSegment.h"

class IFxInterfaceSet;
class UloDatabase;

namespace Ulo {
// Makes an object in a segment. Objects that are not persistent (interface objects, observers) are owned by the
// segment as well, which destroys them last to first. Null when somebody who heard of the object has deleted it.
template <class T, class... Args>
T* New(UloSegment* segment, Args&&... args) {
  if (!segment) return nullptr;
  if constexpr (std::is_base_of_v<UloIDed, T>) {
    if (!segment->IsLoaded() && !segment->Load().IsOk()) return nullptr;  // its ids are not known before
    void* memory = segment->Allocate(sizeof(T), T::Meta());
    T* object;
    try {
      object = ::new (memory) T(std::forward<Args>(args)...);
    } catch (...) {
      segment->Unmade(memory, sizeof(T));
      throw;
    }
    const UloRefBase made(object);
    segment->Created(object);
    return made.HasTarget() ? object : nullptr;
  } else {
    T* object = ::new (segment->AllocatePlain(sizeof(T))) T(std::forward<Args>(args)...);
    segment->OwnPlain(object, [](void* plain) { static_cast<T*>(plain)->~T(); });
    return object;
  }
}
// Ends an object that is not persistent before its segment does.
template <class T>
void Destroy(T* object) {
  static_assert(!std::is_base_of_v<UloIDed, T>, "persistent objects go through Ulo::Delete");
  if (!object) return;
  if constexpr (std::is_polymorphic_v<T>) {
    UloSegment::DeletePlain(dynamic_cast<void*>(object));
  } else {
    UloSegment::DeletePlain(object);
  }
}

// Tells the observers of an object, once, that it will be deleted, while it is still intact.
void NotifyOfDelete(const UloRefBase& object);
inline void NotifyOfDelete(const UloIDed* object) { NotifyOfDelete(UloRefBase(object)); }
// Deletes an object: announced first when nobody has, then gone for every reference until an undo revives it.
void Delete(const UloRefBase& object);
inline void Delete(const UloIDed* object) { Delete(UloRefBase(object)); }
// Lets the deleter have the object when the running load or event is over.
void DeleteASAP(
    const UloRefBase& object, std::function<void(UloIDed*)> deleter = [](UloIDed* o) { Delete(o); });
template <class... Deleter>
void DeleteASAP(const UloIDed* object, Deleter... deleter) {
  DeleteASAP(UloRefBase(object), std::move(deleter)...);
}

inline UloSegment* SegmentOf(const void* addressInSegment) {
  return addressInSegment ? UloHeap::SegmentOf(addressInSegment) : nullptr;
}
inline UloSegment* SegmentOf(const UloIDed* object) { return object ? object->Segment() : nullptr; }
inline UloSegment* SegmentOf(const UloRefBase& ref) { return ref.Segment(); }
inline UloSegment* SegmentOf(const UloSegment* segment) { return const_cast<UloSegment*>(segment); }
UloSegment* SegmentOf(const UloDatabase* database);  // that of the interface objects
UloDatabase* DatabaseOf(const UloSegment* segment);
inline UloDatabase* DatabaseOf(const UloIDed* object) { return DatabaseOf(SegmentOf(object)); }
inline UloDatabase* DatabaseOf(const UloRefBase& ref) { return DatabaseOf(ref.Segment()); }
inline UloDatabase* DatabaseOf(const void* addressInSegment) { return DatabaseOf(SegmentOf(addressInSegment)); }
inline UloDatabase* DatabaseOf(const UloDatabase* database) { return const_cast<UloDatabase*>(database); }

// The interfaces of a document; null for what is in no database.
IFxInterfaceSet* InterfaceSetOf(const UloDatabase* database);
template <class Place>
IFxInterfaceSet* InterfaceSet(const Place& place) {
  return InterfaceSetOf(DatabaseOf(place));
}
IFxInterfaceSet* StaticInterfaceSet();

// Segments that are never saved. 0: changes are final. 1: transactions track it.
UloSegment* TransientSegment(int kind = 0);
UloSegment* TemplateSegment();
}  // namespace Ulo
