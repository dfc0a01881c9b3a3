/*
 * Declares the interface that finds features and their types by tag. Besides the document pointer
 * it keeps one feature object, so calls that look up a feature can change the state left by
 * earlier ones.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxFeatureType.h"

class KVxIFxFeatureType final : public KVxDocumentQuery<IFxFeatureType> {
 public:
  explicit KVxIFxFeatureType(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxFeatureType(), document) {}

  bool GetFeatureTypes(const XTxFeatureTag& tag, std::vector<uint16_t>& types) override;
  UloRef<QNxFeature> GetFeatureFromTag(const XTxFeatureTag& tag, uint16_t type) override;
  ZOxBrepFeature* GetBrepFeature(const XTxFeatureTag& tag) override;
  bool ResolveFeatureTag(const UloRef<QNxComponent>& component, const XTxFeatureTag& tag, UloRef<QNxComponent>& holder,
                         XTxFeatureTag& inside) override;
  bool IsSameFeatureTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) override;

 private:
  // Searches this document alone; following a tag into others is up to GetBrepFeature.
  UloRef<QNxFeature> Find(const XTxFeatureTag& tag) const;

  UloRef<ZOxBrepFeature> asked_;  // the last one that was made
};
