#pragma once

#include <cstdint>

#include "zo/body/Topology.h"

namespace zox {

// A number by which a later state of a body is told from this one without keeping it: equal for the same entities in
// the same places, also after the body was stored and read. Marks don't count.
std::uint64_t Fingerprint(const Topology& body);

}  // namespace zox
