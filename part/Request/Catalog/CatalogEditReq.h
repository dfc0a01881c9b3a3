#pragma once

#include "qn/feature/QNxExtraction.h"
#include "yl/YLxChildRequest.h"

// Changes what the author of a catalog feature says about its inputs, in the document that shows it. Parts in which the
// feature was placed keep what they have.
class KVxCatalogEditReq final : public YLxChildRequest {
  GZX_REQUEST(KVxCatalogEditReq, GZxChangeRequest, L"CatalogEdit")

 public:
  KVxCatalogEditReq() : YLxChildRequest(kName, 0x604B5CFD) {}
  // The context has the inputs of the template, see QNxFeatureExtractionContext::InitializeFromTemplate.
  KVxCatalogEditReq(QNxFeatureExtractionContext* context, std::wstring templateName);

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Inputs(YLxLine& line) override;

  QNxFeatureExtractionContext definition_;
  std::wstring name_;
};
