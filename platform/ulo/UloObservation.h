#pragma once

#include <cstdint>
#include <functional>

#include "ulo/UloEvent.h"
#include "ulo/UloEventSet.h"

class UloDatabase;
class UloObjectObserver;
class UloSegment;

// A registration of an observer, found from its source and from its observer.
struct UloObservation {
  UloSource source;
  UloObjectObserver* observer;
  UloRefBase self;  // the observer when it is a persistent object
  UloSegment* within;
  UloEventSet set;
  int where;
  uint64_t order;
  UloObservation* next = nullptr;  // of the same observer
  UloObservation* previous = nullptr;
};

// Functions by which the store itself restores and ends registrations.
namespace ulo {
// Visits the registrations of persistent observers in a segment for persistent sources, in their order.
void ForEachObservation(const UloSegment& segment, const std::function<void(const UloObservation&)>& visit);
void RestoreObservation(const UloRefBase& observer, const UloRefBase& source, UloEventSet set, int where);

// The observers hear that the source is gone; when its database closes, those outside do. Their registrations sleep,
// should it be revived.
void SourceGoes(const UloRefBase& source, const UloDatabase* closing = nullptr);
void DatabaseCloses(const UloDatabase& database);
void ForgetSource(uint64_t key);
}  // namespace ulo
