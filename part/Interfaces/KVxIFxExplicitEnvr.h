/*
 * Declares the interface to a document's explicit environment: its life cycle, its segments and
 * roots, and the browser folder for construction geometry. The object adds no state to the
 * document pointer of its base.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxExplicitEnvr.h"

class KVxIFxExplicitEnvr final : public KVxDocumentQuery<IFxExplicitEnvr> {
 public:
  explicit KVxIFxExplicitEnvr(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxExplicitEnvr(), document) {}

  bool IsExplicitEnvrInited() override;
  bool InitializeExplicitEnvr() override;
  bool DeleteExplicitEnvr() override;
  void InitializeConstructionFolder() override;
  /* The new entry comes back in folder, which has a meaning only when the result is true. */
  bool CreateConstructionFolderEntry(const UloRef<LHxEntry>& parent, const std::vector<UloRef<LHxEntry>>& entries,
                                     const std::wstring& label, const UloRef<TQxSceneNode>& subject,
                                     UloRef<LHxEntry>& folder) override;
  UloSegment* GetExplicitEnvrDataSeg() override;
  UloSegment* GetExplicitEnvrSceneSeg() override;
  UloRef<OYxCollector> GetExplicitEnvrDataSegRoot() override;
  UloRef<OYxDataAnalyst> GetOYDataSegDataAnalystRoot() override;
  UloRef<TQxGroupNode> GetExplicitEnvrSceneSegRoot() override;
  UloRef<EVxInstanceNode> GetExplicitEnvrInstanceNode() override;
  YLxCommandCtx* GetConstructionEnvCtx(bool create) override;
  /* The node is passed out as a reference to a pointer, because InitializeMultiBodyNode takes the
     same pointer back later. */
  bool TerminateMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode*& node) override;
  bool InitializeMultiBodyNode(const UloRef<OYxCollector>& collector, EVxMultiBodyNode* node) override;
};
