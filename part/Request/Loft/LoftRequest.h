#pragma once

#include "Request/EndsSketchEdit.h"
#include "Request/Loft/LoftData.h"
#include "yl/feature/FeatureRequest.h"

// The loft in any document
class RQxLoftCreateRequest : public FeatureCreateRequest<LoftData> {
  KVX_REQUEST(RQxLoftCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  std::wstring GetRequestName() const { return Facts().name; }
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  bool AddKRVCustomData(UsageData& data) override { return data_ && data_->GetKRVCustomData(data); }
};

class RQxLoftEditRequest : public FeatureEditRequest<LoftData> {
  KVX_REQUEST(RQxLoftEditRequest, GZxChangeRequest)
 public:
  RQxLoftEditRequest() = default;
  RQxLoftEditRequest(LoftData* data, const UloRef<QNxFeature>& feature) : FeatureEditRequest(data, feature) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  bool AddKRVCustomData(UsageData& data) override;
};

class RQxLoftQueryRequest final : public FeatureReadRequest<LoftData> {
  KVX_REQUEST(RQxLoftQueryRequest, GZxNoTxnRequest)
 public:
  using FeatureReadRequest::FeatureReadRequest;
};

// Makes a loft in a part document, which ends the editing of its sketch. Its lines have a name of their own.
class KVxLoftCreateRequest final : public EndsSketchEdit<RQxLoftCreateRequest> {
  KVX_REQUEST(KVxLoftCreateRequest, RQxLoftCreateRequest)
 public:
  using EndsSketchEdit::EndsSketchEdit;
};
