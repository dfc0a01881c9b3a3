#pragma once

#include "gz/GZxChangeRequest.h"

// Several requests that run as one, in order. All its steps stop at the first result that is not OK.
class GZxCompositChangeRequest : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(GZxCompositChangeRequest, GZxChangeRequest)

 public:
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult CheckInputs(GZxSceneDoc* document) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  void GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) override;
  HWxResult CacheInputStrings() override;
  HWxResult _Execute(GZxSceneDoc* document) override;

  virtual void AddRequest(SmartPtr<GZxChangeRequest> request) { requests_.push_back(std::move(request)); }
  virtual bool RemoveRequest(const SmartPtr<GZxChangeRequest>& request);

  bool IsEmpty() const { return requests_.empty(); }
  const std::vector<SmartPtr<GZxChangeRequest>>& Requests() const { return requests_; }
  SmartPtr<GZxChangeRequest> FirstRequest() const { return IsEmpty() ? nullptr : requests_.front(); }

  // The transcript line of the first request, which replay leaves here. One that nobody takes is read after the
  // composite has read its own.
  std::wstring TakeFirstRequestLine() { return std::exchange(firstLine_, {}); }
  void SetFirstRequestLine(std::wstring line) { firstLine_ = std::move(line); }

 protected:
  using GZxChangeRequest::GZxChangeRequest;

 private:
  HWxResult InitRequestsFromTranscript(GZxSceneDoc* document) override;
  template <class Step>
  HWxResult InOrder(Step step) const;

  std::vector<SmartPtr<GZxChangeRequest>> requests_;
  std::wstring firstLine_;
};

// A composite that only gives its requests a common name.
class GZxGenericCompositeRequest : public GZxCompositChangeRequest {
  AFX_RUNTIME_CLASS(GZxGenericCompositeRequest, GZxCompositChangeRequest)

 public:
  GZxGenericCompositeRequest(HWxStringResource identity, UloDBCommandClassificationStates classification)
      : GZxCompositChangeRequest(classification), identity_(identity) {}

  HWxStringResource GetRequestIdentity() const override { return identity_; }

 private:
  HWxStringResource identity_;
};
