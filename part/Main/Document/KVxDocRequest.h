#pragma once

#include "afx/SmartPtr.h"
#include "gz/GZxNewDocumentRequest.h"

class GZxCompositChangeRequest;

class KVxNewPartRequest final : public GZxNewDocumentRequest {
  AFX_RUNTIME_CLASS(KVxNewPartRequest, GZxNoTxnRequest)
 public:
  static constexpr const wchar_t* kName = L"NewPart";

  KVxNewPartRequest() : GZxNewDocumentRequest(facts) {}

 private:
  static const Facts facts;
};

// Empty composites for changes that consist of several requests and are undone as one.
class KVxCompositeRequests {
 public:
  static SmartPtr<GZxCompositChangeRequest> CreateBodyPropCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateIsolateCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateStyleCompositeRequest();
};
