/*
 * Walks an observer's registrations, sends events through tables of handlers, and moves an
 * observer from its old source to a new one.
 */
#include "ulo/UloObjectObserver.h"

#include "ulo/UloObservation.h"

bool UloObjectObserver::HasSubject() const {
  for (const UloObservation* observation = first_; observation; observation = observation->next) {
    if (observation->source.Ref().IsNull() || observation->source.Ref().HasTarget()) return true;
  }
  return false;
}

const UloObjectObserverM::EventMap UloObjectObserverM::eventMap{nullptr, nullptr};

bool UloObjectObserverM::OnEvent(const UloEvent* event) {
  for (const EventMap* map = GetEventMap(); map; map = map->base) {
    // The table of the most derived class comes first, so its entry hides those of base classes
    // for the same event.
    for (const Entry* entry = map->entries; entry && entry->handler; ++entry) {
      if (entry->event == event->Event()) return (this->*entry->handler)(event);
    }
  }
  return false;
}

void UloOneObjectObserver::Subject(const UloSource& source, UloEventSet set, UloNotifier::ETiming timing,
                                   int remembered) {
  EndAll();
  UloNotifier::NotifyOnEventTo(source, set, this, timing, remembered);
}
