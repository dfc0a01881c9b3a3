#pragma once

#include <cstdint>

#include "ulo/UloEventSet.h"
#include "ulo/UloNotifier.h"

// Hears events of the sources that it is registered for with UloNotifier. Its registrations end with it. Those of an
// observer that is a persistent object are stored and undone with it.
class UloObjectObserver {
 public:
  UloObjectObserver() = default;
  UloObjectObserver(const UloObjectObserver&) = delete;
  UloObjectObserver& operator=(const UloObjectObserver&) = delete;
  virtual ~UloObjectObserver();

  // Hears an event. True ends the registration for its source.
  virtual bool OnEvent(const UloEvent* event) = 0;
  // A registration has ended by such an answer, or because the source is gone. The observer may delete itself here.
  virtual void Erased(void* source) {}
  virtual bool HasSubject() const;

 protected:
  void EndAll();

 private:
  friend class UloObservations;

  UloObservation* first_ = nullptr;
};

// Has a table of handlers in place of OnEvent; what the table lacks is looked up in that of the base class.
class UloObjectObserverM : public UloObjectObserver {
 public:
  using Handler = bool (UloObjectObserverM::*)(const UloEvent*);
  struct Entry {
    uint32_t event = 0;
    Handler handler = nullptr;  // the entry without one ends the table
  };
  struct EventMap {
    const EventMap* base;
    const Entry* entries;
  };
  template <class T>
  static constexpr Entry On(uint32_t event, bool (T::*handler)(const UloEvent*)) {
    return {event, static_cast<Handler>(handler)};
  }

  static const EventMap eventMap;

  bool OnEvent(const UloEvent* event) override;
  virtual const EventMap* GetEventMap() const { return &eventMap; }
};

// Observes one source at a time.
class UloOneObjectObserver : public UloObjectObserver {
 public:
  void Subject(const UloSource& source, UloEventSet set, UloNotifier::ETiming timing = UloNotifier::E_Immediate,
               int remembered = 0);
};
