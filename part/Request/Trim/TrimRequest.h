/*
 * Declares the requests that create, edit and read a trim, all working on a TrimData. The two that
 * change the model override validation and execution, and their constructors are those of the base
 * classes.
 */
#pragma once

#include "Request/Trim/TrimData.h"
#include "yl/feature/FeatureRequest.h"

class RQxTrimCreateRequest final : public FeatureCreateRequest<TrimData> {
  KVX_REQUEST(RQxTrimCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class RQxTrimEditRequest final : public FeatureEditRequest<TrimData> {
  KVX_REQUEST(RQxTrimEditRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

/* Reading has no checks or steps of its own. */
KVX_FEATURE_REQUEST(RQxTrimReadRequest, FeatureReadRequest<TrimData>, GZxNoTxnRequest);
