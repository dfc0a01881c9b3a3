#pragma once

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"

// Starts a freeform feature with a copy of a body.
class RQxVarekFreeformRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxVarekFreeformRequest, GZxChangeRequest, L"Create VarekFreeform feature")

 public:
  RQxVarekFreeformRequest() : YLxChildRequest(kName, 0x604B62B9) {}
  // The option is kept with the feature, for those who edit it.
  RQxVarekFreeformRequest(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body, bool option)
      : RQxVarekFreeformRequest() {
    part_ = part;
    body_ = body;
    option_ = option;
  }

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line(L"Part", part_);
    line(L"Body", body_);
  }

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxBody> body_;
  bool option_ = false;
  UloRef<QNxFeature> feature_;
};
