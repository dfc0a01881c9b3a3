#pragma once

#include "hwx/HWxResult.h"

class QNxFeatureStep;

// How the kinds of features are computed, one file each.
HWxResult ComputeBase(QNxFeatureStep& step);
HWxResult ComputeCombine(QNxFeatureStep& step);
