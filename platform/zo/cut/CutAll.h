#pragma once

#include "hwx/HWxScopedValue.h"

namespace zox {

// Cuts take all of a body meanwhile, also what no tool comes near: to compare.
struct CutAll : HWxScopedValue<CutAll, bool> {
  using HWxScopedValue::HWxScopedValue;
};

}  // namespace zox
