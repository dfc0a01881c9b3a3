/*
 * Declares the requests that create, edit and read a split, each in a general form and in one for
 * part documents. The general forms bind the shared feature requests to PartingLineData. For
 * creating and editing, PartSplitRequest is laid over the general form: it lets validation pass
 * and tells EndsSketchEdit when a sketch is involved, while the checks in the general _Execute
 * still apply.
 */
#pragma once

#include "Request/EndsSketchEdit.h"
#include "Request/Split/SplitData.h"
#include "yl/feature/FeatureRequest.h"

// The split in any document
class RQxPartingLineCreateRequest : public FeatureCreateRequest<PartingLineData> {
  KVX_REQUEST(RQxPartingLineCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  std::wstring GetRequestName() const { return Facts().name; }
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Takes its inputs from the given model, which IsValidData must accept before the edit runs.
class RQxPartingLineEditRequest : public FeatureEditRequest<PartingLineData> {
  KVX_REQUEST(RQxPartingLineEditRequest, GZxChangeRequest)
 public:
  RQxPartingLineEditRequest() = default;
  explicit RQxPartingLineEditRequest(PartingLineData* data) : FeatureEditRequest(data, nullptr) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};

class RQxPartingLineReadDataRequest : public FeatureReadRequest<PartingLineData> {
  KVX_REQUEST(RQxPartingLineReadDataRequest, GZxNoTxnRequest)
 public:
  RQxPartingLineReadDataRequest() = default;
  // Takes the feature first, while the base takes the model first.
  RQxPartingLineReadDataRequest(const UloRef<QNxFeature>& feature, PartingLineData* data)
      : FeatureReadRequest(data, feature) {}
};

// Split requests of part documents: a split along a path ends the editing of its sketch.
template <class Request>
class PartSplitRequest : public EndsSketchEdit<Request> {
 public:
  using EndsSketchEdit<Request>::EndsSketchEdit;
  HWxResult ValidateInputs(GZxSceneDoc*) override { return {}; }  // the run refuses what is missing

 protected:
  bool TakesSketch() const override {
    // The this-> is needed because the base depends on the template parameter. Work planes and
    // tool bodies need no sketch, so they leave its editing alone.
    const auto tool = this->data_->GetSplitTool();
    return tool == PartingLineData::E_Path2d || tool == PartingLineData::E_Path3d;
  }
};

class KVxPartingLineCreateRequest final : public PartSplitRequest<RQxPartingLineCreateRequest> {
  KVX_REQUEST(KVxPartingLineCreateRequest, RQxPartingLineCreateRequest)
 public:
  using PartSplitRequest::PartSplitRequest;
};

// Edits a split in a part document. Its lines have the name of the general request.
class KVxPartingLineEditRequest final : public PartSplitRequest<RQxPartingLineEditRequest> {
  GZX_REQUEST(KVxPartingLineEditRequest, RQxPartingLineEditRequest, L"Edit  Split Feature")
 public:
  using PartSplitRequest::PartSplitRequest;
};

class KVxPartingLineReadDataRequest final : public RQxPartingLineReadDataRequest {
  GZX_REQUEST(KVxPartingLineReadDataRequest, RQxPartingLineReadDataRequest, L"Read  Split Feature Data")
 public:
  using RQxPartingLineReadDataRequest::RQxPartingLineReadDataRequest;

  // Refuses a document that is not a part before it reads.
  HWxResult _Execute(GZxSceneDoc* document) override;
};
