#pragma once

#include "Request/DirectEdit/DirectData.h"
#include "yl/feature/CompoundFeature.h"

// A step that makes or changes a feature of a direct edit. The request of its own kind comes with the command:
//   new KVxCreateDirectRequest(new RQxCreateTransformRequest(data.GetMoveBodyData()), &data)
class DirectStepRequest : public CompoundRequest<DirectData, GZxCompositChangeRequest> {
 public:
  bool AddKRVCustomData(UsageData& usage) override { return data_ && data_->GetKRVCustomData(usage); }

 protected:
  DirectStepRequest() = default;
  DirectStepRequest(GZxChangeRequest* step, DirectData* data) : CompoundRequest(data) { AddRequest(step); }
  // Runs the step with what the triad and the references make of its transform. Answers its feature.
  HWxResult RunStep(GZxSceneDoc* document, UloRef<QNxFeature>& feature);
};

class KVxCreateDirectRequest final : public DirectStepRequest {
  KVX_REQUEST(KVxCreateDirectRequest, GZxCompositChangeRequest)
 public:
  KVxCreateDirectRequest() = default;
  KVxCreateDirectRequest(GZxChangeRequest* step, DirectData* data);

  HWxResult _Execute(GZxSceneDoc* document) override;
};

class KVxEditDirectRequest final : public DirectStepRequest {
  KVX_REQUEST(KVxEditDirectRequest, GZxCompositChangeRequest)
 public:
  KVxEditDirectRequest() = default;
  KVxEditDirectRequest(GZxChangeRequest* step, DirectData* data) : DirectStepRequest(step, data) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void TakeWhatStays(GZxSceneDoc* document, YLxLine& line) override;
};

// Steps that are deleted, suppressed or switched on again.
struct DirectSteps {
  explicit DirectSteps(const UloRef<QNxPart>& itsPart) : part(itsPart) {}
  void Keys(YLxLine& line);

  UloRef<QNxPart> part;
  UloRef<QNxDirectFeature> feature;
  std::vector<UloRef<QNxNode>> deleted;
};

class KVxModifyDirectRequest final : public CompoundRequest<DirectSteps, GZxCompositChangeRequest> {
  KVX_REQUEST(KVxModifyDirectRequest, GZxCompositChangeRequest)
 public:
  KVxModifyDirectRequest() = default;
  KVxModifyDirectRequest(GZxChangeRequest* change, DirectData* data, const QNxNodeSet& deleted = {});

  HWxStringResource GetRequestIdentity() const override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Fills the model from a step, and the model of the step's own kind within it.
class KVxDirectReadDataRequest final : public ModelRequest<DirectData, GZxNoTxnRequest> {
  KVX_REQUEST(KVxDirectReadDataRequest, GZxNoTxnRequest)
 public:
  KVxDirectReadDataRequest() = default;
  KVxDirectReadDataRequest(DirectData* data, const UloRef<QNxFeature>& step) : ModelRequest(data), step_(step) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  UloRef<QNxFeature> step_;
};
