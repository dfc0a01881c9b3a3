/*
 * Implements the annotation queries of YLxIfx3daUtils for parts. The class has no fields: each
 * answer comes from the entry, document or component passed in, so calls may come in any order.
 */
#pragma once

#include "others/yr/YLxIfx3daUtils.h"

class KVxIFx3daUtils final : public YLxIfx3daUtils {
 public:
  bool IsAnnotationEntry(const Object& entry) override;
  bool IsShown(const Object& entry) override;
  bool IsSuppressed(const Object& entry) override;
  bool IsRolledOut(const Object& entry) override;
  bool HasWarning(const Object& entry) override;
  bool HasError(const Object& entry) override;
  bool IsToleranceFeature(const Object& entry) override;
  bool IsAnnotationFolder(const Object& entry) override;
  UloRef<LHxEntry> GetFolderEntry(GZxSceneDoc* document, EFolderType type) override;
  UloRef<LHxEntry> FindFolderEntry(GZxSceneDoc* document, EFolderType type) override;
  UloRef<LHxEntry> FindFolderEntry(const UloRef<QNxComponent>& component, EFolderType type) override;
  /* Together with GetRepresentationPart this leads from a design view to a part: the index found
     here is the one to pass there. */
  uint32_t GetRepresentationIndex(GZxSceneDoc* document, const UloRef<GZxDesignView>& view) override;
  UloRef<QNxPart> GetRepresentationPart(GZxSceneDoc* document, uint32_t index) override;
};
