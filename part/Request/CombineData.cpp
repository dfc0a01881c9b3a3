#include "Request/CombineData.h"

#include "qn/body/QNxBody.h"
#include "yl/YLxLine.h"

namespace {
SmartPtr<GZxSelectionSet> Made(SmartPtr<GZxSelectionSet>& set) {
  if (!set) set = SmartPtr<GZxSelectionSet>(new GZxSelectionSet);
  return set;
}
}  // namespace

SmartPtr<GZxSelectionSet> CombineData::GetBlankSelectionSet() { return Made(blankSelection_); }
SmartPtr<GZxSelectionSet> CombineData::GetToolSelectionSet() { return Made(toolSelection_); }

void CombineData::Reset() {
  featureName_.clear();
  editing_ = false;
  feature_ = nullptr;
}

void CombineData::Keys(YLxLine& line, bool creates) {
  line(L"Blank Body", blank_);
  line(L"Tool Bodies", tools_);
  line(L"Operation", operation_);
  if (creates) line(L"Keep Tool Bodies", keepTools_);
}
