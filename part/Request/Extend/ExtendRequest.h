#pragma once

#include "Request/Extend/ExtendData.h"
#include "yl/feature/FeatureRequest.h"

class RQxExtendCreateRequest final : public FeatureCreateRequest<ExtendData> {
  KVX_REQUEST(RQxExtendCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;
  std::wstring GetRequestName() const { return facts.name; }
};

KVX_FEATURE_REQUEST(RQxExtendEditRequest, FeatureEditRequest<ExtendData>, GZxChangeRequest);

// Makes the input model itself, for the dialog to take.
class RQxExtendReadRequest final : public ModelRequest<ExtendData, GZxNoTxnRequest> {
  KVX_REQUEST(RQxExtendReadRequest, GZxNoTxnRequest)
 public:
  RQxExtendReadRequest() = default;
  RQxExtendReadRequest(const UloRef<QNxFeature>& feature, const UloRef<QNxPart>& part,
                       const UloRef<KVxPartNode>& partNode, const TQxScenePath* scenePath)
      : feature_(feature), part_(part), partNode_(partNode), scenePath_(scenePath) {}

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  const UloRef<QNxPart>& GetPart() const { return part_; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  const TQxScenePath* GetScenePath() const { return scenePath_; }  // to the part node

  HWxResult _Execute(GZxSceneDoc* document) override;
  std::unique_ptr<ExtendData> CreateExtendData(GZxSceneDoc* document) const;  // null when it can't be read
  void SetExtendData(std::unique_ptr<ExtendData> data) { own_ = std::move(data); }
  std::unique_ptr<ExtendData> TakeExtendData() { return std::move(own_); }

 private:
  UloRef<QNxFeature> feature_;
  UloRef<QNxPart> part_;
  UloRef<KVxPartNode> partNode_;
  const TQxScenePath* scenePath_ = nullptr;
};
