#pragma once

#include "Request/Stitch/KnitData.h"
#include "yl/feature/FeatureRequest.h"

// Make and edit a stitched body. Both leave the edges that stayed open in the input model.
class RQxCreateKnitRequest final : public FeatureCreateRequest<KnitData> {
  KVX_REQUEST(RQxCreateKnitRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

class RQxKnitEditDataRequest final : public FeatureEditRequest<KnitData> {
  KVX_REQUEST(RQxKnitEditDataRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

KVX_FEATURE_REQUEST(RQxKnitReadDataRequest, FeatureReadRequest<KnitData>, GZxNoTxnRequest);
