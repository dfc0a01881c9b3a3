#pragma once

#include "Request/CopyPaste/CopyPasteFeatureData.h"
#include "yl/YLxChildRequest.h"
#include "yl/feature/TemplatePlacement.h"

// Changes of the paste buffer that a transcript repeats. The type says which halves of the copy are meant.
class KVxPasteBufferRequest : public GZxNoTxnRequest {
  AFX_RUNTIME_CLASS(KVxPasteBufferRequest, GZxNoTxnRequest)

 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(identity_); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& text) override;

 protected:
  KVxPasteBufferRequest(const wchar_t* name, uint32_t identity, KVxPasteBufferItem* item, int type)
      : GZxNoTxnRequest(UloDBCommandClassificationStates{1}),
        name_(name),
        identity_(identity),
        item_(item),
        type_(type) {}
  virtual HWxResult Nodes(YLxLine& line) { return line.Result(); }

  const wchar_t* name_;
  uint32_t identity_;
  KVxPasteBufferItem* item_;  // null when the buffer has it no more
  int type_;
  HWxGUID guid_;
};

// Extracts the templates. A line makes the copy again when the buffer doesn't hold it.
class KVxBuildTemplateRequest final : public KVxPasteBufferRequest {
  GZX_REQUEST(KVxBuildTemplateRequest, GZxNoTxnRequest, L"BuildTemplate")

 public:
  explicit KVxBuildTemplateRequest(KVxPasteBufferItem* item = nullptr, int type = 1)
      : KVxPasteBufferRequest(kName, 0x604B5D49, item, type) {}
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc*) override { return item_ ? item_->InternalBuildTemplates(type_) : HWxResult(); }

 private:
  HWxResult Nodes(YLxLine& line) override;
};

class KVxBuildFeatureDocRequest final : public KVxPasteBufferRequest {
  GZX_REQUEST(KVxBuildFeatureDocRequest, GZxNoTxnRequest, L"BuildFeatureDoc")

 public:
  explicit KVxBuildFeatureDocRequest(KVxPasteBufferItem* item = nullptr, int type = 1)
      : KVxPasteBufferRequest(kName, 0x604B5D63, item, type) {}
  HWxResult _Execute(GZxSceneDoc*) override;
};

class KVxDeleteFeatureDocRequest final : public KVxPasteBufferRequest {
  GZX_REQUEST(KVxDeleteFeatureDocRequest, GZxNoTxnRequest, L"DeleteFeatureDoc")

 public:
  explicit KVxDeleteFeatureDocRequest(KVxPasteBufferItem* item = nullptr, int type = 1)
      : KVxPasteBufferRequest(kName, 0x604B5D64, item, type) {}
  HWxResult _Execute(GZxSceneDoc*) override;
};

// Pastes copied features into the part that is edited.
class KVxPasteFeatureRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxPasteFeatureRequest, GZxChangeRequest, L"PasteFeature")

 public:
  KVxPasteFeatureRequest() : YLxChildRequest(kName, 0x604B5D41) {}
  // The offset is one along the selected face: two lengths and an angle.
  KVxPasteFeatureRequest(KVxPasteBufferItem* item, int type, TemplateInputs inputs, std::vector<double> offset = {});

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;
  UloRef<QNxTemplate> Template() const;

  HWxGUID guid_;
  int type_ = 1;
  TemplateInputs inputs_;
  std::vector<double> offset_;
  QNxNodes pasted_;
};
