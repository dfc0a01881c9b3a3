/*
 * Keeps a process-wide list of living packets, entered on construction and left on destruction, so
 * that an owner's packets can be searched for.
 */
#include "ulo/UloMigrationPacket.h"

namespace {
std::vector<UloMigrationPacket*>& Packets() {
  static auto* packets = new std::vector<UloMigrationPacket*>;
  return *packets;
}
}  // namespace

UloMigrationPacket::UloMigrationPacket(const UloRefBase& owner) : owner_(UloRef<UloIDed>::Trusted(owner)) {
  Packets().push_back(this);
}

UloMigrationPacket::~UloMigrationPacket() { std::erase(Packets(), this); }

// Returns copied pointers, so the caller may destroy packets while walking the result.
std::vector<UloMigrationPacket*> UloMigrationPacket::PacketsOf(const UloRefBase& owner) {
  std::vector<UloMigrationPacket*> packets;
  for (UloMigrationPacket* packet : Packets()) {
    if (packet->owner_ == owner) packets.push_back(packet);
  }
  return packets;
}
