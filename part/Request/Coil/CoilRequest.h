#pragma once

#include "Request/Coil/CoilData.h"
#include "Request/EndsSketchEdit.h"
#include "yl/feature/FeatureRequest.h"

// The coil in any document
class RQxCoilCreateRequest : public FeatureCreateRequest<CoilData> {
  KVX_REQUEST(RQxCoilCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  virtual std::wstring GetRequestName() const { return facts.name; }
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

class RQxCoilEditRequest final : public FeatureEditRequest<CoilData> {
  KVX_REQUEST(RQxCoilEditRequest, GZxChangeRequest)
 public:
  RQxCoilEditRequest() = default;
  explicit RQxCoilEditRequest(CoilData* data) : FeatureEditRequest(data, nullptr) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

class RQxCoilQueryRequest final : public FeatureReadRequest<CoilData> {
  KVX_REQUEST(RQxCoilQueryRequest, GZxNoTxnRequest)
 public:
  RQxCoilQueryRequest() = default;
  RQxCoilQueryRequest(const UloRef<QNxFeature>& feature, CoilData* data) : FeatureReadRequest(data, feature) {}
};

// Makes a coil in a part document, which ends the editing of its sketch. Its lines have the name of the general
// request.
class KVxCoilCreateRequest final : public EndsSketchEdit<RQxCoilCreateRequest> {
  GZX_REQUEST(KVxCoilCreateRequest, RQxCoilCreateRequest, L"Create Coil")
 public:
  using EndsSketchEdit::EndsSketchEdit;

  std::wstring GetRequestName() const override { return kName; }
};
