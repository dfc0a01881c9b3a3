#pragma once

#include "Request/CombineData.h"
#include "yl/feature/FeatureRequest.h"

class RQxCombineCreateRequest final : public FeatureCreateRequest<CombineData> {
  KVX_REQUEST(RQxCombineCreateRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;

  RQxCombineCreateRequest() = default;
  explicit RQxCombineCreateRequest(CombineData* data) : FeatureCreateRequest(data) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Leaves the choice to keep the tool bodies as it was made.
class RQxCombineEditRequest final : public FeatureEditRequest<CombineData> {
  KVX_REQUEST(RQxCombineEditRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;

  RQxCombineEditRequest() = default;
  RQxCombineEditRequest(CombineData* data, const UloRef<QNxFeature>& feature) : FeatureEditRequest(data, feature) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};

class RQxCombineReadDataRequest final : public FeatureReadRequest<CombineData> {
  KVX_REQUEST(RQxCombineReadDataRequest, GZxNoTxnRequest)
 public:
  static const RequestFacts facts;

  RQxCombineReadDataRequest() = default;
  RQxCombineReadDataRequest(CombineData* data, const UloRef<QNxFeature>& feature) : FeatureReadRequest(data, feature) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};
