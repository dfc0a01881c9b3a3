/*
 * Finds or makes the entry of an id: 600 is entry 88 of block 2.
 */
#include "ulo/UloSlotTable.h"

UloSlot*& UloSlotTable::At(uint32_t id) {
  if (id / kBlock >= blocks_.size()) blocks_.resize(id / kBlock + 1);
  std::unique_ptr<Block>& block = blocks_[id / kBlock];
  if (!block) block = std::make_unique<Block>();
  return (*block)[id % kBlock];
}
