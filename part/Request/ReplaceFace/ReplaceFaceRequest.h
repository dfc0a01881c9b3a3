#pragma once

#include "Request/ReplaceFace/ReplaceFaceData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxReplaceFaceCreateRequest, FeatureCreateRequest<ReplaceFaceData>, GZxChangeRequest);

class RQxReplaceFaceEditRequest final : public FeatureEditRequest<ReplaceFaceData> {
  KVX_REQUEST(RQxReplaceFaceEditRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;
  RQxReplaceFaceEditRequest() = default;
  explicit RQxReplaceFaceEditRequest(ReplaceFaceData* data) : FeatureEditRequest(data, nullptr) {}
};

class RQxReplaceFaceQueryRequest final : public FeatureReadRequest<ReplaceFaceData> {
  KVX_REQUEST(RQxReplaceFaceQueryRequest, GZxNoTxnRequest)
 public:
  static const RequestFacts facts;
  RQxReplaceFaceQueryRequest() = default;
  explicit RQxReplaceFaceQueryRequest(ReplaceFaceData* data)
      : FeatureReadRequest(data, data ? data->GetFeature() : nullptr) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
};
