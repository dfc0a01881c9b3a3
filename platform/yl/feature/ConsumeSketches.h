#pragma once

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxNodeSet.h"

// The sketches stand below the feature from now on, in the order in which they stood before.
void ConsumeSketches(const UloRef<QNxFeature>& feature, QNxNodeSet sketches);
