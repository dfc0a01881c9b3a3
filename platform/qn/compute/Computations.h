#pragma once

#include <span>

#include "hwx/HWxResult.h"
#include "zo/Topology.h"

class QNxFeatureStep;

// How the kinds of features are computed, one file each.
HWxResult ComputeBase(QNxFeatureStep& step);
HWxResult ComputeCombine(QNxFeatureStep& step);
HWxResult ComputeExtrusion(QNxFeatureStep& step);
HWxResult ComputeRectangularPattern(QNxFeatureStep& step);

// Joins tools to a body, cuts them from it or leaves what they have in common. The operation is a QNxOperationEnum.
HWxResult ApplyTools(zox::FeatureId feature, int operation, const zox::Topology& blank,
                     std::span<const zox::TopologyPtr> tools, zox::TopologyPtr& result);
