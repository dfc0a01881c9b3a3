/*
 * Checks how events reach observers: who hears them, in what order, and what holds when handlers
 * delete, register or throw during a delivery. Tests raise events with Raise, a UloNotifyOf scope
 * or a deletion, and listeners write to a shared log that is compared as a whole, so the order
 * counts as much as the content. In the log "a<3" is observer a hearing event 3 in the phase
 * before, "a>3" in the phase after. Persistent observers are tested with Undo, Abort and reloading
 * as well.
 */
#include <gtest/gtest.h>

#include "Things.h"
#include "ulo/UloException.h"
#include "ulo/UloLoader.h"
#include "ulo/UloObjectObserver.h"
#include "ulo/UloStream.h"

namespace {
using Log = std::vector<std::string>;

struct Events : testing::Test {
  Events() { database.StartTransacting(); }

  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"things", nullptr);
  Thing* first = Ulo::New<Thing>(segment, L"first", 1);
  Thing* second = Ulo::New<Thing>(segment, L"second", 2);
  Log log;
};

struct Listener : UloObjectObserver {
  Listener(Log& log, std::string name) : log(log), name(std::move(name)) {}
  bool OnEvent(const UloEvent* event) override {
    log.push_back(name + (event->IsPost() ? ">" : "<") + std::to_string(event->Event()));
    // Comes after the log entry, so that whatever this call deletes, raises or throws shows up
    // later in the log.
    if (then) then();
    return done;
  }
  void Erased(void*) override { log.push_back(name + " erased"); }

  Log& log;
  std::string name;
  std::function<void()> then;
  // The answer of OnEvent. True ends the registration, upon which Erased is called.
  bool done = false;
};

// Sends one phase of a fresh event, by default the one after.
void Raise(const UloSource& source, uint32_t code, uint64_t phase = UloNotifier::kPost) {
  UloNotifier::NotifyOf(UloEvent(source, code), phase);
}
}  // namespace

TEST_F(Events, ReachWhomTheyConcernInTheOrderOfRegistration) {
  static constexpr UloObserveKey boxes{&Box::Meta};
  Listener a(log, "a"), b(log, "b"), all(log, "all"), elsewhere(log, "elsewhere");
  Box* box = Ulo::New<Box>(segment, 1.0);
  UloNotifier::NotifyOnEventTo(boxes, UloEventSet::kPost, &all);
  // Bound to another segment than the one box lives in, so this listener stays silent.
  UloNotifier::NotifyOnEventTo(boxes, UloEventSet::kPost, &elsewhere, UloNotifier::E_Immediate,
                               database.CreateSegment(L"boxes", nullptr));
  UloNotifier::NotifyOnEventTo(box, 42, &b);
  UloNotifier::NotifyOnEventTo(first, UloEventSet::Of({3}, UloEventSet::kPre), &a);
  UloNotifier::NotifyOnEventTo(first, 0x3000000000000000, &a);
  UloNotifier::NotifyOnEventTo(this, UloEventSet::kPre, &b);  // no persistent source

  UloEvent both(first, 3);
  { UloNotifyOf scope(both); }
  Raise(first, 64);
  Raise(first, 29);
  Raise(box, 2);
  Raise(box, 3);
  Raise(this, 0, UloNotifier::kPre);
  // For event 2 of box, all comes ahead of b because it was registered first, though by class and
  // not by object.
  EXPECT_EQ(log, (Log{"a<3", "a>64", "all>2", "b>2", "all>3", "b<0"}));
  EXPECT_TRUE(both.Equal(*both.Clone()));
  // The code is the same, but the source differs.
  EXPECT_FALSE(both.Equal(UloEvent(second, 3)));
}

TEST_F(Events, EverythingMayChangeDuringADelivery) {
  Listener a(log, "a"), c(log, "c"), late(log, "late");
  auto b = std::make_unique<Listener>(log, "b");
  // The casts give the list a single element type.
  for (UloObjectObserver* observer : {(UloObjectObserver*)&a, (UloObjectObserver*)b.get(), (UloObjectObserver*)&c}) {
    UloNotifier::NotifyOnEventTo(first, UloEventSet::kPost, observer);
  }
  // Runs while b and c still wait for the same event: b is destroyed before its turn, and late
  // joins too late for this delivery.
  a.then = [&] {
    b.reset();
    UloNotifier::NotifyOnEventTo(first, UloEventSet::kPost, &late);
  };
  a.done = true;
  Raise(first, 1);
  EXPECT_EQ(log, (Log{"a>1", "a erased", "c>1"}));

  log.clear();
  c.then = [&] {
    Ulo::DeleteASAP(second);
    // DeleteASAP waits until the delivery is over, whereas Delete below takes effect at once.
    EXPECT_FALSE(second->IsGone());
    Ulo::Delete(first);
  };
  Raise(first, 2);
  // The deletion is told as 65536 in the phase before, even to observers registered for the one
  // after. c then runs its function again, and the repeated Delete of first adds no second
  // message. Event 2 no longer gets to late.
  EXPECT_EQ(log, (Log{"c>2", "c<65536", "late<65536", "c erased", "late erased"}));
  EXPECT_EQ(segment->CountObjects(), 0u);
}

namespace {
// A persistent observer of another object.
class Watcher : public Thing, public UloObjectObserver {
  ULO_PERSISTENT(Watcher, Thing, 0)
 public:
  Watcher() = default;
  bool OnEvent(const UloEvent* event) override {
    number = number + 1;
    // Ends the registration once the observed object is deleted.
    return event->Event() == UloEvent::kDeleted;
  }
  template <class Archive>
  void Fields(Archive& a) {
    // The class has no fields of its own to store. Its registrations are saved nonetheless, as the
    // reloaded copy shows below.
    a.template Base<Thing>(this);
  }

 protected:
  // A change made in the course of the deletion, which Abort has to take back along with it.
  void OnDelete() override { name = L"deleted"; }
};
}  // namespace

ULO_REGISTER(Watcher)

TEST_F(Events, RegistrationsOfPersistentObserversAreStoredAndUndone) {
  auto* watcher = Ulo::New<Watcher>(segment);
  UloNotifier::NotifyOnEventTo(second, UloEventSet::kPost, watcher);
  // Raises event 1 and returns by how much number rose: from 0 it goes to 1, exchange puts the 0
  // back and hands out the 1, and 1 - 0 is 1. The journal is paused meanwhile, so these probes do
  // not mix with the registrations that Undo and Redo move.
  auto heard = [&](const UloSource& source) {
    int before = watcher->number;
    UloJournal::Pause pause;
    Raise(source, 1);
    return std::exchange(watcher->number.Raw(), before) - before;
  };
  const auto stored = UloLoader::Save(*segment);
  {
    UloTransaction transaction(L"");
    UloNotifier::EraseObserverOf(second, watcher);
    UloNotifier::NotifyOnEventTo(first, UloEventSet::kPost, watcher);
    EXPECT_EQ(heard(first), 1);
    EXPECT_EQ(heard(second), 0);
    transaction.Commit();
  }
  // Both halves of the move go back together: first falls silent and second is heard again.
  UloTransaction::Undo(&database);
  EXPECT_EQ(heard(first), 0);
  EXPECT_EQ(heard(second), 1);
  UloTransaction::Redo(&database);
  EXPECT_EQ(heard(first), 1);
  UloTransaction::Undo(&database);
  // Deleting either end silences the registration, and Abort restores it down to the same saved
  // bytes.
  for (Thing* deleted : {second, static_cast<Thing*>(watcher)}) {
    UloTransaction transaction(L"");
    Ulo::Delete(deleted);
    EXPECT_EQ(heard(second), 0);
    transaction.Abort();
    EXPECT_EQ(heard(second), 1);
    EXPECT_EQ(UloLoader::Save(*segment), stored);
  }

  UloDatabase copy;
  UloSegment* loaded = copy.CreateSegment(L"things", nullptr);
  HWxResult partial;
  ASSERT_TRUE(UloLoader::Load(*loaded, stored, partial).IsOk());
  Raise(loaded->Find(second->GetObjectId()), 1);
  // Nobody registered in the copy; the stored registration alone led the event to the loaded
  // watcher.
  EXPECT_EQ(UloRef<Watcher>(loaded->Find(watcher->GetObjectId()))->number, 1);
}

TEST_F(Events, DeletionIsToldOncePerDeletion) {
  Listener a(log, "a");
  UloNotifier::NotifyOnEventTo(first, 0, &a);
  // The first round announces a deletion without carrying it out, the second does both. Each
  // leaves one message, and the "erased" in the log stems from the second.
  for (int i = 0; i < 2; ++i) {
    UloTransaction transaction(L"");
    Ulo::NotifyOfDelete(first);
    if (i) Ulo::Delete(first);
    transaction.Abort();
    EXPECT_EQ(a.HasSubject(), true);
  }
  EXPECT_EQ(log, (Log{"a<65536", "a<65536", "a erased"}));

  // One who deletes the object at once does not keep the news from the others.
  log.clear();
  Listener b(log, "b");
  UloNotifier::NotifyOnEventTo(first, 0, &b);
  a.then = [this] { Ulo::Delete(first); };
  b.then = [this] { EXPECT_FALSE(first->IsGone()); };
  Ulo::NotifyOfDelete(first);
  // Both observers are told of the deletion before either is erased.
  EXPECT_EQ(log, (Log{"a<65536", "b<65536", "a erased", "b erased"}));
}

TEST_F(Events, WhatFailsOnTheWayIsTheFailureOfWhoeverRaisedThem) {
  Listener a(log, "a");
  const auto fail = [] { throw UloException(0xE04BF003, "EventTest", 185); };
  UloNotifier::NotifyOnEventTo(first, UloEventSet::kPost, &a);
  a.then = fail;
  {
    UloTransaction transaction(L"");
    EXPECT_THROW(Ulo::Delete(first), UloException);
    transaction.Abort();
  }
  UloEvent event(second, 1);
  UloNotifier::NotifyOnEventTo(second, UloEventSet::kPost, &a);
  EXPECT_THROW(UloNotifyOf{event}, UloException);
  a.then = [&] {
    // Both requests wait for the end of the delivery. The first fails in its callback, the second
    // still deletes the object, and the exception then comes out of Raise.
    Ulo::DeleteASAP(first, [&](UloIDed*) { fail(); });
    Ulo::DeleteASAP(first);
  };
  EXPECT_THROW(Raise(second, 1), UloException);
  EXPECT_TRUE(first->IsGone()) << "what waited behind it is done, and a deletion that failed can be repeated";
}

TEST_F(Events, ADatabaseThatClosesIsToldOutside) {
  Listener a(log, "a");
  {
    UloDatabase other;
    UloSegment* things = other.CreateSegment(L"things", nullptr);
    auto* watcher = Ulo::New<Watcher>(things);
    UloNotifier::NotifyOnEventTo(watcher, 0, watcher);
    UloNotifier::NotifyOnEventTo(watcher, 0, &a);
  }
  // Closing arrives as the single event 65537, with no 65536 for the object that goes with the
  // database.
  EXPECT_EQ(log, (Log{"a<65537", "a erased"}));
  EXPECT_FALSE(a.HasSubject());
}

namespace {
struct Mapped : UloObjectObserverM {
  static const EventMap eventMap;
  const EventMap* GetEventMap() const override { return &eventMap; }
  // False keeps the registration; OnTwo returns true and so ends it.
  bool OnOne(const UloEvent*) { return ++ones, false; }
  bool OnTwo(const UloEvent*) { return ++twos, true; }
  int ones = 0, twos = 0;
};
struct MoreMapped : Mapped {
  static const EventMap eventMap;
  // Without this override the search would begin at the table of Mapped and miss OnOwnOne.
  const EventMap* GetEventMap() const override { return &eventMap; }
  bool OnOwnOne(const UloEvent*) { return ++ownOnes, false; }
  int ownOnes = 0;
};
const UloObjectObserverM::Entry entries[] = {
    UloObjectObserverM::On(1, &Mapped::OnOne), UloObjectObserverM::On(2, &Mapped::OnTwo), {}};
const UloObjectObserverM::Entry moreEntries[] = {UloObjectObserverM::On(1, &MoreMapped::OnOwnOne), {}};
const UloObjectObserverM::EventMap Mapped::eventMap{&UloObjectObserverM::eventMap, entries};
// The first member links to the table of the base class, where the search goes on when a code is
// not found here.
const UloObjectObserverM::EventMap MoreMapped::eventMap{&Mapped::eventMap, moreEntries};
}  // namespace

TEST_F(Events, TablesOfHandlersAreSearchedUpTheClasses) {
  MoreMapped observer;
  UloNotifier::NotifyOnEventTo(first, UloEventSet::kPost, &observer);
  // 1 is found in the class's own table, so OnOne of the base is not called. 7 has no entry. The
  // first 2 reaches OnTwo, whose true ends the registration, so the second 2 is not heard.
  for (uint32_t code : {1, 7, 2, 2}) Raise(first, code);
  EXPECT_EQ(observer.ownOnes, 1);
  EXPECT_EQ(observer.ones, 0);
  EXPECT_EQ(observer.twos, 1);
}
