/*
 * Declares the requests that create, edit and read a patch, each a thin layer over a shared
 * template with BP3dData as its data. Create and edit add their checks in ValidateInputs, which
 * calls the base version first. Reading has no such override and guards _Execute instead.
 */
#pragma once

#include "Request/BoundaryPatch/BP3dData.h"
#include "yl/feature/FeatureRequest.h"

class RQxBP3dCreateRequest final : public FeatureCreateRequest<BP3dData> {
  KVX_REQUEST(RQxBP3dCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

// Edits a patch; also features that have a profile only, which become those of this kind.
class RQxBP3dEditRequest final : public FeatureEditRequest<BP3dData> {
  KVX_REQUEST(RQxBP3dEditRequest, RQxBP3dCreateRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

class RQxBP3dReadDataRequest final : public FeatureReadRequest<BP3dData> {
  KVX_REQUEST(RQxBP3dReadDataRequest, GZxNoTxnRequest)
 public:
  using FeatureReadRequest::FeatureReadRequest;

  BP3dData* GetBP3dData() const { return GetData(); }
  HWxResult _Execute(GZxSceneDoc* document) override;
};
