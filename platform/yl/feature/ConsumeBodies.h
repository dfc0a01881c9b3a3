#pragma once

#include <vector>

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxNodeSet.h"

// The features with which the bodies begin that this one uses up or hides.
QNxNodeSet GetMakersOfInputs(const UloRef<QNxFeature>& feature);

// The surface features that made these bodies stand below the feature in the browser from now on, when the user wants
// that, and others no longer. To be called when the feature was computed.
void ConsumeBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies);
