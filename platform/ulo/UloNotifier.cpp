/*
 * Registers observers of single objects and of whole classes, and delivers events to them in order
 * of registration. The by-source table owns each registration, which is also linked into its
 * observer's own list; Put and Take keep the two in step. Changes through Observe and End leave an
 * undo step when the observer is a persistent object with a journal. NotifyOf merges the lists
 * that concern an event, looking up each next registration afresh because handlers may change
 * them.
 */
#include "ulo/UloNotifier.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "ulo/UloDatabase.h"
#include "ulo/UloIDed.h"
#include "ulo/UloJournal.h"
#include "ulo/UloLater.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloObjectObserver.h"
#include "ulo/UloObservation.h"
#include "ulo/UloSegment.h"

// The registrations by source, each list in order of registration. A delivery holds no place in a list but the number
// of the last registration that it served, so that everything may change meanwhile.
class UloObservations {
 public:
  using List = std::vector<UloObservation*>;
  using Owned = std::unique_ptr<UloObservation>;

  static UloObservations& Get() {
    static auto* observations = new UloObservations;
    return *observations;
  }

  uint64_t NextOrder() { return ++order_; }
  uint64_t LastOrder() const { return order_; }
  const std::unordered_map<uint64_t, List>& BySource() const { return bySource_; }
  const std::vector<const UloMetaType*>& WatchedClasses() const { return classes_; }
  void Watch(const UloMetaType* type) {
    if (std::find(classes_.begin(), classes_.end(), type) == classes_.end()) classes_.push_back(type);
  }

  // Gives the first registration numbered above `order`, or null. Numbers start at 1, so 0 asks
  // for the first of all.
  UloObservation* After(uint64_t source, uint64_t order) const {
    auto found = bySource_.find(source);
    if (found == bySource_.end()) return nullptr;
    auto next = Place(found->second, order + 1);
    return next == found->second.end() ? nullptr : *next;
  }

  // Walks the source's list and the observer's side by side: the shorter one decides what it costs.
  UloObservation* Find(uint64_t source, const UloObjectObserver* observer, const UloSegment* within) const {
    auto found = bySource_.find(source);
    if (found == bySource_.end()) return nullptr;
    UloObservation* own = observer->first_;
    for (UloObservation* observation : found->second) {
      // A match would stand in both lists, so the end of either proves that there is none.
      if (!own) return nullptr;
      if (observation->observer == observer && observation->within == within) return observation;
      if (own->source.Key() == source && own->within == within) return own;
      own = own->next;
    }
    return nullptr;
  }

  void Put(Owned owned) {
    UloObservation* observation = owned.release();
    List& list = bySource_[observation->source.Key()];
    // Inserted by number, not appended: undo may bring back 5 between 2 and 9, and the binary
    // searches need a sorted list.
    list.insert(Place(list, observation->order), observation);
    UloObservation*& first = observation->observer->first_;
    observation->previous = nullptr;
    observation->next = first;
    if (first) first->previous = observation;
    first = observation;
    // Lets NotifyOf skip the lookup for an object never observed. Take leaves the flag set, so it
    // means only that there may be observers.
    if (UloSlot* slot = observation->source.Ref().Slot()) slot->observed = true;
  }

  Owned Take(UloObservation* observation) {
    auto found = bySource_.find(observation->source.Key());
    found->second.erase(Place(found->second, observation->order));
    // No empty list may stay: ForEachObservation and DatabaseCloses read list.front() unchecked.
    if (found->second.empty()) bySource_.erase(found);
    (observation->previous ? observation->previous->next : observation->observer->first_) = observation->next;
    if (observation->next) observation->next->previous = observation->previous;
    return Owned(observation);
  }

 private:
  template <class Observations>
  static auto Place(Observations& list, uint64_t order) -> decltype(list.begin()) {
    return std::lower_bound(list.begin(), list.end(), order,
                            [](const UloObservation* observation, uint64_t o) { return observation->order < o; });
  }

  std::unordered_map<uint64_t, List> bySource_;
  std::vector<const UloMetaType*> classes_;
  uint64_t order_ = 0;
};

namespace {
// What stood between a source and a persistent observer.
struct ObservationStep final : UloStep {
  // `now` may be the very object that `before` owns, as in End; it stays in place on the heap
  // while ownership moves.
  ObservationStep(const UloObservation& now, UloObservations::Owned before)
      : source(now.source.Key()), observer(now.observer), within(now.within), other(std::move(before)) {}
  // Serves undo and redo alike: the present registration changes places with the held one, null
  // standing for none. It is looked up by key because an earlier swap may have replaced the
  // object.
  void Swap() override {
    UloObservations& all = UloObservations::Get();
    UloObservation* found = all.Find(source, observer, within);
    UloObservations::Owned now = found ? all.Take(found) : nullptr;
    if (other) all.Put(std::move(other));
    other = std::move(now);
  }

  uint64_t source;
  UloObjectObserver* observer;
  UloSegment* within;
  UloObservations::Owned other;
};

UloJournal* JournalOf(const UloObservation& observation) {
  UloIDed* self = observation.self.Target();
  return self ? UloChanging(self) : nullptr;
}

// Keeps one registration per source, observer and segment. A repeat widens the event set but keeps
// the old number, so the observer's place in the delivery order does not move.
void Observe(UloObservation observation) {
  UloObservations& all = UloObservations::Get();
  if (UloObservation* known = all.Find(observation.source.Key(), observation.observer, observation.within)) {
    UloEventSet both = known->set.Bits() | observation.set.Bits();
    if (both == known->set) return;
    if (UloJournal* journal = JournalOf(*known)) {
      // The copy must be made before the set changes, since the entry is altered in place.
      journal->Push<ObservationStep>(known->self.Segment(), *known, std::make_unique<UloObservation>(*known));
    }
    known->set = both;
    return;
  }
  observation.order = all.NextOrder();
  if (UloJournal* journal = JournalOf(observation)) {
    journal->Push<ObservationStep>(observation.self.Segment(), observation, nullptr);
  }
  all.Put(std::make_unique<UloObservation>(observation));
}

void End(UloObservation* observation) {
  if (!observation) return;
  UloJournal* journal = JournalOf(*observation);
  UloObservations::Owned ended = UloObservations::Get().Take(observation);
  if (journal) journal->Push<ObservationStep>(ended->self.Segment(), *ended, std::move(ended));
}

UloRefBase SelfOf(UloObjectObserver* observer) { return UloRefBase(dynamic_cast<UloIDed*>(observer)); }

// An observer that is deleted, but kept for undo, is deaf.
bool Hears(const UloObservation& observation) { return observation.self.IsNull() || observation.self.IsLoaded(); }

bool IsIn(const UloDatabase* database, const UloObservation& observation) {
  return database && !observation.self.IsNull() && observation.self.Segment()->Database() == database;
}

bool Wants(const UloObservation& observation, const UloEvent& event, uint64_t phase) {
  if (!Hears(observation)) return false;
  const UloRefBase& source = event.Source().Ref();
  if (observation.source.Key() != event.Source().Key()) {  // for the whole class
    return observation.set.Has(event.Event(), phase) && (!observation.within || observation.within == source.Segment());
  }
  // Reaches observers of the object itself whatever events and phase they chose; observers of the
  // class get it only by their set.
  if (event.Event() == UloEvent::kDeleted) return true;
  if (event.Event() == UloEvent::kDatabaseGoes) {
    return !IsIn(source.Segment()->Database(), observation);
  }
  return observation.set.Has(event.Event(), phase);
}
}  // namespace

void UloNotifier::NotifyOf(const UloEvent& event, uint64_t phase) {
  UloObservations& all = UloObservations::Get();
  std::vector<uint64_t> keys;
  const UloSlot* slot = event.Source().Ref().Slot();
  // Without a slot there is no flag to consult, so the list is looked up anyway.
  if (!slot || slot->observed) keys.push_back(event.Source().Key());
  for (const UloMetaType* type : all.WatchedClasses()) {
    if (slot && type->IsMetaBaseOf(slot->type)) keys.push_back(UloSource(type).Key());
  }
  if (keys.empty()) return;

  UloLater later(UloLater::E_Event);
  const bool outerPhase = std::exchange(event.post_, (phase & kPre) == 0);
  // Registrations made by handlers during this delivery get higher numbers and are left out.
  const uint64_t newest = all.LastOrder();
  for (uint64_t served = 0;;) {
    UloObservation* next = nullptr;
    uint64_t from = 0;
    // Picks the lowest number not yet served: with 3 and 7 on the object and 5 on its class, the
    // calls go 3, 5, 7.
    for (uint64_t key : keys) {
      UloObservation* candidate = all.After(key, served);
      if (!candidate || candidate->order > newest || (next && candidate->order > next->order)) continue;
      next = candidate;
      from = key;
    }
    if (!next) break;
    served = next->order;
    if (!Wants(*next, event, phase)) continue;
    UloObjectObserver* observer = next->observer;
    if (!observer->OnEvent(&event)) continue;
    // True from OnEvent ends the registration, but `next` may dangle by now, so it is sought again
    // by number. Since an observer's destructor takes out its registrations, finding it also shows
    // that the observer still lives.
    UloObservation* still = all.After(from, served - 1);
    if (!still || still->order != served) continue;  // it was ended, perhaps by the end of the observer
    End(still);
    observer->Erased(event.Source().Address());
  }
  event.post_ = outerPhase;
}

void UloNotifier::NotifyOnEventTo(const UloSource& source, UloEventSet set, UloObjectObserver* observer, ETiming,
                                  int where) {
  if (observer) Observe({source, observer, SelfOf(observer), nullptr, set, where, 0});
}

void UloNotifier::EraseObserverOf(const UloSource& source, UloObjectObserver* observer) {
  if (observer) End(UloObservations::Get().Find(source.Key(), observer, nullptr));
}

void UloNotifier::NotifyOnEventTo(const UloObserveKey& key, UloEventSet set, UloObjectObserver* observer, ETiming,
                                  UloSegment* segment) {
  // NotifyOf tries only watched classes, so without this the registration would never be reached.
  UloObservations::Get().Watch(key.type());
  if (observer) Observe({UloSource(key.type()), observer, SelfOf(observer), segment, set, 0, 0});
}

// The segment must be the one given at registration: null finds only the entry not limited to a
// segment.
void UloNotifier::EraseObserverOf(const UloObserveKey& key, UloObjectObserver* observer, UloSegment* segment) {
  if (observer) End(UloObservations::Get().Find(UloSource(key.type()).Key(), observer, segment));
}

// Sends the post phase when the scope ends, also during unwinding. With exceptions_ at 0, a count
// of 1 in the handler means that another exception is under way, and letting a second one out
// would terminate the process.
UloNotifyOf::~UloNotifyOf() noexcept(false) {
  try {
    UloNotifier::NotifyOf(event_, UloNotifier::kPost);
  } catch (...) {
    if (std::uncaught_exceptions() == exceptions_) throw;  // else the scope has failed already
  }
}

namespace ulo {
void ForEachObservation(const UloSegment& segment, const std::function<void(const UloObservation&)>& visit) {
  // Holds bare pointers, so `visit` must not end registrations.
  std::vector<const UloObservation*> stored;
  for (const auto& [key, list] : UloObservations::Get().BySource()) {
    if (!list.front()->source.Ref().HasTarget()) continue;
    for (const UloObservation* observation : list) {
      if (observation->self.Segment() == &segment && observation->self.IsLoaded()) stored.push_back(observation);
    }
  }
  // The map has no order of its own. RestoreObservation gives new numbers in the order of its
  // calls, so restoring in this sequence keeps the order of delivery.
  std::sort(stored.begin(), stored.end(), [](auto* a, auto* b) { return a->order < b->order; });
  for (const UloObservation* observation : stored) visit(*observation);
}

void RestoreObservation(const UloRefBase& observer, const UloRefBase& source, UloEventSet set, int where) {
  auto* restored = dynamic_cast<UloObjectObserver*>(observer.Target());
  if (restored && !source.IsNull()) Observe({source, restored, observer, nullptr, set, where, 0});
}

// Calls Erased but leaves the registrations in place; ForgetSource removes them. Stepping by
// number lets Erased add or end registrations, and those added meanwhile are not told.
void SourceGoes(const UloRefBase& source, const UloDatabase* closing) {
  UloObservations& all = UloObservations::Get();
  void* address = UloSource(source).Address();
  const uint64_t newest = all.LastOrder();
  uint64_t told = 0;
  while (UloObservation* next = all.After(source.Key(), told)) {
    told = next->order;
    if (told > newest) break;
    if (Hears(*next) && !IsIn(closing, *next)) next->observer->Erased(address);
  }
}

void DatabaseCloses(const UloDatabase& database) {
  // Gathered first because handlers may change the table, then sorted because an unordered map
  // gives no dependable order.
  std::vector<UloRefBase> sources;
  for (const auto& [key, list] : UloObservations::Get().BySource()) {
    const UloRefBase& source = list.front()->source.Ref();
    if (source.IsLoaded() && source.Segment()->Database() == &database) sources.push_back(source);
  }
  std::sort(sources.begin(), sources.end());
  for (const UloRefBase& source : sources) {
    UloNotifier::NotifyOf(UloEvent(source, UloEvent::kDatabaseGoes), UloNotifier::kPre);
    SourceGoes(source, &database);
  }
}

void ForgetSource(uint64_t key) {
  UloObservations& all = UloObservations::Get();
  // Looked up anew each round, since Take erases the table entry along with its last registration
  // and so invalidates the iterator.
  for (auto found = all.BySource().find(key); found != all.BySource().end(); found = all.BySource().find(key)) {
    all.Take(found->second.back());
  }
}
}  // namespace ulo

// Takes without journaling: an undo step would keep a pointer to an observer that no longer
// exists.
UloObjectObserver::~UloObjectObserver() {
  while (first_) UloObservations::Get().Take(first_);
}

// Goes through End, unlike the destructor, so undo can bring back the registrations of a
// persistent observer.
void UloObjectObserver::EndAll() {
  while (first_) End(first_);
}
