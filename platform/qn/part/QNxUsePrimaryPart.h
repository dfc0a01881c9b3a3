#pragma once

#include "hwx/HWxScopedValue.h"

// Makes the primary part of a document the one that counts as long as it lives, whatever representation is active.
class QNxUsePrimaryPart : HWxScopedValue<QNxUsePrimaryPart, bool> {
 public:
  QNxUsePrimaryPart() : HWxScopedValue(true) {}
  static bool UsePrimaryPart() { return Current(); }
};
