#pragma once

#include "Request/CombineData.h"
#include "yl/feature/FeatureRequest.h"

class RQxCombineCreateRequest final : public FeatureCreateRequest<CombineData> {
  KVX_REQUEST(RQxCombineCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;  // sheet metal has a single body
};

KVX_FEATURE_REQUEST(RQxCombineEditRequest, FeatureEditRequest<CombineData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxCombineReadDataRequest, FeatureReadRequest<CombineData>, GZxNoTxnRequest);
