#pragma once

#include "zo/loft/Lofting.h"

namespace zox {

// Whether the sides of a loft fold, or meet each other or its flat ends. The kernel takes such a body for sound, and
// needs seconds when it is asked.
bool CrossesItself(const LoftForm& form, const Lofting& lofting);

}  // namespace zox
