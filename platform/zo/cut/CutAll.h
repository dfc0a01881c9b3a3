#pragma once

#include "hwx/HWxScopedValue.h"

namespace zox {

// A switch for tests: as long as it lives, cuts work on the whole body, also on what no tool comes near (FarParts).
struct CutAll : HWxScopedValue<CutAll, bool> {
  using HWxScopedValue::HWxScopedValue;
};

}  // namespace zox
