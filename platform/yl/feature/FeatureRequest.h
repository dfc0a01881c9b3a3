#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxStringResource.h"
#include "qn/feature/QNxFeature.h"
#include "yl/YLxLine.h"
#include "yl/feature/InputModel.h"

// An error of a request class: its code, and the number of the place that raises it.
struct RequestError {
  constexpr RequestError(uint32_t itsCode = 0, int itsPlace = 0) : code(itsCode), place(itsPlace) {}
  uint32_t code;
  int place;
};

// The facts that the request classes of a family share.
struct RequestFamily {
  HWxSource fail{};  // makes the errors of the source file
  HWxGUID kind{};    // of its features, others are refused; without one it edits and reads any
  int firstRef = 1;  // number under which lines name a new feature; what it makes follows

  const wchar_t* featureKey = L"Feature";  // that an edit has in front of its inputs
  bool tellsOfCreate = true;               // the program hears of a new feature before it is made
  bool tellsOfEdit = true;                 // and of an edit
};

// What tells one request class from another, as data:
//   constexpr RequestFamily kFamily{Fail, QNxCoil::g_guid};
//   const RequestFacts RQxCoilEditRequest::facts{kFamily, L"Edit Coil", 0x604B622E, kCannotEdit};
// They are constant expressions, for names are registered before the program starts.
struct RequestFacts : RequestFamily {
  const wchar_t* name = nullptr;  // on a transcript line
  uint32_t identity = 0;          // message that names the undo step
  RequestError noInput{};         // there is no input model, or no feature to work on
  RequestError noPart{};          // there is no part to work on
  RequestError notUpdated{};      // the part can't be computed with the feature; left out: the failure of that itself
  RequestError otherKind{};       // the feature is of another kind

  // An error that was left out is noInput.
  HWxResult Fail(const RequestError& error, int place) const {
    const RequestError& given = error.code ? error : noInput;
    return fail(given.code, given.place ? given.place : place);
  }
};

namespace FeatureFrame {
bool Know(const RequestFacts& facts);  // of a request class, before the program starts
}

// GZX_REQUEST for a class with facts, which have its name and are defined in the source file.
#define KVX_REQUEST(Class, RecordBase)                         \
  AFX_RUNTIME_CLASS(Class, RecordBase)                         \
 public:                                                       \
  static const RequestFacts facts;                             \
  const RequestFacts& Facts() const override { return facts; } \
                                                               \
 private:                                                      \
  static inline const bool kRegistered = FeatureFrame::Know(facts) && Register(GetThisClass(), facts.name);

// A whole request class of a feature that needs nothing of its own:
//   KVX_FEATURE_REQUEST(RQxCombineEditRequest, FeatureEditRequest<CombineData>, GZxChangeRequest);
#define KVX_FEATURE_REQUEST(Class, Frame, RecordBase) \
  class Class final : public Frame {                  \
    KVX_REQUEST(Class, RecordBase)                    \
   public:                                            \
    using Base = Frame;                               \
    using Base::Base;                                 \
  }

// The steps that the requests of all families share.
namespace FeatureFrame {
// The part of a document that a replayed request works on; null when it has none.
UloRef<QNxPart> PartOf(GZxSceneDoc* document);
HWxResult WriteLine(GZxSceneDoc* document, const wchar_t* name, const std::wstring& inputs);
// YLxLine::Check, which fails as the family does without inputs; the reason stands below that.
HWxResult Check(GZxSceneDoc* document, const RequestFacts& facts, const YLxLine::InputList& list);
HWxResult BeforeCreate(const RequestFacts& facts, const UloRef<QNxFragment>& fragment);
HWxResult BeforeEdit(const UloRef<QNxFeature>& feature, bool tells = true);
HWxResult AfterEdit(const UloRef<QNxFeature>& feature);
// In an open edit scope of a part family the new feature can be left out by its members.
HWxResult AfterCreate(GZxSceneDoc* document, const RequestFacts& facts, const UloRef<QNxFeature>& feature);

// Runs what the feature needs first, makes the feature behind the others, its states and its row, updates the part.
HWxResult Create(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, UloRef<QNxFeature>& feature);
// Changes the feature as it finds the part, which is rolled back to it meanwhile, and updates the part.
HWxResult Edit(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, const UloRef<QNxFeature>& feature);
HWxResult Read(GZxSceneDoc* document, const RequestFacts& facts, InputModel& model, const UloRef<QNxFeature>& feature);
// An edit line written by hand leaves out what stays: it is taken from the feature, which another model reads.
void TakeWhatStays(YLxLine& line, const RequestFacts& facts, InputModel& before, const UloRef<QNxFeature>& feature);
// What a line written by hand gives a feature must be there afterwards. Another model reads it again.
HWxResult CheckTaken(const std::wstring& line, const RequestFacts& facts, InputModel& after,
                     const UloRef<QNxFeature>& feature, bool creates);
// An edit gives its feature, before which each of them runs.
HWxResult WriteRequestsBefore(GZxSceneDoc* document, InputModel& model, const UloRef<QNxFeature>& edited);

// Writes into the table of the open part family what an edit changes of parameters.
class FamilyCapture {
 public:
  void Take(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, const std::vector<std::size_t>& positions);
  void Take(GZxSceneDoc* document, const UloRef<QNxReal>& parameter);
  void Write(GZxSceneDoc* document) const;

 private:
  std::vector<std::pair<UloRef<QNxReal>, std::wstring>> before_;
};
}  // namespace FeatureFrame

// A request whose inputs are collected in an input model. The command that made the model keeps it; a model that was
// read from a transcript line belongs to the request.
template <class Data, class Base = GZxChangeRequest>
class ModelRequest : public Base {
 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(Facts().identity, 0, 0); }
  Data* GetData() const { return data_; }

 protected:
  ModelRequest() = default;
  explicit ModelRequest(Data* data) : data_(data) {}

  virtual const RequestFacts& Facts() const = 0;

  Data* data_ = nullptr;
  std::unique_ptr<Data> own_;
};

// Makes or changes a feature, and writes its inputs on a line of the transcript. A family is its facts, its input model
// (see InputModel) and these classes. One that differs overrides a step and says so there:
//   HWxResult ValidateInputs(GZxSceneDoc* document) override;
template <class Data>
class FeatureRequest : public ModelRequest<Data> {
 public:
  HWxResult Script(GZxSceneDoc* document) override {
    HWX_TRY(FeatureFrame::WriteRequestsBefore(document, *this->data_, creates_ ? UloRef<QNxFeature>() : feature_));
    YLxLine inputs;
    Keys(inputs);
    HWX_TRY(inputs.Result());
    return FeatureFrame::WriteLine(document, this->Facts().name, inputs.Text() + this->GetCachedInputString());
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override {
    UloRef<QNxPart> part = FeatureFrame::PartOf(document);
    if (!part) return this->Facts().Fail(this->Facts().noPart, 901);
    this->own_ = std::make_unique<Data>(part);
    this->data_ = this->own_.get();
    YLxLine inputs(line);
    Keys(inputs);
    if (inputs.IsByHand()) given_ = line;
    return inputs.Result();
  }

  HWxResult CheckInputs(GZxSceneDoc* document) override {
    if (!this->data_ || !this->data_->GetContainingPart()) return {};
    return FeatureFrame::Check(document, this->Facts(), [this](YLxLine& line) { Keys(line); });
  }

  HWxResult ValidateInputs(GZxSceneDoc*) override {
    if (!this->data_) return this->Facts().Fail(this->Facts().noInput, 902);
    if (!this->data_->GetContainingPart()) return this->Facts().Fail(this->Facts().noPart, 903);
    return {};
  }

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

 protected:
  explicit FeatureRequest(bool creates) : creates_(creates) {}
  FeatureRequest(bool creates, Data* data, const UloRef<QNxFeature>& feature)
      : ModelRequest<Data>(data), feature_(feature), creates_(creates) {}

  UloRef<QNxFeature> feature_;  // what was made, or is to be changed

  HWxResult CheckTaken() const {
    if (given_.empty()) return {};
    Data after(this->data_->GetContainingPart());
    return FeatureFrame::CheckTaken(given_, this->Facts(), after, feature_, creates_);
  }

 private:
  void Keys(YLxLine& line) {
    if (!creates_) {
      line(this->Facts().featureKey, feature_);
      this->data_->SetFeature(feature_);
      if (line.IsByHand()) {
        Data before(this->data_->GetContainingPart());
        FeatureFrame::TakeWhatStays(line, this->Facts(), before, feature_);
      }
    }
    this->data_->Keys(line, creates_);
  }

  bool creates_;
  std::wstring given_;  // a line that was written by hand
};

template <class Data>
class FeatureCreateRequest : public FeatureRequest<Data> {
 public:
  FeatureCreateRequest() : FeatureRequest<Data>(true) {}
  explicit FeatureCreateRequest(Data* data) : FeatureRequest<Data>(true, data, nullptr) {}

  HWxResult _PreExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PreExecute(document));
    if (!this->data_) return this->Facts().Fail(this->Facts().noInput, 904);
    return FeatureFrame::BeforeCreate(this->Facts(), this->data_->GetFragment());
  }
  HWxResult _Execute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureFrame::Create(document, this->Facts(), *this->data_, this->feature_));
    return this->CheckTaken();
  }
  HWxResult _PostExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PostExecute(document));
    return FeatureFrame::AfterCreate(document, this->Facts(), this->feature_);
  }
};

template <class Data>
class FeatureEditRequest : public FeatureRequest<Data> {
 public:
  FeatureEditRequest() : FeatureRequest<Data>(false) {}
  FeatureEditRequest(Data* data, const UloRef<QNxFeature>& feature) : FeatureRequest<Data>(false, data, feature) {
    if (!this->feature_ && data) this->feature_ = data->GetFeature();
  }
  HWxResult _PreExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PreExecute(document));
    if (!this->data_ || !this->feature_) return this->Facts().Fail(this->Facts().noInput, 905);
    family_.Take(document, this->feature_, this->data_->GetFamilyParameters());
    return FeatureFrame::BeforeEdit(this->feature_, this->Facts().tellsOfEdit);
  }
  HWxResult _Execute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureFrame::Edit(document, this->Facts(), *this->data_, this->feature_));
    return this->CheckTaken();
  }
  HWxResult _PostExecute(GZxSceneDoc* document) override {
    HWX_TRY(FeatureRequest<Data>::_PostExecute(document));
    family_.Write(document);
    return FeatureFrame::AfterEdit(this->feature_);
  }

 private:
  FeatureFrame::FamilyCapture family_;
};

// Fills an input model from a feature, for its dialog.
template <class Data>
class FeatureReadRequest : public ModelRequest<Data, GZxNoTxnRequest> {
 public:
  FeatureReadRequest() = default;
  FeatureReadRequest(Data* data, const UloRef<QNxFeature>& feature)
      : ModelRequest<Data, GZxNoTxnRequest>(data), feature_(feature) {}

  HWxResult _Execute(GZxSceneDoc* document) override {
    if (!this->data_ || !feature_) return this->Facts().Fail(this->Facts().noInput, 906);
    if (!FeatureFrame::PartOf(document)) return this->Facts().Fail(this->Facts().noPart, 907);
    return FeatureFrame::Read(document, this->Facts(), *this->data_, feature_);
  }

 protected:
  UloRef<QNxFeature> feature_;
};
