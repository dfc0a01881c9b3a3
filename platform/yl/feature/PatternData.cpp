/*
 * Passes the repeated features between a pattern's model, its line and the pattern, and makes the
 * pattern's dimensions anew after writing.
 */
#include "yl/feature/PatternData.h"

#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxPattern.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/RQxFeatureDimUtil.h"

void KVxPatternData::Keys(YLxLine& line, bool) { line(L"Features", features_); }

bool KVxPatternData::PassFeatures(FeatureStates& states) {
  const UloRef<QNxPattern> pattern(states.Feature());
  if (states.IsReading()) {
    features_ = pattern->GetParticipants();
    return true;
  }
  const auto isNone = [&](const UloRef<QNxNode>& feature) { return !feature || feature == pattern; };
  // A null entry or the pattern itself spoils the whole list; nothing is written then.
  if (features_.empty() || std::ranges::any_of(features_, isNone)) return false;
  // The participants are set only when they differ, so an unchanged list leaves the pattern alone.
  if (pattern->GetParticipants() != features_) pattern->SetParticipants(features_);
  return true;
}

void KVxPatternData::ShowDimensions(const FeatureStates& states) {
  if (states.IsReading()) return;
  const UloRef<QNxPattern> pattern(states.Feature());
  if (const auto dimensions = pattern->GetDimInfoState()) dimensions->ClearDimInfos();
  RQxFeatureDimUtil::CreateRectangularArrayDimStates(pattern);
}
