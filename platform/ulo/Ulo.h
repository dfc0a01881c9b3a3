#pragma once

#include <type_traits>
#include <utility>

#include "ulo/UloIDed.h"
#include "ulo/UloRef.h"
#include "ulo/UloSegment.h"

class UloDatabase;

namespace Ulo {
// Makes an object in a segment. Objects that are not persistent (interface objects, observers) are owned by the
// segment as well, which destroys them last to first.
template <class T, class... Args>
T* New(UloSegment* segment, Args&&... args) {
  if (!segment) return nullptr;
  T* object = ::new (segment->Allocate(sizeof(T))) T(std::forward<Args>(args)...);
  if constexpr (std::is_base_of_v<UloIDed, T>) {
    segment->Created(object);
  } else {
    segment->OwnPlain(object, sizeof(T), [](void* plain) { static_cast<T*>(plain)->~T(); });
  }
  return object;
}

// Tells the observers of an object that it will be deleted, while it is still intact.
void NotifyOfDelete(const UloRefBase& object);
// Deletes an object: announced first when nobody has, then gone for every reference until an undo revives it.
void Delete(const UloRefBase& object);

inline UloSegment* SegmentOf(const void* addressInSegment) { return UloHeap::SegmentOf(addressInSegment); }
inline UloSegment* SegmentOf(const UloIDed* object) { return object ? object->Segment() : nullptr; }
inline UloSegment* SegmentOf(const UloRefBase& ref) { return ref.Segment(); }
UloDatabase* DatabaseOf(const UloSegment* segment);
inline UloDatabase* DatabaseOf(const UloIDed* object) { return DatabaseOf(SegmentOf(object)); }
inline UloDatabase* DatabaseOf(const UloRefBase& ref) { return DatabaseOf(ref.Segment()); }
inline UloDatabase* DatabaseOf(const void* addressInSegment) { return DatabaseOf(SegmentOf(addressInSegment)); }

// Segments that are never saved. 0: changes are final. 1: transactions track it.
UloSegment* TransientSegment(int kind = 0);
UloSegment* TemplateSegment();
}  // namespace Ulo
