/*
 * Declares the requests that create, edit and read a face draft, together with those that keep the
 * former shadow requests usable. Creating and editing share FaceDraftRequest, which adds units and
 * angle checks to whichever frame it is given. The shadow versions hold a present request and pass
 * their calls on to it, so both names lead to the same work. Reading needs no more than the
 * general read request with this data type.
 */
#pragma once

#include "Request/Taper/FaceDraftData.h"
#include "yl/feature/FeatureRequest.h"

// Base of the requests that make and change a face draft
template <class Frame>
class FaceDraftRequest : public Frame {
 public:
  using Frame::Frame;

  // The bodies of this and the next method are in the .cpp, so a new frame has to be instantiated
  // there before other sources can use it.
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

// Lines name the feature by 8. 1 and 3 are its faces and edges with 2 and 4, their collectors, 6 the first angle; the
// other inputs follow from 9 on.
class RQxCreateTaperEdgeRequest final : public FaceDraftRequest<FeatureCreateRequest<FaceDraftData>> {
  KVX_REQUEST(RQxCreateTaperEdgeRequest, GZxChangeRequest)
 public:
  using FaceDraftRequest::FaceDraftRequest;

  // Without data this reports false, whereas the edit request reports true and just adds nothing.
  bool AddKRVCustomData(UsageData& data) override { return data_ && data_->GetKRVCustomData(data); }
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class RQxTaperEdgeEditDataRequest final : public FaceDraftRequest<FeatureEditRequest<FaceDraftData>> {
  KVX_REQUEST(RQxTaperEdgeEditDataRequest, GZxChangeRequest)
 public:
  RQxTaperEdgeEditDataRequest() = default;
  explicit RQxTaperEdgeEditDataRequest(FaceDraftData* data) : FaceDraftRequest(data, nullptr) {}

  bool AddKRVCustomData(UsageData& data) override;
  // A shadow draft of an earlier release becomes a face draft.
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  // Set by _Execute and read by _PostExecute of the same run.
  bool hadSecondAngle_ = false;
};

class RQxTaperEdgeReadDataRequest final : public FeatureReadRequest<FaceDraftData> {
  KVX_REQUEST(RQxTaperEdgeReadDataRequest, GZxNoTxnRequest)
 public:
  RQxTaperEdgeReadDataRequest() = default;
  // The feature is taken from the data at once, so data must not be null and should already hold
  // the feature to read.
  explicit RQxTaperEdgeReadDataRequest(FaceDraftData* data) : FeatureReadRequest(data, data->GetFeature()) {}
};

class RQxTaperShadowReadDataRequest final : public FeatureReadRequest<FaceDraftData> {
  KVX_REQUEST(RQxTaperShadowReadDataRequest, GZxNoTxnRequest)
 public:
  RQxTaperShadowReadDataRequest() = default;
  explicit RQxTaperShadowReadDataRequest(FaceDraftData* data) : FeatureReadRequest(data, data->GetFeature()) {}
};

// Stands for a request of the present kind under the name that shadow drafts had.
template <class Present>
class ShadowRequest : public GZxChangeRequest {
 public:
  HWxResult Script(GZxSceneDoc* document) override { return present_->Script(document); }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    return present_->InitFromTranscript(document, line);
  }
  HWxResult ValidateInputs(GZxSceneDoc* document) override { return present_->ValidateInputs(document); }
  HWxResult CheckInputs(GZxSceneDoc* document) override { return present_->CheckInputs(document); }
  // Calls Execute and not _Execute as the other methods would suggest. This class passes on no
  // _PostExecute, so that step of the present request depends on this call.
  HWxResult _Execute(GZxSceneDoc* document) override { return present_->Execute(document); }
  const UloRef<QNxFeature>& GetFeature() const { return present_->GetFeature(); }

 protected:
  // Makes a request without data, to be filled by InitFromTranscript when a recorded line is
  // replayed.
  ShadowRequest() : present_(new Present) {}
  explicit ShadowRequest(FaceDraftData* data) : present_(new Present(data)) {}

 private:
  // Made in the constructors and never replaced, so the forwarding methods use it without a null
  // check.
  SmartPtr<Present> present_;
};

class RQxCreateTaperShadowRequest final : public ShadowRequest<RQxCreateTaperEdgeRequest> {
  GZX_REQUEST(RQxCreateTaperShadowRequest, GZxChangeRequest, L"Create Taper Shadow")
 public:
  RQxCreateTaperShadowRequest() = default;
  explicit RQxCreateTaperShadowRequest(FaceDraftData* data) : ShadowRequest(data) {}
  // Name and identity stay those of the shadow request, though the work is that of the present
  // one.
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B6269); }
};

// There is no constructor from data, so the inputs have to come through the forwarded calls.
class RQxTaperShadowEditDataRequest final : public ShadowRequest<RQxTaperEdgeEditDataRequest> {
  GZX_REQUEST(RQxTaperShadowEditDataRequest, GZxChangeRequest, L"Edit Taper Shadow Data")
 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B626C); }
};
