#pragma once

#include <optional>

#include "qn/compute/QNxUpdate.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloTransaction.h"

// While one lives, a part that is rolled back, for something in it is being edited, stands behind its last step. For
// readers: whatever changes meanwhile is taken back.
class QNxAtEnd {
 public:
  explicit QNxAtEnd(const UloRef<QNxFragment>& fragment) {
    if (!fragment || !QNxUpdate::IsRolledBack(*fragment)) return;
    back_.emplace();
    fragment->Roll(nullptr, false);
  }

 private:
  std::optional<UloTransaction::Child> back_;
};
