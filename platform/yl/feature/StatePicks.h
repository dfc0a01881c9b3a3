#pragma once

#include <vector>

#include "qn/feature/QNxMatched.h"

namespace Picks {
// Adds what a state stands for in a dialog: the entity, its pieces when later steps split it, or its name alone when
// they left nothing of it.
void Append(const UloRef<QNxMatchedEntity>& state, std::vector<ZOxENTITY>& picks);
}  // namespace Picks
