#pragma once

#include <vector>

#include "zo/loft/Band.h"

namespace zox {

// Whether the sides of a loft fold, or meet each other or its ends. The kernel takes such a body for sound, and needs
// seconds when it is asked. Places are those of the sections; a loft with caps ends in flat faces.
bool CrossesItself(const std::vector<Band>& bands, const std::vector<double>& places, bool isRing, bool hasCaps);

}  // namespace zox
