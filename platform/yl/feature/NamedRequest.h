#pragma once

#include "yl/YLxChildRequest.h"
#include "yl/feature/FeatureRequest.h"

// A request without an input model that has a name of its own on transcript lines. It lists its inputs once:
//   KVX_REQUEST(RQxEditFixedWorkPointRequest, GZxChangeRequest)
//   void Inputs(YLxLine& line) override { line(L"Point", point_); … }
class NamedRequest : public YLxChildRequest {
 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(Facts().identity); }
  HWxResult CheckInputs(GZxSceneDoc* document) override {
    return FeatureFrame::Check(document, Facts(), [this](YLxLine& line) { Inputs(line); });
  }

 protected:
  virtual const RequestFacts& Facts() const = 0;
  std::wstring LineName() const override { return Facts().name; }
};
