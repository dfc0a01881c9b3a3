/*
 * Keeps stored bytes by name until Get builds the pool.
 */
#include "ulo/UloPool.h"

void UloPools::Stored(std::string name, std::span<const std::byte> bytes) {
  entries_[std::move(name)].stored.assign(bytes.begin(), bytes.end());
}
