#pragma once

#include <functional>
#include <memory>
#include <string>

#include "gz/GZxCompositChangeRequest.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "yl/feature/FeatureRequest.h"

// Features made of features, such as a partition: the whole is a collector, and the features are its steps. A step is
// read and edited by the requests of its own kind.
namespace CompoundFeature {
// The steps stand below the whole, and before it in time, for it depends on them. Features among them are not listed.
void TakeIn(const UloRef<QNxBrowserCollector>& whole, const QNxNodeSet& steps);
// The steps have rows of their own again, where the whole stands.
void LetGo(const UloRef<QNxBrowserCollector>& whole, const QNxNodeSet& steps);
// Makes further steps of a whole that is there already. The part ends at the whole meanwhile: what follows it may have
// used up the bodies that the steps need.
HWxResult MakeBehind(const UloRef<QNxBrowserCollector>& whole, const std::function<HWxResult()>& make);
}  // namespace CompoundFeature

// Makes or changes a whole. Either it runs the requests of the steps by itself, and they write no lines; or, with
// GZxCompositChangeRequest as its base, a command brings the request of a step along, whose line stands in front of
// this one and belongs to it on replay. The line holds the inputs as they were before the run.
template <class Data, class Base = GZxChangeRequest>
class CompoundRequest : public ModelRequest<Data, Base> {
 public:
  HWxResult Script(GZxSceneDoc* document) override {
    HWX_TRY(Base::Script(document));
    return FeatureFrame::WriteLine(document, this->Facts().name, this->GetCachedInputString());
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
    if (!part) return {};  // the run refuses it
    if constexpr (std::is_base_of_v<GZxCompositChangeRequest, Base>) {
      const std::wstring stepLine = this->TakeFirstRequestLine();
      if (!this->IsEmpty()) HWX_TRY(this->FirstRequest()->InitFromTranscript(document, stepLine));
    }
    this->own_ = std::make_unique<Data>(part);
    this->data_ = this->own_.get();
    YLxLine inputs(line);
    if (inputs.IsByHand()) TakeWhatStays(document, inputs);
    this->data_->Keys(inputs);
    return inputs.Result();
  }

  HWxResult CheckInputs(GZxSceneDoc* document) override {
    HWX_TRY(Base::CheckInputs(document));
    if (!this->data_) return {};
    return FeatureFrame::Check(document, this->Facts(), [this](YLxLine& line) { this->data_->Keys(line); });
  }

  HWxResult CacheInputStrings() override {
    if (!this->data_ || this->ExecutingForPreview()) return {};
    HWX_TRY(Base::CacheInputStrings());
    YLxLine inputs;
    this->data_->Keys(inputs);
    HWX_TRY(inputs.Result());
    this->AddToCachedInputString(inputs.Text());
    return {};
  }

 protected:
  using ModelRequest<Data, Base>::ModelRequest;

  // An edit gives the line what it leaves out.
  virtual void TakeWhatStays(GZxSceneDoc*, YLxLine&) {}
};
