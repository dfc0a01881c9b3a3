#pragma once

#include <vector>

#include "zo/loft/Band.h"

namespace zox {

enum class ESidesEnd { Open, Flat, Joined };  // in flat faces, or in each other

// Whether the sides of a loft fold, or meet each other or its flat ends. When `isRing`, they go round and meet again.
// The kernel takes such a body for sound, and needs seconds when it is asked.
bool CrossesItself(const std::vector<Band>& bands, bool isRing, ESidesEnd ends);

}  // namespace zox
