/*
 * Declares the three requests that run FillDrainData through the general feature requests. Create
 * and edit are change requests with steps of their own, while reading runs without a transaction
 * and needs no overrides.
 */
#pragma once

#include "Request/FillDrain/FillDrainData.h"
#include "yl/feature/FeatureRequest.h"

class RQxFillDrainCreateRequest final : public FeatureCreateRequest<FillDrainData> {
  KVX_REQUEST(RQxFillDrainCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

class RQxFillDrainEditRequest final : public FeatureEditRequest<FillDrainData> {
  KVX_REQUEST(RQxFillDrainEditRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

KVX_FEATURE_REQUEST(RQxFillDrainReadDataRequest, FeatureReadRequest<FillDrainData>, GZxNoTxnRequest);
