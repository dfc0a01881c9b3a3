#pragma once

#include "hwx/HWxScopedValue.h"

namespace zox {

// A switch for tests: as long as it lives, the kernel cuts the whole body, also what no tool comes near (FarParts),
// with each of the tools, also those that are alike (AlikeTools), and with all at once (PlaceByPlace).
struct CutAll : HWxScopedValue<CutAll, bool> {
  using HWxScopedValue::HWxScopedValue;
};

}  // namespace zox
