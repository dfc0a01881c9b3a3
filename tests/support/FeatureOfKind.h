#pragma once

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "yl/YLxChildRequest.h"

struct QNxFeatureKind;

// Makes a feature of any kind, also of those that are only stored and shown, as a file may bring it: with the body that
// it works on and a body for its result.
class FeatureOfKindReq final : public YLxChildRequest {
  GZX_REQUEST(FeatureOfKindReq, YLxChildRequest, L"FeatureOfKindReq")
 public:
  FeatureOfKindReq() = default;
  FeatureOfKindReq(const QNxFeatureKind& kind, const UloRef<QNxBody>& body);

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  HWxGUID kind_;
  UloRef<QNxBody> body_;
  UloRef<QNxFeature> feature_;
};
