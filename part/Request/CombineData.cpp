#include "Request/CombineData.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxEnum.h"
#include "yl/feature/Operations.h"

using namespace QNxCombineState;

void CombineData::Reset() {
  SetFeatureName({});
  SetFeature(nullptr);
  editing_ = false;
}

void CombineData::Keys(YLxLine& line, bool creates) {
  line(L"Blank Body", blank_);
  line(L"Tool Bodies", tools_);
  line(L"Operation", operation_, Operations::kOfTwoBodies);
  if (creates) line(L"Keep Tool Bodies", keepTools_);
}

void CombineData::States(FeatureStates& states) {
  states.Body(kBlank, blank_);
  states.Bodies(kTools, tools_);
  states.Value<QNxOperationEnum>(kOperation, operation_);
  // An edit leaves the choice to keep the tools as it was made.
  if (!states.IsEditing()) states.Value<QNxBool>(kKeepsTools, keepTools_);
}
