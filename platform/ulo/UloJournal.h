#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

class UloIDed;
class UloSegment;

// A change that can be taken back: Swap puts the old state in place and keeps the present one, so that the same
// step undoes and redoes.
class UloStep {
 public:
  virtual void Swap() = 0;
  virtual UloIDed* Lives() const { return nullptr; }  // the object that this step makes come or go
  virtual ~UloStep() = default;
};

// The changes of a transaction in their order.
class UloJournal {
 public:
  UloJournal();
  UloJournal(const UloJournal&) = delete;
  UloJournal& operator=(const UloJournal&) = delete;
  ~UloJournal();

  // The journal that records changes now; null outside transactions.
  static UloJournal* Running() { return running_; }

  // An object that was deleted without a record, while older records may still lead to its fields: it is destroyed when
  // they are gone. False when there are none.
  static bool Bury(UloIDed* object);
  static void Exhume(const UloSegment* segment);  // the segment ends sooner

  // Changes made meanwhile are final: loading, migrating, filling a new document.
  class Pause {
   public:
    Pause() : journal_(std::exchange(running_, nullptr)) {}
    ~Pause() { running_ = journal_; }
    Pause(const Pause&) = delete;
    Pause& operator=(const Pause&) = delete;

   private:
    UloJournal* journal_;
  };

  template <class Step, class... Args>
  Step* Push(UloSegment* segment, Args&&... args) {
    if (segment != lastSegment_) Join(segment);
    Step* step = ::new (Room(sizeof(Step), alignof(Step))) Step{std::forward<Args>(args)...};
    steps_.push_back(step);
    bytes_ += sizeof(Step);
    if constexpr (requires { step->HeldBytes(); }) bytes_ += step->HeldBytes();
    return step;
  }

  size_t Count() const { return steps_.size(); }
  size_t Bytes() const { return bytes_; }  // that are kept for the steps
  UloStep* Last() const { return steps_.empty() ? nullptr : steps_.back(); }
  const std::vector<UloSegment*>& Segments() const { return segments_; }

  void Undo(size_t downTo = 0);  // last step first
  void Redo();
  void DropFrom(size_t count);     // forgets the steps after the first `count`
  void Append(UloJournal& later);  // takes over its steps

 private:
  friend class UloTransaction;

  template <class Swap>
  void Play(size_t from, Swap swap);
  void Join(UloSegment* segment);
  void* Room(size_t size, size_t alignment);

  static inline UloJournal* running_ = nullptr;

  uint64_t number_;
  std::deque<UloStep*> steps_;  // grows without being copied
  std::vector<std::unique_ptr<std::byte[]>> blocks_;
  std::byte* next_ = nullptr;
  std::byte* end_ = nullptr;
  size_t bytes_ = 0;
  UloSegment* lastSegment_ = nullptr;
  std::vector<UloSegment*> segments_;
  std::vector<std::shared_ptr<UloSegment>> kept_;  // they outlive their database, should it close before
};
