/*
 * Runs the life of a segment's objects: making, finding, deleting, reviving and freeing them. Each
 * persistent object has a slot that carries its key and state, and references go through the slot,
 * so it can outlast the object. Making goes from Allocate through Attach, which gives the slot, to
 * Created; deletion marks the slot as gone and leaves the memory to a journal step when one is
 * recorded. Objects that are not persistent form a linked list through headers in front of them.
 */
#include "ulo/UloSegment.h"

#include <atomic>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloInitializer.h"
#include "ulo/UloJournal.h"
#include "ulo/UloObservation.h"
#include "ulo/UloSegmentMigration.h"
#include "ulo/UloSegmentType.h"

namespace {
std::atomic<uint64_t> segmentCount{0};
// Serials start at 1, so the keys of the first segment begin at 2^40 + 1. Zero stays free for
// null, and the ranges of two segments stay apart while each uses fewer than 2^40 keys.
constexpr int kSerialShift = 40;
constexpr uint16_t kFirstKeyedRoot = 0x100;  // below are the roots that are known by number
}  // namespace

// Null tells the caller to record nothing: the segment is not tracked or no journal is running.
UloJournal* UloChanging(const void* address) {
  UloSegment* segment = UloHeap::SegmentOf(address);
  if (!segment->changed_) segment->changed_ = true;  // several threads may work in a segment that nobody tracks
  return segment->tracked_ ? UloJournal::Running() : nullptr;
}

// The alignment rounds the header up, with 8-byte pointers from 40 to 48 bytes, so the object
// behind it is as well aligned as the header. The size counts both: an object of 100 bytes has 148
// here.
struct alignas(16) UloSegment::Plain {
  Plain* previous = nullptr;
  Plain* next = nullptr;
  void (*destroy)(void*) = nullptr;
  UloSlot* slot = nullptr;
  size_t size;
};

// An object that came or went.
struct UloLifeStep final : UloStep {
  UloLifeStep(UloIDed* object, bool created) : object(object), created(created) {}
  ~UloLifeStep() override {
    // The step owns the object while that is absent: its creation was undone, or its deletion
    // stands. Otherwise the segment has it.
    if (created != done) object->Segment()->Destroy(object);
  }
  void Swap() override {
    done = !done;
    UloSlot* slot = object->Slot();
    UloSegment* segment = slot->segment;
    if (segment->IsClosed()) return;
    // The flag is flipped already. Undoing a deletion has created and done both false, so the
    // object comes back; undoing a creation has true and false, so it goes.
    bool comes = created == done;
    if (comes) {
      slot->state = UloSlot::State::Alive;
      // Attach may have given the place to another slot in the meantime.
      segment->slots_.At(slot->id) = slot;
      segment->nextId_ = std::max(segment->nextId_, slot->id + 1);
      ++segment->alive_;
    } else {
      slot->state = UloSlot::State::Gone;
      // The next object takes the id, as if this one had never been. What an object makes while it is made has a step
      // before its own.
      if (created) segment->nextId_ = std::min(segment->nextId_, slot->id);
      --segment->alive_;
    }
    segment->changed_ = true;
  }
  UloIDed* Lives() const override { return object; }

  UloIDed* object;
  bool created;
  bool done = true;
};

// Keys from firstKey_ up to the limit of the table are kept for stored objects, and nextKey_
// starts behind them. The roots lie in the segment's own heap, so heap_ must be made before
// roots_.
UloSegment::UloSegment(UloDatabase* database, std::wstring name, UloSegmentType* type)
    : database_(database),
      name_(std::move(name)),
      type_(type),
      typeName_(type ? type->GetName() : L""),
      firstKey_((++segmentCount << kSerialShift) + 1),
      nextKey_(firstKey_ + UloSlotTable::kLimit),
      heap_(this),
      roots_(::new (heap_.Allocate(sizeof(Roots))) Roots()) {}

UloSegment::~UloSegment() {
  Clear();
  // Placement new made the roots, so their destructor is called by hand, while the heap still
  // exists.
  roots_->~Roots();
}

bool UloSegment::IsOutdated() const { return migration_ && type_->HighestVersion() > storedVersion_; }

// Objects that are not persistent, the youngest first.
void UloSegment::Terminate(int reason) {
  std::vector<UloTerminator*> terminators = terminators_;
  std::for_each(terminators.rbegin(), terminators.rend(), [reason](UloTerminator* t) { t->Terminate(reason); });
  while (lastPlain_) DeletePlain(lastPlain_ + 1);
}

void UloSegment::Close(int reason) {
  Terminate(reason);
  UloJournal::Pause pause;
  // Two passes: every object hears Vanished before any slot is marked as gone by the second, so
  // references between them still work during the calls. The objects stay in memory.
  slots_.ForEach([](UloSlot* slot) {
    if (slot->state == UloSlot::State::Alive) slot->object->Vanished();
  });
  slots_.ForEach([](UloSlot* slot) { slot->state = UloSlot::State::Gone; });
  closed_ = true;
  database_ = nullptr;
}

void UloSegment::Clear() {
  // Close leaves the segment closed and without a database. Both are put back, so a cleared
  // segment can be used again; one that was closed before stays closed.
  if (!closed_) {
    UloDatabase* database = database_;
    Close(UloTerminator::E_Cleared);
    database_ = database;
    closed_ = false;
  }
  UloJournal::Exhume(this);
  slots_.ForEach([this](UloSlot* slot) {
    if (slot->object) {
      Destroy(slot->object);
    } else {
      Release(slot);
    }
  });
  slots_.Clear();
  alive_ = 0;
  nextId_ = 0;
  roots_->objects.Raw().clear();
  roots_->keys.Raw().clear();
  changed_ = true;
}

// Migrations wait until the outermost load is over: they need the segments that were read on the way.
class UloSegment::LoadScope {
 public:
  explicit LoadScope(UloDatabase* database) {
    ++depth_;
    if (std::find(databases_.begin(), databases_.end(), database) == databases_.end()) databases_.push_back(database);
  }
  ~LoadScope() {
    if (--depth_ > 0) return;
    // The list is emptied first, so loads that start during the update collect their databases
    // afresh. When loading one segment loads a second, the depth goes 1, 2, 1, 0, and only the
    // last step gets here.
    for (UloDatabase* database : std::exchange(databases_, {})) database->BringUpToDate();
  }

 private:
  static inline int depth_ = 0;
  static inline std::vector<UloDatabase*> databases_;
};

HWxResult UloSegment::Load() {
  if (loaded_ || !loadResult_.IsOk()) return loaded_ ? HWxResult() : loadResult_;
  LoadScope scope(database_);
  // Set before the reading, so that a nested Load of this segment returns at once instead of
  // reading again.
  loaded_ = true;
  HWxResult read = database_->ReadSegment(*this, loadResult_);
  loaded_ = read.IsOk();
  if (!loaded_) loadResult_ = read;  // once is enough
  // Initializers are let go even after a failure, but run only after a success.
  for (UloInitializer* initializer : std::exchange(initializers_, {})) {
    initializer->segment_ = nullptr;
    if (loaded_) initializer->Initialize(this);
  }
  return read;
}

// The slots stay with their keys, so references held elsewhere remain valid and can have their
// targets read again.
void UloSegment::Unload() {
  slots_.ForEach([this](UloSlot* slot) {
    if (!slot->object) return;
    Free(slot->object);
    slot->object = nullptr;
    slot->state = UloSlot::State::Unread;
  });
  roots_->objects.Raw().clear();
  roots_->keys.Raw().clear();
  alive_ = 0;
}

void UloSegment::Unreadable(UloIDed* object) {
  UloSlot* slot = object->Slot();
  Free(object);
  slot->object = nullptr;
  slot->state = UloSlot::State::Bogus;
  --alive_;
}

UloSlot* UloSegment::Place(uint32_t id) {
  UloSlot*& slot = slots_.At(id);
  if (!slot) {
    slot = UloSlot::Take();
    // Until the load is over, id 7 gets firstKey_ + 7; later objects get keys above all of these.
    slot->key = loaded_ && !loading_ ? nextKey_++ : firstKey_ + id;  // stored objects keep their order
    slot->segment = this;
    slot->id = id;
  }
  return slot;
}

uint32_t UloSegment::FreeId() {
  // What a redo may bring back keeps its id, unless a new record ends that.
  const bool isRecorded = UloJournal::Running();
  // With nextId_ at 5 and a gone object in slot 5, a running journal gets id 5 again; without one,
  // 5 is skipped and a free 6 is returned.
  for (;; ++nextId_) {
    UloSlot* slot = slots_.Find(nextId_);
    if (!slot || (isRecorded && slot->state == UloSlot::State::Gone)) return nextId_++;
  }
}

// The type comes from the top of making_. If a constructor of A first makes a B, the stack holds
// A, B; B takes its own entry and leaves A for the outer object.
UloSlot* UloSegment::Attach(UloIDed* object) {
  UloSlot* slot;
  if (loading_) {
    slot = Place(loadingId_);
    // The new key cuts off references made under the other type: their key no longer matches the
    // slot.
    if (slot->type && slot->type != making_.back()) slot->key = nextKey_++;  // others took it for something else
  } else {
    uint32_t id = FreeId();
    slots_.At(id) = nullptr;  // one that is gone keeps its slot, should it come back
    slot = Place(id);
  }
  slot->object = object;
  slot->type = making_.back();
  making_.pop_back();
  slot->state = UloSlot::State::Alive;
  ++alive_;
  return slot;
}

UloIDed* UloSegment::Construct(const UloMetaType* type) { return type->Construct(Allocate(type->Size(), type)); }

void UloSegment::Created(UloIDed* object) {
  // The step comes before Appeared, so that whatever Appeared records follows the creation.
  if (UloJournal* journal = UloChanging(object)) journal->Push<UloLifeStep>(this, object, true);
  object->Appeared();
}

void UloSegment::Unmade(void* memory, size_t size) {
  const std::byte *from = static_cast<std::byte*>(memory), *to = from + size;
  UloSlot* taken = nullptr;
  // A slot that points into the memory shows that Attach has run. The whole range is tested
  // because the UloIDed part may not be at its start. Without such a slot, the type still waits in
  // making_.
  slots_.ForEach([&](UloSlot* slot) {
    const auto* object = reinterpret_cast<const std::byte*>(slot->object);
    if (object >= from && object < to) taken = slot;
  });
  if (taken) {
    // Only the latest id is given back: id 9 when nextId_ is 10, but not when a later object has
    // 10.
    if (taken->id + 1 == nextId_) --nextId_;
    slots_.At(taken->id) = nullptr;
    taken->object = nullptr;
    Release(taken);
    --alive_;
  } else {
    making_.pop_back();
  }
  heap_.Free(memory, size);
}

void UloSegment::Delete(UloIDed* object) {
  // OnDelete, the observers and Vanished all come while the slot still says alive, so the object
  // can be reached through references until then.
  object->OnDelete();
  UloSlot* slot = object->Slot();
  if (slot->observed) ulo::SourceGoes(UloRefBase(object));
  object->Vanished();
  slot->state = UloSlot::State::Gone;
  slot->announced = slot->deleting = false;
  --alive_;
  if (UloJournal* journal = UloChanging(object)) {
    journal->Push<UloLifeStep>(this, object, false);
  } else if (!tracked_ || !UloJournal::Bury(object)) {
    Destroy(object);
  }
}

void UloSegment::Free(UloIDed* object) {
  // Size and start depend on the dynamic type, so both are taken before the destructor runs.
  size_t size = object->GetMeta()->Size();
  void* memory = dynamic_cast<void*>(object);  // the base may stand behind another one
  object->~UloIDed();
  heap_.Free(memory, size);
}

void UloSegment::Destroy(UloIDed* object) {
  UloSlot* slot = object->Slot();
  Free(object);
  // A newer object may have the id by now; its slot must stay in the table.
  if (slots_.Find(slot->id) == slot) slots_.At(slot->id) = nullptr;
  Release(slot);
}

void UloSegment::Release(UloSlot* slot) {
  if (slot->observed) ulo::ForgetSource(slot->key);
  UloSlot::Release(slot);
}

void* UloSegment::AllocatePlain(size_t size) {
  size += sizeof(Plain);
  return ::new (heap_.Allocate(size)) Plain{.size = size} + 1;
}

// Until this call the object is not in the list, and Terminate does not reach it.
void UloSegment::OwnPlain(void* object, void (*destroy)(void*)) {
  Plain* plain = static_cast<Plain*>(object) - 1;
  plain->destroy = destroy;
  plain->previous = lastPlain_;
  if (lastPlain_) lastPlain_->next = plain;
  lastPlain_ = plain;
}

// The object is unlinked before destroy runs, so destroy may delete other such objects without
// meeting this one in the list.
void UloSegment::DeletePlain(void* object) {
  Plain* plain = static_cast<Plain*>(object) - 1;
  UloSegment* segment = UloHeap::SegmentOf(plain);
  (plain->next ? plain->next->previous : segment->lastPlain_) = plain->previous;
  if (plain->previous) plain->previous->next = plain->next;
  if (plain->slot) UloSlot::Release(plain->slot);
  plain->destroy(object);
  segment->heap_.Free(plain, plain->size);
}

// The slot is made at the first watch and shared by later ones. The address must be the one from
// AllocatePlain, as the header is found in front of it.
UloRefBase UloSegment::WatchPlain(const void* object) {
  if (!object) return {};
  Plain* plain = static_cast<Plain*>(const_cast<void*>(object)) - 1;
  if (!plain->slot) {
    plain->slot = UloSlot::Take();
    plain->slot->key = UloHeap::SegmentOf(plain)->nextKey_++;
    plain->slot->state = UloSlot::State::Alive;
  }
  return {plain->slot, plain->slot->key};
}

UloRef<UloIDed> UloSegment::GetRoot(uint16_t index) {
  if (!Load().IsOk()) return {};
  auto found = roots_->objects->find(index);
  return found == roots_->objects->end() ? UloRef<UloIDed>() : found->second;
}

void UloSegment::SetRoot(uint16_t index, const UloRefBase& object) {
  if (index == kNoRoot || !Load().IsOk()) return;
  roots_->objects.Put(index, UloRef<UloIDed>::Trusted(object));
}

uint16_t UloSegment::RootIndex(const HWxGUID& key, bool declare) {
  if (!Load().IsOk()) return kNoRoot;
  auto found = roots_->keys->find(key);
  if (found != roots_->keys->end()) return found->second;
  if (!declare) return kNoRoot;
  // The first key gets 256, the third 258. This relies on keys not being removed singly, or an
  // index would be given twice.
  auto index = static_cast<uint16_t>(kFirstKeyedRoot + roots_->keys->size());
  roots_->keys.Put(key, index);
  return index;
}

UloRefBase UloSegment::Find(uint32_t id) {
  UloSlot* slot = Load().IsOk() ? slots_.Find(id) : nullptr;
  // The slot may belong to an object that is gone; HasTarget tells.
  return slot ? UloRefBase(slot, slot->key) : UloRefBase();
}

void UloSegment::ForEach(const std::function<void(UloIDed&)>& visit) {
  if (!Load().IsOk()) return;
  slots_.ForEach([&visit](UloSlot* slot) {
    if (slot->state == UloSlot::State::Alive) visit(*slot->object);
  });
}

std::vector<UloRef<UloIDed>> UloSegment::Objects() {
  std::vector<UloRef<UloIDed>> objects;
  objects.reserve(alive_);
  ForEach([&objects](UloIDed& object) { objects.emplace_back(&object); });
  return objects;
}

void* UloSegment::Allocate(size_t size, const UloMetaType* type) {
  void* memory = heap_.Allocate(size);
  // Pushed after the allocation, so a throw there leaves no stray entry. Attach or Unmade takes it
  // off.
  making_.push_back(type);
  return memory;
}
