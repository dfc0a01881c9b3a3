#pragma once

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxNodeSet.h"

// Just these sketches stand below the feature from now on. To be called when the feature has its states.
void ConsumeSketches(const UloRef<QNxFeature>& feature, QNxNodeSet sketches);
