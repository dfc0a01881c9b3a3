/*
 * Declares the part's implementation of IFxPartDesignViewUtil, offered as a static interface under
 * its GUID. It has no fields, so each call must bring the document, object or path it is about,
 * and results depend on the state of these at that moment.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPartDesignViewUtil final : public UloStaticInterfaceOf<IFxPartDesignViewUtil> {
 public:
  KVxIFxPartDesignViewUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartDesignViewUtil()) {}

  bool IsDefaultDVName(const std::wstring& name) override;
  UloRef<TQxGroupNode> GetComponentNode(GZxSceneDoc* document) override;
  /* The flag may be null when the caller does not care what decided. An entry without a document
     counts as visible. */
  bool IsEntryVisible(const LHxAbsPath& path, bool* byView) override;
  bool IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence, const UloRef<QNxNode>& node,
                       const View& view) override;
  bool IsEntityVisibleInView(const UloRefBase& object, const QNxPassiveOccPath& occurrence, const UloRef<QNxNode>& node,
                             const std::wstring& view) override;
  UloRef<YLxDVOccVisibilityModifier> GetVisibilityModifier(GZxSceneDoc* document, const View& view,
                                                           const TQxScenePath& path) override;
  /* A null view stands for the active one. The flag is written on each path, also when null is
     returned. */
  UloRef<GZxRenderingStyle> GetBodyColor(GZxSceneDoc* document, const TQxScenePath& path, const View& view,
                                         bool& isDefault) override;
  UloRef<GZxRenderingStyle> GetFaceColor(GZxSceneDoc* document, const ZOxENTITY& face, const View& view) override;
  bool GetBodyColorInView(const UloRefBase& object, const TQxScenePath& path, const std::wstring& view) override;
  /* The result says whether the body has a document, not whether it has a colour: true with an
     empty name means the default colour. */
  bool GetBodyColorName(const UloRef<QNxBody>& body, const std::wstring& view, std::wstring& color,
                        bool& isDefault) override;
  std::wstring GetPartColorName(GZxSceneDoc* document) override;
  std::wstring GetBodyColorNameById(GZxSceneDoc* document, uint32_t bodyId) override;
  HWxResult ShowHide(GZxSceneDoc* document, const QNxNodes& hide, const QNxNodes& show) override;
  void NotifyAnnotationScaleChange(GZxSceneDoc* document) override;
};
