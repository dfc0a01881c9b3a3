#pragma once

#include "qn/feature/QNxExtraction.h"
#include "yl/YLxChildRequest.h"

// Makes a template of the features in a context, which stays the caller's. A replay has none, and makes no template.
class KVxCatalogExtractReq final : public GZxNoTxnRequest {
  GZX_REQUEST(KVxCatalogExtractReq, GZxNoTxnRequest, L"CatalogExtract")

 public:
  explicit KVxCatalogExtractReq(QNxFeatureExtractionContext* context = nullptr, std::wstring name = {})
      : GZxNoTxnRequest(UloDBCommandClassificationStates{4}), context_(context), name_(std::move(name)) {}

  // The GUID of the new template; null before it has succeeded.
  HWxGUID GetTemplateGuid() const { return template_ ? template_->GetGUID() : HWxGUID(); }
  const UloRef<QNxComplexTemplate>& GetTemplate() const { return template_; }

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5CFC); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  QNxFeatureExtractionContext* context_;
  std::wstring name_;
  bool isReplayed_ = false;
  UloRef<QNxComplexTemplate> template_;
};
