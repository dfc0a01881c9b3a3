/*
 * Gives the address of an event's source, without loading a persistent one that is not in memory,
 * and compares and copies events.
 */
#include "ulo/UloEvent.h"

#include "ulo/UloIDed.h"

void* UloSource::Address() const {
  if (ref_.IsNull()) return const_cast<void*>(address_);
  return ref_.IsLoaded() ? ref_.Target() : nullptr;
}

bool UloEvent::Equal(const UloEvent& other) const {
  return code_ == other.code_ && source_.Key() == other.source_.Key();
}

std::unique_ptr<UloEvent> UloEvent::Clone() const { return std::unique_ptr<UloEvent>(new UloEvent(*this)); }
