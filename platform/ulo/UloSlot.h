#pragma once

#include <cstdint>

class UloIDed;
class UloMetaType;
class UloSegment;

// The place where references meet their object. It outlives the object and is handed on to another one only under a new
// key, so a reference that was kept too long finds another key and knows that its target is gone.
struct UloSlot {
  enum class State : uint8_t { Unread, Alive, Gone, Bogus };

  uint64_t key = 0;  // serial number of the segment, then a running number: the order of references
  UloIDed* object = nullptr;
  const UloMetaType* type = nullptr;  // known before the object is read
  UloSegment* segment = nullptr;
  uint32_t id = 0;
  State state = State::Unread;
  bool observed = false;   // there may be registrations for it
  bool announced = false;  // its observers know that it will be deleted
  bool deleting = false;

  static UloSlot* Take();
  static void Release(UloSlot* slot);
};
