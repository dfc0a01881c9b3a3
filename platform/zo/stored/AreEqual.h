#pragma once

#include "hwx/HWxScopedValue.h"
#include "zo/body/Topology.h"

namespace zox {

// Whether nobody can tell the bodies apart: by an entity, its id and place, or a mark.
bool AreEqual(const TopologyPtr& a, const TopologyPtr& b);

// No two are meanwhile: to compare with an update that computes all that follows a change.
struct NeverEqual : HWxScopedValue<NeverEqual, bool> {
  using HWxScopedValue::HWxScopedValue;
};

}  // namespace zox
