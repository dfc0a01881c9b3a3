#pragma once

#include <memory>
#include <optional>

#include "gz/GZxChangeRequest.h"
#include "qn/feature/QNxExtraction.h"
#include "wrg/WrgMatrix3d.h"

class KVxFeatureDoc;
class QNxPart;
class TQxSceneNode;

// Makes a catalog-feature document that shows the features of a part, with an instance of their template in it.
class KVxNewFeatureDocRequest final : public GZxNoTxnRequest {
  GZX_REQUEST(KVxNewFeatureDocRequest, GZxNoTxnRequest, L"NewFeatureDoc")

 public:
  static constexpr HWxGUID kDocument{L"{62FBB030-24C7-11D3-B78D-0060B0F159EF}"};  // the kind that it makes
  KVxNewFeatureDocRequest() : GZxNoTxnRequest(UloDBCommandClassificationStates{4}) {}
  // The context stays the caller's.
  KVxNewFeatureDocRequest(const std::wstring& fileName, QNxFeatureExtractionContext* context,
                          const HWxGUID& templateGuid);

  KVxFeatureDoc* ResultingFeatureDocument() const { return made_; }  // null when there is none
  const UloRef<TQxSceneNode>& PartSceneNode() const { return partNode_; }

  // Fills the part of the document: a base body when the template needs one, and an instance of the template.
  static void PopulateNewFeatureDocument(GZxSceneDoc* document, const UloRef<QNxTemplate>& made,
                                         const UloRef<QNxPart>& part, WrgMatrix3d& placement, WrgMatrix3d& reference,
                                         bool& placed);

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D0B); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  void BuildScene(const WrgMatrix3d& placement, const WrgMatrix3d& reference, bool placed);

  std::wstring fileName_;
  QNxFeatureExtractionContext* context_ = nullptr;
  std::unique_ptr<QNxFeatureExtractionContext> ownContext_;  // read from a line
  HWxGUID templateGuid_;
  std::optional<HWxGUID> databaseGuid_;
  KVxFeatureDoc* made_ = nullptr;
  UloRef<TQxSceneNode> partNode_;
};
