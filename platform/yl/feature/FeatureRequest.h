#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxStringResource.h"
#include "qn/feature/QNxFeature.h"
#include "yl/YLxLine.h"

class QNxFragment;
class QNxNode;
class QNxPart;

// What tells one request class from another, as data.
struct RequestFacts {
  const wchar_t* name;      // on a transcript line
  uint32_t identity;        // message that names the undo step
  HWxSource fail;           // makes the errors of the source file
  uint32_t noInput;         // error: there is no input model
  uint32_t noPart;          // error: there is no part to work on
  uint32_t objectType = 0;  // kind of feature that the program is told about; 0: it is told nothing
};

// Second line of a request class: its run-time class, and its facts for the frame.
#define KVX_REQUEST(Class, RecordBase)                         \
  AFX_RUNTIME_CLASS(Class, RecordBase)                         \
 public:                                                       \
  const RequestFacts& Facts() const override { return facts; } \
                                                               \
 private:

// In the source file of a request of the platform, after its facts: makes its name known to the transcript.
#define KVX_REGISTER_REQUEST(Class)                         \
  [[maybe_unused]] static const bool kvxRegistered##Class = \
      SVxUtil::GetTranscriptMgr()->RegisterRequest(Class::GetThisClass(), Class::facts.name);

namespace FeatureFrame {
// The part of a document that a replayed request works on; null when it has none.
UloRef<QNxPart> PartOf(GZxSceneDoc* document);
HWxResult WriteLine(GZxSceneDoc* document, const wchar_t* name, const std::wstring& inputs);
HWxResult BeforeCreate(const UloRef<QNxFragment>& fragment, uint32_t objectType);
HWxResult BeforeEdit(const UloRef<QNxFeature>& feature);
HWxResult AfterEdit(const UloRef<QNxFeature>& feature);
// In an open edit scope of a part family the new feature can be left out by its members.
HWxResult AfterCreate(GZxSceneDoc* document, const UloRef<QNxFeature>& feature);
}  // namespace FeatureFrame

// A request whose inputs are collected in an input model. The command that made the model keeps it; a model that was
// read from a transcript line belongs to the request.
template <class Data, class Base = GZxChangeRequest>
class ModelRequest : public Base {
 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(Facts().identity, 0, 0); }

 protected:
  ModelRequest() = default;
  explicit ModelRequest(Data* data) : data_(data) {}

  virtual const RequestFacts& Facts() const = 0;

  Data* data_ = nullptr;
  std::unique_ptr<Data> own_;
};

// Makes or changes a feature, and writes its inputs on a line of the transcript.
template <class Data>
class FeatureRequest : public ModelRequest<Data> {
 public:
  HWxResult Script(GZxSceneDoc* document) override {
    YLxLine inputs;
    Keys(inputs);
    HWX_TRY(inputs.Result());
    return FeatureFrame::WriteLine(document, this->Facts().name, inputs.Text());
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    UloRef<QNxPart> part = FeatureFrame::PartOf(document);
    if (!part) return this->Facts().fail(this->Facts().noPart, 901);
    this->own_ = std::make_unique<Data>(part);
    this->data_ = this->own_.get();
    YLxLine inputs(line);
    Keys(inputs);
    return inputs.Result();
  }

  HWxResult ValidateInputs(GZxSceneDoc*) override {
    if (!this->data_) return this->Facts().fail(this->Facts().noInput, 902);
    if (!this->data_->GetContainingPart()) return this->Facts().fail(this->Facts().noPart, 903);
    return {};
  }

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

 protected:
  explicit FeatureRequest(bool creates) : creates_(creates) {}
  FeatureRequest(bool creates, Data* data, const UloRef<QNxFeature>& feature)
      : ModelRequest<Data>(data), feature_(feature), creates_(creates) {}

  UloRef<QNxFeature> feature_;  // what was made, or is to be changed

 private:
  void Keys(YLxLine& line) {
    if (!creates_) {
      feature_ = this->data_->GetFeature();
      line(L"Feature", feature_);
      this->data_->SetFeature(feature_);
    }
    this->data_->Keys(line, creates_);
  }

  bool creates_;
};

template <class Data>
class FeatureCreateRequest : public FeatureRequest<Data> {
 public:
  HWxResult _PreExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PreExecute(document));
    return FeatureFrame::BeforeCreate(this->data_->GetFragment(), this->Facts().objectType);
  }
  HWxResult _PostExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PostExecute(document));
    return FeatureFrame::AfterCreate(document, this->feature_);
  }

 protected:
  FeatureCreateRequest() : FeatureRequest<Data>(true) {}
  explicit FeatureCreateRequest(Data* data) : FeatureRequest<Data>(true, data, nullptr) {}
};

template <class Data>
class FeatureEditRequest : public FeatureRequest<Data> {
 public:
  HWxResult _PreExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PreExecute(document));
    return FeatureFrame::BeforeEdit(this->data_->GetFeature());
  }
  HWxResult _PostExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PostExecute(document));
    return FeatureFrame::AfterEdit(this->feature_);
  }

 protected:
  FeatureEditRequest() : FeatureRequest<Data>(false) {}
  FeatureEditRequest(Data* data, const UloRef<QNxFeature>& feature) : FeatureRequest<Data>(false, data, feature) {}
};

// Fills an input model from a feature, for its dialog.
template <class Data>
class FeatureReadRequest : public ModelRequest<Data, GZxNoTxnRequest> {
 protected:
  FeatureReadRequest() = default;
  FeatureReadRequest(Data* data, const UloRef<QNxFeature>& feature)
      : ModelRequest<Data, GZxNoTxnRequest>(data), feature_(feature) {}

  UloRef<QNxFeature> feature_;
};
