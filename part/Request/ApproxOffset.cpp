/*
 * Carries the approximation settings of an offset between the fields, a transcript line and the
 * states of a feature. Both methods work in two directions: whether the line or the states are
 * reading decides which side is overwritten.
 */
#include "Request/ApproxOffset.h"

#include <cmath>

#include "hwx/HWxText.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"

bool ApproxOffset::PassApproximation(YLxLine& line, const std::wstring& prefix) {
  std::wstring percent = QNxUnitUtil::FormatNumeric({}, tolerance_, 1);
  line.Kept([&] { line.Later((prefix + L"Approx Off Tol Val").c_str(), percent); });
  if (line.IsReading()) {
    constexpr double kNone = -1;  // which is refused
    // A text such as "10 %" is converted, while "d0 * 2" has characters outside the set and gives
    // -1, for which the range test at the end returns false.
    const bool isNumber = percent.find_first_of(L"0123456789") != percent.npos &&
                          percent.find_first_not_of(L"0123456789.+-eE %") == percent.npos;  // no expression
    tolerance_ = isNumber ? HWxText::ToDouble(percent) : kNone;
    type_ = QNxApproxOffsetEnum::E_None;  // of lines from before there was a choice
  }
  line.Kept([&] {
    line.Later((prefix + L"Approx Off Type").c_str(), type_, QNxApproxOffsetEnum::Choices);
    line.Later((prefix + L"Approx Off Comp Type").c_str(), computeType_, QNxApproxOffsetComputeTypeEnum::Choices);
  });
  return !line.IsReading() || (tolerance_ >= 0 && tolerance_ <= 100);
}

void ApproxOffset::TakeApproximation(FeatureStates& states, std::size_t position) {
  const UloRef<QNxReal> stored = states.Feature()->State<QNxReal>(position);
  if (states.IsReading()) {
    if (stored) tolerance_ = stored->GetValue();
  } else if (stored) {
    stored->EditValue(tolerance_);
    stored->CommitPendingValue();
  } else {
    // A new state takes the size of the tolerance: -5 gives 5, but 150 is over 100 and gives 10.
    const double percent = std::abs(tolerance_);
    states.Set(position, QNx::Make<QNxReal>(states.Fragment(), percent <= 100 ? percent : 10, true));
  }
  states.Value<QNxApproxOffsetEnum>(position + 1, type_);
  states.Value<QNxApproxOffsetComputeTypeEnum>(position + 2, computeType_);
}
