#pragma once

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxGUID.h"

// The form to which a command will switch, kept until it runs
class SwitchRepresentationData {
 public:
  const HWxGUID& GetTargetGuid() const { return target_; }
  void SetTargetGuid(const HWxGUID& target) { target_ = target; }

 private:
  HWxGUID target_;
};

// Shows a part in another of its forms: folded, or as a flat pattern.
class RQxSwitchRepresentationRequest final : public GZxChangeRequest {
  GZX_REQUEST(RQxSwitchRepresentationRequest, GZxChangeRequest, L"Switch Part Representation")
 public:
  // The null GUID stands for the first representation that is not active.
  explicit RQxSwitchRepresentationRequest(const HWxGUID& target = {});

  HWxStringResource GetRequestIdentity() const override;
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  HWxGUID target_;
};
