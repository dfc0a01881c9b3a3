/*
 * Declares the requests that create, edit and read a rib. The feature templates do the common work
 * on a RibData; creating and editing add their own checks and the units of the document.
 */
#pragma once

#include "Request/EndsSketchEdit.h"
#include "Request/Rib/RibData.h"
#include "yl/feature/FeatureRequest.h"

// Makes a rib. Later lines name the feature by 1 and the parameter of its depth by 2.
class KVxRibCreateRequest final : public EndsSketchEdit<FeatureCreateRequest<RibData>> {
  KVX_REQUEST(KVxRibCreateRequest, GZxChangeRequest)
 public:
  using EndsSketchEdit::EndsSketchEdit;

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  // Returns false without data, whereas the edit request returns true and adds nothing.
  bool AddKRVCustomData(UsageData& data) override { return data_ && data_->AddUsageData(data); }
  HWxResult _Execute(GZxSceneDoc* document) override;
};

// Edits a rib. If no new profile was requested, its curves may be given to a new one before the
// base class runs.
class KVxRibEditDataRequest final : public FeatureEditRequest<RibData> {
  KVX_REQUEST(KVxRibEditDataRequest, GZxChangeRequest)
 public:
  using FeatureEditRequest::FeatureEditRequest;

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  bool AddKRVCustomData(UsageData& data) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;
};

KVX_FEATURE_REQUEST(KVxRibReadDataRequest, FeatureReadRequest<RibData>, GZxNoTxnRequest);
