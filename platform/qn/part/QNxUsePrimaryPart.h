#pragma once

#include "hwx/HWxScopedValue.h"

// While one lives, the part of a document is its primary one, whatever representation is active.
class QNxUsePrimaryPart : HWxScopedValue<QNxUsePrimaryPart, bool> {
 public:
  QNxUsePrimaryPart() : HWxScopedValue(true) {}
  static bool UsePrimaryPart() { return Current(); }
};
