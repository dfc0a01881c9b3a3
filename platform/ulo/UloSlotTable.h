#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "ulo/UloSlot.h"

// The slots of a segment by object id. Ids are never used again, so they thin out in time: the table has room only
// where there are some.
class UloSlotTable {
 public:
  static constexpr uint32_t kLimit = 1u << 28;

  UloSlot* Find(uint32_t id) const {
    const Block* block = id / kBlock < blocks_.size() ? blocks_[id / kBlock].get() : nullptr;
    return block ? (*block)[id % kBlock] : nullptr;
  }
  UloSlot*& At(uint32_t id);
  // Visits all slots in order of id; slots may be added and taken out on the way.
  template <class Visit>
  void ForEach(Visit visit) const {
    for (size_t b = 0; b < blocks_.size(); ++b) {
      for (uint32_t i = 0; blocks_[b] && i < kBlock; ++i) {
        if (UloSlot* slot = (*blocks_[b])[i]) visit(slot);
      }
    }
  }
  void Clear() { blocks_.clear(); }

 private:
  static constexpr uint32_t kBlock = 256;
  using Block = std::array<UloSlot*, kBlock>;

  std::vector<std::unique_ptr<Block>> blocks_;
};
