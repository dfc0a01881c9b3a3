#pragma once

#include <cstddef>
#include <string>

#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"

// How close offsets of free-form faces have to be. They are exact here, so this is only kept for the user.
class ApproxOffset {
  YLX_INPUT(int, ApproxOffsetType, type_) = QNxApproxOffsetEnum::E_Mean;
  YLX_INPUT(int, ApproxOffsetComputeType, computeType_) = QNxApproxOffsetComputeTypeEnum::E_Optimised;
  YLX_INPUT(double, ApproxTolPercent, tolerance_) = 10;

 protected:
  // Passes the tolerance, with the prefix in front of its keys. False for a tolerance that is none.
  bool PassApproximation(YLxLine& line, const std::wstring& prefix);
  // At three positions, from that of the tolerance on
  void TakeApproximation(FeatureStates& states, std::size_t position);
};
