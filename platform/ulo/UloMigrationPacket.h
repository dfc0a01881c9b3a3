#pragma once

#include <vector>

#include "ulo/UloRef.h"

class UloIDed;

// Data of an object from an old file, left for the library that now takes care of it. Found by its owner; whoever uses
// it up ends it with Ulo::Destroy.
class UloMigrationPacket {
 public:
  explicit UloMigrationPacket(const UloRefBase& owner);
  UloMigrationPacket(const UloMigrationPacket&) = delete;
  UloMigrationPacket& operator=(const UloMigrationPacket&) = delete;
  virtual ~UloMigrationPacket();

  const UloRef<UloIDed>& Owner() const { return owner_; }
  static std::vector<UloMigrationPacket*> PacketsOf(const UloRefBase& owner);  // in the order in which they were made

 private:
  UloRef<UloIDed> owner_;
};
