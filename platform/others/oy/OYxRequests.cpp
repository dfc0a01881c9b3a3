#include "others/oy/OYxRequests.h"

static constexpr HWxSource Fail{"oy\\OYxRequests"};

HWxResult OYxRemoveAllEntitiesRequest::ValidateInputs(GZxSceneDoc*) {
  return collector_ ? HWxResult() : Fail(0xE04BF240, 8);
}

HWxResult OYxRemoveAllEntitiesRequest::_Execute(GZxSceneDoc*) {
  std::vector<OYxRef> all;
  collector_->GetAllGeometries(all);
  for (const OYxRef& one : all) collector_->RemoveGeometry(one);
  return {};
}
