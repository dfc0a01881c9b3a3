#pragma once

#include "Request/Promote/PromoteData.h"
#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeatureRequest.h"

// A request about bodies that come into a part. Its line holds the inputs as they were before the run, which may use
// them up.
class BodiesRequest : public ModelRequest<PromoteData> {
 public:
  HWxResult CheckInputs(GZxSceneDoc* document) override {
    if (!data_ || !data_->GetContainingPart()) return {};
    data_->NameBodiesOfPart();
    HWX_TRY(FeatureFrame::Check(document, Facts(), [this](YLxLine& line) { Keys(line); }));
    // An assembly knows the folded part.
    const UloRef<QNxPart> given =
        data_->IsAssociativePromote() ? UloRef<QNxPart>(document->GetPrimaryDesignUnit()) : data_->GetContainingPart();
    data_->SetContainingPart(QNxFormInWork::Choose(given));
    return {};
  }
  HWxResult CacheInputStrings() override {
    YLxLine inputs;
    if (data_) Keys(inputs);
    AddToCachedInputString(inputs.Text());
    return inputs.Result();
  }
  HWxResult Script(GZxSceneDoc* document) override {
    return FeatureFrame::WriteLine(document, Facts().name, GetCachedInputString());
  }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    own_ = std::make_unique<PromoteData>(FeatureFrame::PartOf(document));
    data_ = own_.get();
    YLxLine inputs(line);
    Keys(inputs);
    return inputs.Result();
  }
  HWxResult _PreExecute(GZxSceneDoc* document) override {
    HWX_TRY(ModelRequest::_PreExecute(document));
    return FeatureFrame::BeforeCreate(Facts(), data_->GetFragment());
  }
  // All members of a part family have what comes in.
  HWxResult _PostExecute(GZxSceneDoc* document) override {
    HWX_TRY(ModelRequest::_PostExecute(document));
    if (!feature_ || !Facts().tellsOfCreate) return {};
    return FeatureEventUtil::FireXLayerPostEntityEvent(feature_, FeatureEventUtil::E_Create);
  }

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }  // that was made or changed last

 protected:
  BodiesRequest() = default;
  explicit BodiesRequest(PromoteData* data) : ModelRequest(data) {}
  virtual void Keys(YLxLine& line) { data_->Keys(line); }

  UloRef<QNxFeature> feature_;
};
