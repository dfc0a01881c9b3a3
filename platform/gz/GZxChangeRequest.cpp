#include "gz/GZxChangeRequest.h"

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxRequestRun.h"
#include "ulo/UloTransaction.h"

GZxChangeRequest::GZxChangeRequest() : GZxChangeRequest(UloDBCommandClassificationStates{1}) {}

GZxChangeRequest::GZxChangeRequest(UloDBCommandClassificationStates classification) : classification_(classification) {}

GZxChangeRequest::~GZxChangeRequest() = default;

std::wstring GZxChangeRequest::GetRequestIdentityString() const {
  return HWxUtil::LoadHWxMessage(GetRequestIdentity());
}

HWxResult GZxChangeRequest::IdentifyTxn(UloDatabase*, const std::wstring& name, unsigned long*) {
  if (!UloTransaction::Running()) transaction_ = std::make_unique<UloTransaction>(name);
  return {};
}

HWxResult GZxChangeRequest::CommitTxn() {
  if (transaction_) std::exchange(transaction_, nullptr)->Commit(std::exchange(alsoChanged_, {}));
  return {};
}

HWxResult GZxChangeRequest::AbortTxn() {
  alsoChanged_.clear();
  if (transaction_) std::exchange(transaction_, nullptr)->Abort();
  return {};
}

HWxResult GZxChangeRequest::Execute(GZxSceneDoc* document) { return GZxRequestRun::Execute(document, this); }

bool GZxCompositChangeRequest::RemoveRequest(const SmartPtr<GZxChangeRequest>& request) {
  return std::erase(requests_, request) > 0;
}

HWxResult GZxCompositChangeRequest::Script(GZxSceneDoc* document) {
  for (const auto& request : requests_) HWX_TRY(request->Script(document));
  return {};
}

HWxResult GZxCompositChangeRequest::ValidateInputs(GZxSceneDoc* document) {
  for (const auto& request : requests_) HWX_TRY(request->ValidateInputs(document));
  return {};
}

void GZxCompositChangeRequest::GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) {
  for (const auto& request : requests_) request->GetOtherChangedDocuments(document, documents);
}

HWxResult GZxCompositChangeRequest::CacheInputStrings() {
  for (const auto& request : requests_) HWX_TRY(request->CacheInputStrings());
  return {};
}

HWxResult GZxCompositChangeRequest::_Execute(GZxSceneDoc* document) {
  for (const auto& request : requests_) HWX_TRY(request->Execute(document));
  return {};
}
