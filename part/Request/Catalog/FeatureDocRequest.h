#pragma once

#include <memory>

#include "Request/Catalog/TemplateInputLine.h"
#include "gz/GZxChangeRequest.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/part/QNxPart.h"

class KVxFeatureDoc;

// Authors a catalog feature: extracts a template from features of a part, makes a document that shows it, and saves
// that under the file name.
class KVxConsolidatedFeatureDocRequest final : public GZxNoTxnRequest {
  GZX_REQUEST(KVxConsolidatedFeatureDocRequest, GZxNoTxnRequest, L"ConsolidatedFeatureDocRequest")

 public:
  KVxConsolidatedFeatureDocRequest() : GZxNoTxnRequest(UloDBCommandClassificationStates{4}) {}
  // The context stays the caller's. With a table, the values that parameters may have become members.
  KVxConsolidatedFeatureDocRequest(const UloRef<QNxPart>& sourcePart, QNxFeatureExtractionContext* context,
                                   const std::wstring& fileName, const std::wstring& templateName, bool authorTable);
  void SetExtractionContext(QNxFeatureExtractionContext* context) { context_ = context; }
  void SetDefRow(int row) { defaultRow_ = row; }

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D35); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void Head(YLxLine& line);
  HWxResult SaveAndClose(GZxSceneDoc* source, KVxFeatureDoc* made);

  QNxFeatureExtractionContext* context_ = nullptr;
  std::unique_ptr<QNxFeatureExtractionContext> ownContext_;  // read from a line
  UloRef<QNxPart> sourcePart_;
  std::wstring fileName_, templateName_;
  bool authorTable_ = false;
  int defaultRow_ = -1;
};
