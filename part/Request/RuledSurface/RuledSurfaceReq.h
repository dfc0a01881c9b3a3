#pragma once

#include "Request/RuledSurface/RuledSurfaceData.h"
#include "yl/feature/FeatureRequest.h"

class RQxRuledSurfaceCreateRequest final : public FeatureCreateRequest<RuledSurfaceData> {
  KVX_REQUEST(RQxRuledSurfaceCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  std::wstring GetRequestName() const { return facts.name; }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

class RQxRuledSurfaceEditRequest final : public FeatureEditRequest<RuledSurfaceData> {
  KVX_REQUEST(RQxRuledSurfaceEditRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
};

class RQxRuledSurfaceReadRequest final : public FeatureReadRequest<RuledSurfaceData> {
  KVX_REQUEST(RQxRuledSurfaceReadRequest, GZxNoTxnRequest)
 public:
  using FeatureReadRequest::FeatureReadRequest;

  HWxResult _Execute(GZxSceneDoc* document) override;
};
