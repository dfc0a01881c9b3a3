#pragma once

#include "Request/Emboss/EmbossData.h"
#include "Request/EndsSketchEdit.h"
#include "yl/feature/FeatureRequest.h"

// Base of the requests that make and edit an emboss: both check the expressions before they begin.
template <class Frame>
class EmbossRequest : public Frame {
 public:
  using Frame::Frame;

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

class RQxEmbossCreateRequest final : public EndsSketchEdit<EmbossRequest<FeatureCreateRequest<EmbossData>>> {
  KVX_REQUEST(RQxEmbossCreateRequest, GZxChangeRequest)
 public:
  using EndsSketchEdit::EndsSketchEdit;
};

KVX_FEATURE_REQUEST(RQxEmbossEditRequest, EmbossRequest<FeatureEditRequest<EmbossData>>, RQxEmbossCreateRequest);

// The model has its part already.
class RQxEmbossQueryRequest final : public FeatureReadRequest<EmbossData> {
  KVX_REQUEST(RQxEmbossQueryRequest, GZxNoTxnRequest)
 public:
  RQxEmbossQueryRequest() = default;
  RQxEmbossQueryRequest(const UloRef<QNxFeature>& feature, EmbossData* data) : FeatureReadRequest(data, feature) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};
