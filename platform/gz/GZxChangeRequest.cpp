#include "gz/GZxChangeRequest.h"

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "ulo/UloTransaction.h"

GZxChangeRequest::GZxChangeRequest() : GZxChangeRequest(UloDBCommandClassificationStates{1}) {}

GZxChangeRequest::GZxChangeRequest(UloDBCommandClassificationStates classification) : classification_(classification) {}

GZxChangeRequest::~GZxChangeRequest() = default;

bool GZxChangeRequest::Register(CRuntimeClass* requestClass, const wchar_t* name) {
  return SVxUtil::GetTranscriptMgr()->RegisterRequest(requestClass, name);
}

std::wstring GZxChangeRequest::GetRequestIdentityString() const {
  return HWxUtil::LoadHWxMessage(GetRequestIdentity());
}

HWxResult GZxChangeRequest::IdentifyTxn(UloDatabase*, const std::wstring& name, unsigned long*) {
  if (!UloTransaction::Running()) transaction_ = std::make_unique<UloTransaction>(name);
  return {};
}

HWxResult GZxChangeRequest::CommitTxn() {
  if (std::unique_ptr<UloTransaction> transaction = std::move(transaction_)) {
    if (joinsLastStep_) {
      transaction->CommitToLastStep();
    } else {
      transaction->Commit(alsoChanged_);
    }
  }
  alsoChanged_.clear();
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

// The first warning is the result when nothing worse follows.
template <class Step>
HWxResult GZxCompositChangeRequest::InOrder(Step step) const {
  HWxResult result;
  for (const auto& request : requests_) {
    HWxResult next = step(*request);
    if (!next.IsOk()) return next;
    if (result.Code() == 0) result = next;
  }
  return result;
}

HWxResult GZxCompositChangeRequest::Script(GZxSceneDoc* document) {
  return InOrder([document](GZxChangeRequest& request) { return request.Script(document); });
}

HWxResult GZxCompositChangeRequest::CheckInputs(GZxSceneDoc* document) {
  return InOrder([document](GZxChangeRequest& request) { return request.CheckInputs(document); });
}

HWxResult GZxCompositChangeRequest::ValidateInputs(GZxSceneDoc* document) {
  return InOrder([document](GZxChangeRequest& request) { return request.ValidateInputs(document); });
}

HWxResult GZxCompositChangeRequest::CacheInputStrings() {
  return InOrder([](GZxChangeRequest& request) { return request.CacheInputStrings(); });
}

HWxResult GZxCompositChangeRequest::_Execute(GZxSceneDoc* document) {
  return InOrder([document](GZxChangeRequest& request) { return request.Execute(document); });
}

void GZxCompositChangeRequest::GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) {
  for (const auto& request : requests_) request->GetOtherChangedDocuments(document, documents);
}

HWxResult GZxCompositChangeRequest::InitRequestsFromTranscript(GZxSceneDoc* document) {
  const std::wstring line = TakeFirstRequestLine();
  return line.empty() || IsEmpty() ? HWxResult() : requests_.front()->InitFromTranscript(document, line);
}
