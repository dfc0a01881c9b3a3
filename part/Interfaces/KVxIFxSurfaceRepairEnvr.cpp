/*
 * Answers questions about surface repair by asking the document for its repair context on each
 * call, so no state of its own can go stale.
 */
#include "Interfaces/KVxIFxSurfaceRepairEnvr.h"

#include "Main/Document/KVxPartDoc.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/CreateBodyUtil.h"

YLxCommandCtx* KVxIFxSurfaceRepairEnvr::GetSurfaceRepairCtx(bool create) {
  return document_->GetSurfaceRepairCtx(create);
}
// Asks with create false, so that the question itself does not request a new context.
bool KVxIFxSurfaceRepairEnvr::IsActive() { return IsOn(GetSurfaceRepairCtx(false)); }

UloRef<UloIDed> KVxIFxSurfaceRepairEnvr::Analyst() {
  // The activity test guards the call through the context pointer. Without an active context or a
  // collector the analyst is null, and the callers below hand that on untested.
  const auto file = IsActive() ? GetSurfaceRepairCtx(false)->GetIFOCollector() : nullptr;
  return file ? file->GetDataAnalyst() : nullptr;
}
void KVxIFxSurfaceRepairEnvr::InvalidAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies) {
  KVxSRERequestUtil::InvalidAnalystData(Analyst(), feature, bodies);
}
void KVxIFxSurfaceRepairEnvr::UpdateAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies, bool flag) {
  KVxSRERequestUtil::UpdateAnalystData(Analyst(), feature, bodies, document_, flag);
}

bool KVxIFxSurfaceRepairEnvr::IsBodyReusable(const UloRef<QNxPart>& part) {
  return CreateBodyUtil::IsBody2AvaliableToReuse(part);
}
