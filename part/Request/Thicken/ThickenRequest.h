/*
 * Declares the create, edit and read requests for thicken data; the edit request is written out as
 * a class because it overrides ValidateInputs.
 */
#pragma once

#include "Request/Thicken/ThickenData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxCreateThickenRequest, FeatureCreateRequest<ThickenData>, GZxChangeRequest);

class RQxThickenEditDataRequest final : public FeatureEditRequest<ThickenData> {
  KVX_REQUEST(RQxThickenEditDataRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

KVX_FEATURE_REQUEST(RQxThickenReadDataRequest, FeatureReadRequest<ThickenData>, GZxNoTxnRequest);
