#include "Request/CombineData.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "yl/feature/FeatureVerbs.h"

namespace {
enum State : size_t { kBlank, kTools, kOperation, kKeepTools };

std::vector<UloRef<QNxBody>> Without(std::vector<UloRef<QNxBody>> bodies, const std::vector<UloRef<QNxBody>>& others) {
  std::erase_if(bodies, [&](const auto& body) { return std::ranges::count(others, body) > 0; });
  return bodies;
}
}  // namespace

void CombineData::Reset() {
  SetFeatureName({});
  SetFeature(nullptr);
  editing_ = false;
}

void CombineData::Keys(YLxLine& line, bool creates) {
  line(L"Blank Body", blank_);
  line(L"Tool Bodies", tools_);
  line(L"Operation", operation_);
  if (creates) line(L"Keep Tool Bodies", keepTools_);
}

void CombineData::States(FeatureStates& states) {
  const auto stored = states.Feature()->State<QNxBodyStateSet>(kTools);
  const std::vector<UloRef<QNxBody>> before = stored ? stored->GetBodies() : std::vector<UloRef<QNxBody>>();
  states.Body(kBlank, blank_);
  states.Bodies(kTools, tools_);
  states.Value<QNxOperationEnum>(kOperation, operation_);
  // An edit leaves the choice to keep the tools as it was made.
  if (!states.IsEditing()) states.Value<QNxBool>(kKeepTools, keepTools_);
  const auto keep = states.Feature()->State<QNxBool>(kKeepTools);
  if (states.IsReading() || !keep || !keep->GetValue()) return;
  FeatureVerbs::Show(Without(tools_, before), false);
  FeatureVerbs::Show(Without(before, tools_), true);
}
