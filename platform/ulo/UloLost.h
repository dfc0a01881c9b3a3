#pragma once

#include "ulo/UloRef.h"

namespace Ulo {
// A reference to an object that is not there although one was meant: tests like null, but is none. The number is for
// who has lost it.
inline UloRefBase Lost(uint32_t number = 0) { return {nullptr, ~uint64_t{number}}; }
}  // namespace Ulo
