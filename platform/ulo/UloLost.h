#pragma once

#include "ulo/UloRef.h"

namespace Ulo {
// Where an object was meant that is not there: tests like null, but is none. The number is for who has lost it.
inline UloRefBase Lost(uint32_t number = 0) { return {nullptr, ~uint64_t{number}}; }
}  // namespace Ulo
