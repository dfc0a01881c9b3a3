#include "yl/feature/PatternData.h"

#include <cmath>

#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxPattern.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/RQxFeatureDimUtil.h"

namespace {
constexpr HWxSource Fail{"yl\\PatternData"};
constexpr uint32_t kBadCount = 0xE00D0130;
}  // namespace

void KVxPatternData::Keys(YLxLine& line, bool) { line(L"Features", features_); }

bool KVxPatternData::PassFeatures(FeatureStates& states) {
  const UloRef<QNxPattern> pattern(states.Feature());
  if (states.IsReading()) {
    features_ = pattern->GetParticipants();
    return true;
  }
  const auto isNone = [&](const UloRef<QNxNode>& feature) { return !feature || feature == pattern; };
  if (features_.empty() || std::ranges::any_of(features_, isNone)) return false;
  if (pattern->GetParticipants() != features_) pattern->SetParticipants(features_);
  return true;
}

void KVxPatternData::PassCount(FeatureStates& states, size_t position, std::wstring& count) {
  const auto valueOf = [&](const UloRef<QNxReal>& parameter) { return parameter ? parameter->GetValue() : 0; };
  const double before = valueOf(states.Feature()->State<QNxReal>(position));
  states.Parameter(position, count, QNxUnitConstant());
  const double now = valueOf(states.Feature()->State<QNxReal>(position));
  if (now != before && std::abs(now - std::round(now)) > 1e-9) states.Try(Fail(kBadCount, 29));
}

void KVxPatternData::ShowDimensions(const FeatureStates& states) {
  if (states.IsReading()) return;
  const UloRef<QNxPattern> pattern(states.Feature());
  if (const auto dimensions = pattern->GetDimInfoState()) dimensions->ClearDimInfos();
  RQxFeatureDimUtil::CreateRectangularArrayDimStates(pattern);
}
