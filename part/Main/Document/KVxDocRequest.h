#pragma once

#include <optional>

#include "afx/SmartPtr.h"
#include "gz/GZxChangeRequest.h"
#include "hwx/HWxGUID.h"

class GZxCompositChangeRequest;

// Records that a part document was made; replayed, it makes one, whose database gets the recorded GUID.
class KVxNewPartRequest final : public GZxNoTxnRequest {
  AFX_RUNTIME_CLASS(KVxNewPartRequest, GZxNoTxnRequest)
 public:
  static constexpr const wchar_t* kName = L"NewPart";

  KVxNewPartRequest();

  HWxStringResource GetRequestIdentity() const override;
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  bool replayed_ = false;
  std::optional<HWxGUID> databaseGuid_;
};

// Empty composites for changes that consist of several requests and are undone as one.
class KVxCompositeRequests {
 public:
  static SmartPtr<GZxCompositChangeRequest> CreateBodyPropCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateIsolateCompositeRequest();
  static SmartPtr<GZxCompositChangeRequest> CreateStyleCompositeRequest();
};
