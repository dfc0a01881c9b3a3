/*
 * Records the steps of a transaction in blocks of raw memory and plays them backwards for an undo,
 * forwards for a redo. All journals share a registry that numbers them and holds objects that were
 * deleted without a record, until each journal that may lead to them is gone.
 */
#include "ulo/UloJournal.h"

#include <algorithm>
#include <set>

#include "ulo/UloIDed.h"
#include "ulo/UloSegment.h"

namespace {
constexpr size_t kFirstBlock = 1024;
constexpr size_t kLargestBlock = 1024 * 1024;

struct Grave {
  uint64_t newestJournal;  // when the object was deleted
  UloIDed* object;
};

struct Journals {
  uint64_t count = 0;
  std::set<uint64_t> alive;
  std::vector<Grave> graves;

  template <class Ends>
  void Empty(Ends ends) {
    // The graves leave the list before the first object is destroyed, so nobody walks the list
    // should a destructor change it.
    std::vector<Grave> ended;
    std::erase_if(graves, [&](const Grave& grave) { return ends(grave) && (ended.push_back(grave), true); });
    for (const Grave& grave : ended) grave.object->Segment()->Destroy(grave.object);
  }
};

Journals& All() {
  static auto* journals = new Journals;
  return *journals;
}
}  // namespace

UloJournal::UloJournal() : number_(++All().count) { All().alive.insert(number_); }

UloJournal::~UloJournal() {
  // The steps go first, as they may still lead to objects that are destroyed below.
  DropFrom(0);
  All().alive.erase(number_);
  if (All().graves.empty()) return;
  const uint64_t oldest = All().alive.empty() ? ~uint64_t{0} : *All().alive.begin();
  // An object buried when 5 journals had been made may be known to numbers 1 to 5, so it goes when
  // the oldest one alive is 6 or later. With none alive all graves are emptied.
  All().Empty([oldest](const Grave& grave) { return grave.newestJournal < oldest; });
}

bool UloJournal::Bury(UloIDed* object) {
  if (All().alive.empty()) return false;
  All().graves.push_back({All().count, object});
  return true;
}

void UloJournal::Exhume(const UloSegment* segment) {
  if (!All().graves.empty()) All().Empty([segment](const Grave& grave) { return grave.object->Segment() == segment; });
}

void* UloJournal::Room(size_t size, size_t alignment) {
  // Adds what is missing to the next multiple: address 1003 with alignment 8 gets 5 and becomes
  // 1008.
  auto aligned = [&] { return next_ + (-reinterpret_cast<uintptr_t>(next_) & (alignment - 1)); };
  if (!next_ || aligned() + size > end_) {
    // Blocks double from 1 KB to 1 MB, reached at the eleventh; a step larger than that gets a
    // block of its own size.
    const size_t block = std::max(size, std::min(kLargestBlock, kFirstBlock << std::min<size_t>(blocks_.size(), 10)));
    blocks_.push_back(std::make_unique_for_overwrite<std::byte[]>(block));
    next_ = blocks_.back().get();
    end_ = next_ + block;
  }
  std::byte* room = aligned();
  next_ = room + size;
  return room;
}

void UloJournal::Join(UloSegment* segment) {
  lastSegment_ = segment;
  if (std::find(segments_.begin(), segments_.end(), segment) != segments_.end()) return;
  segments_.push_back(segment);
  if (auto kept = segment->weak_from_this().lock()) kept_.push_back(std::move(kept));
}

// Objects hear that they go while everything is still as they know it, and that they came when all is in place.
template <class Swap>
void UloJournal::Play(size_t from, Swap swap) {
  // What the swaps and the notified objects change must not be recorded as new steps.
  Pause pause;
  std::vector<UloIDed*> lives;
  for (size_t i = from; i < steps_.size(); ++i) {
    UloIDed* object = steps_[i]->Lives();
    if (object && !object->Segment()->IsClosed()) lives.push_back(object);
  }
  // Brings equal objects together for the count below and makes the order of notification
  // repeatable.
  std::sort(lives.begin(), lives.end(), [](UloIDed* a, UloIDed* b) { return a->Slot()->key < b->Slot()->key; });
  // An object that came and went within the transaction has two steps, and nothing changes for it.
  std::vector<UloIDed*> changed;
  for (auto at = lives.begin(); at != lives.end();) {
    auto next = std::find_if(at, lives.end(), [at](UloIDed* other) { return other != *at; });
    if ((next - at) % 2) changed.push_back(*at);
    at = next;
  }
  // Has to happen before the swap, which turns the answer of IsGone around: those gone now are
  // about to come, the others to go.
  auto going = std::partition(changed.begin(), changed.end(), [](UloIDed* object) { return object->IsGone(); });
  std::for_each(going, changed.end(), [](UloIDed* object) { object->Vanished(); });
  swap();
  for (UloSegment* segment : segments_) segment->SetChanged(true);  // it may have been saved since
  std::for_each(changed.begin(), going, [](UloIDed* object) { object->Appeared(); });
}

void UloJournal::Undo(size_t downTo) {
  Play(downTo, [this, downTo] {
    for (size_t i = steps_.size(); i-- > downTo;) steps_[i]->Swap();
  });
}

void UloJournal::Redo() {
  Play(0, [this] {
    for (UloStep* step : steps_) step->Swap();
  });
}

void UloJournal::DropFrom(size_t count) {
  while (steps_.size() > count) {
    UloStep* step = steps_.back();
    steps_.pop_back();
    // Steps are built in place in the blocks, so only the destructor runs; the memory stays until
    // the blocks go.
    step->~UloStep();
  }
}

void UloJournal::Append(UloJournal& later) {
  steps_.insert(steps_.end(), later.steps_.begin(), later.steps_.end());
  later.steps_.clear();
  for (UloSegment* segment : later.segments_) Join(segment);
  bytes_ += std::exchange(later.bytes_, 0);
  if (later.blocks_.empty()) return;
  // Moves the blocks without copying their contents, so the pointers to the steps stay valid. New
  // steps continue in the last block taken over.
  std::move(later.blocks_.begin(), later.blocks_.end(), std::back_inserter(blocks_));
  later.blocks_.clear();
  next_ = std::exchange(later.next_, nullptr);
  end_ = std::exchange(later.end_, nullptr);
}
