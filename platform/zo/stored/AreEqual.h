#pragma once

#include "hwx/HWxScopedValue.h"
#include "zo/body/Topology.h"

namespace zox {

// Whether nobody can tell the bodies apart: by an entity, its name and place, or a mark.
bool AreEqual(const TopologyPtr& a, const TopologyPtr& b);

// A switch for tests: as long as it lives, no two bodies are equal, so that an update computes all that follows a
// change.
struct NeverEqual : HWxScopedValue<NeverEqual, bool> {
  using HWxScopedValue::HWxScopedValue;
};

}  // namespace zox
