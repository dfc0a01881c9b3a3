/*
 * Declares two style services for parts. One is bound to a document for its whole life and serves
 * style queries and edits, while the other is a static interface that works from the object passed
 * to each call.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxStyleSupport.h"

class KVxIFxObjectStyleSupport final : public KVxDocumentQuery<IFxObjectStyleSupport> {
 public:
  explicit KVxIFxObjectStyleSupport(KVxPartDoc* document)
      : KVxDocumentQuery(HWxGuidForIFxObjectStyleSupport(), document) {}

  void GetObjectStyle(UloRef<GZxStyle>& style, const std::string& kind) override;
  void GetObjectLayer(UloRef<OWxLayerStyle>& layer, const std::string& kind) override;
  void CreateLineStyle(HQxLineStyle& style, float scale, uint32_t type, float width) override;
  void OnStyleEdited(const UloRef<GZxStyle>& style, bool rebuild) override;
  HWxResult UpdatePartForStyles() override;
};

class KVxIFxObjectStyleMigrationSupportStatic final
    : public UloStaticInterfaceOf<IFxObjectStyleMigrationSupportStatic> {
 public:
  KVxIFxObjectStyleMigrationSupportStatic() : UloStaticInterfaceOf(HWxGuidForIFxObjectStyleMigrationSupportStatic()) {}

  /* CreateDefaultRuleStyles calls this itself once it has found a rule collection, so a caller who
     wants both kinds needs only that one. */
  void CreateDefaultUnfoldStyle(const UloRef<UloIDed>& object) override;
  void CreateDefaultRuleStyles(const UloRef<GZxMaterialStyle>& material) override;
};
