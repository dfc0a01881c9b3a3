#pragma once

#include "Request/Promote/BodiesRequest.h"
#include "yl/feature/NamedRequest.h"

// Takes faces, or whole bodies of several, away from a base feature.
class RQxRemoveEntitiesCmdRequest final : public BodiesRequest {
  KVX_REQUEST(RQxRemoveEntitiesCmdRequest, GZxChangeRequest)
 public:
  RQxRemoveEntitiesCmdRequest() = default;
  RQxRemoveEntitiesCmdRequest(PromoteData* data, const UloRef<QNxFeature>& feature) : BodiesRequest(data) {
    if (data) data->SetFeature(feature);
  }

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Keys(YLxLine& line) override { data_->RemoveKeys(line); }
};

// A base feature forgets the bodies that have lost their source.
class RQxRemoveSickReferencesRequest final : public NamedRequest {
  KVX_REQUEST(RQxRemoveSickReferencesRequest, GZxChangeRequest)
 public:
  explicit RQxRemoveSickReferencesRequest(const UloRef<QNxFeature>& feature = {}) : feature_(feature) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Feature", feature_); }

 private:
  UloRef<QNxFeature> feature_;
};
