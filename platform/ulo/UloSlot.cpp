#include "ulo/UloSlot.h"

#include <memory>
#include <mutex>
#include <vector>

namespace {
constexpr size_t kBlock = 4096;

struct SlotPool {
  std::mutex mutex;
  std::vector<std::unique_ptr<UloSlot[]>> blocks;  // never given back: old references still read them
  std::vector<UloSlot*> free;
  size_t used = kBlock;
};

SlotPool& Pool() {
  static SlotPool* pool = new SlotPool;  // references in static objects may outlive any destructor order
  return *pool;
}
}  // namespace

UloSlot* UloSlot::Take() {
  SlotPool& pool = Pool();
  std::lock_guard lock(pool.mutex);
  if (!pool.free.empty()) {
    UloSlot* slot = pool.free.back();
    pool.free.pop_back();
    return slot;
  }
  if (pool.used == kBlock) {
    pool.blocks.push_back(std::make_unique<UloSlot[]>(kBlock));
    pool.used = 0;
  }
  return &pool.blocks.back()[pool.used++];
}

void UloSlot::Release(UloSlot* slot) {
  *slot = UloSlot{};
  SlotPool& pool = Pool();
  std::lock_guard lock(pool.mutex);
  pool.free.push_back(slot);
}
