#pragma once

#include <cstdint>
#include <exception>

#include "ulo/UloEvent.h"
#include "ulo/UloEventSet.h"

class UloDatabase;
class UloMetaType;
class UloObjectObserver;
class UloSegment;
struct UloObservation;

// Stands for all objects of a class and of those derived from it, as a source:
//   static constexpr UloObserveKey bObserveBit{&QNxFeature::Meta};
struct UloObserveKey {
  const UloMetaType* (*type)();
};

// Brings events to the observers of their source, at once and in the order in which they registered. Observers and
// sources may come, end and be deleted while an event is on its way.
class UloNotifier {
 public:
  enum ETiming { E_Immediate = 1 };
  static constexpr uint64_t kPre = UloEventSet::kPre, kPost = UloEventSet::kPost;

  static void NotifyOf(const UloEvent& event, uint64_t phase);

  // An observer is registered once for a source: a further set joins the one it has. The deletion of the source is
  // told whatever the set.
  static void NotifyOnEventTo(const UloSource& source, UloEventSet set, UloObjectObserver* observer,
                              ETiming timing = E_Immediate, int where = 0);
  static void EraseObserverOf(const UloSource& source, UloObjectObserver* observer);
  // Registers an observer for all objects of a class, in one segment or in all.
  static void NotifyOnEventTo(const UloObserveKey& key, UloEventSet set, UloObjectObserver* observer,
                              ETiming timing = E_Immediate, UloSegment* segment = nullptr);
  static void EraseObserverOf(const UloObserveKey& key, UloObjectObserver* observer, UloSegment* segment = nullptr);
};

// Tells of something before it happens, and at the end of the scope after it.
class UloNotifyOf {
 public:
  explicit UloNotifyOf(const UloEvent& event) : event_(event) { UloNotifier::NotifyOf(event_, UloNotifier::kPre); }
  explicit UloNotifyOf(const UloEvent&&) = delete;  // the event must outlive the scope
  UloNotifyOf(const UloNotifyOf&) = delete;
  UloNotifyOf& operator=(const UloNotifyOf&) = delete;
  ~UloNotifyOf() noexcept(false);

 private:
  const UloEvent& event_;
  int exceptions_ = std::uncaught_exceptions();
};
