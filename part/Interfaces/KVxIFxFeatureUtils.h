/*
 * Declares the interface for questions about features and visible sketches; it keeps nothing
 * beyond the document pointer of its base.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxFeatureUtils.h"

class KVxIFxFeatureUtils final : public KVxDocumentQuery<IFxFeatureUtils> {
 public:
  explicit KVxIFxFeatureUtils(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxFeatureUtils(), document) {}

  UloRef<QNxFeature> GetFeature(const UloRef<QNxNode>& node) override;
  UloRef<QNxFeature> GetFeatureByTag(const UloRef<QNxFragment>& fragment, const XTxFeatureTag& tag) override;
  bool IsTruncated(const UloRef<QNxNode>& node) override;
  bool IsSuppressed(const UloRef<QNxNode>& node) override;
  /* Found sketches are added to the end, so a caller that wants a fresh list has to clear it
     first. */
  void GetVisibleSketches(std::vector<UloRef<QNxPlanarSketch>>& sketches) override;
  void GetVisibleSketches3d(std::vector<UloRef<QNxSketch3d>>& sketches) override;
  void ReinitCache(const UloRef<QNxFeature>& feature) override;
  uint32_t GetFeatureCount() override;
};
