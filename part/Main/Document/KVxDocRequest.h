#pragma once

#include "afx/SmartPtr.h"
#include "gz/GZxNewDocumentRequest.h"

class GZxCompositChangeRequest;

class KVxNewPartRequest final : public GZxNewDocumentRequest {
  GZX_REQUEST(KVxNewPartRequest, GZxNoTxnRequest, L"NewPart")
 public:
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
