#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "others/ufr/UFRxReference.h"

class UloDatabase;

// Tells how a part or an assembly looks, and what a part can be scaled by, by numbers that are never 0 when they are
// known.
struct UFRxShape {
  bool isRead = false;                    // there is such a component
  uint64_t bodies = 0;                    // of a part, or the places in an assembly
  uint64_t visibleBodies = 0;             // what an assembly shows of a part
  uint64_t parameters = 0;                // of a part
  std::vector<UFRxReference> components;  // of an assembly

  // Reads them from the file of a component, so that nobody needs to open it.
  static UFRxShape InFile(const std::wstring& path);
  void Record(UloDatabase& database) const;  // before it is saved
};
