#pragma once

#include "gz/IFxDesignViewUtil.h"
#include "hwx/HWxResult.h"
#include "qn/node/QNxNodeSet.h"

class GZxRenderingStyle;
class QNxBody;
class TQxGroupNode;
class TQxScenePath;
class YLxDVOccVisibilityModifier;
class ZOxENTITY;

// Visibility and colours of objects in the design views of part documents. What is not there, or is not said, counts as
// visible and as coloured by default.
class IFxPartDesignViewUtil : public IFxDesignViewUtil {
 public:
  using View = UloRef<GZxDesignView>;

  virtual bool IsDefaultDVName(const std::wstring& name) = 0;
  virtual UloRef<TQxGroupNode> GetComponentNode(GZxSceneDoc* document) = 0;

  // Whether the active view of the document in whose browser the entry stands shows it; and whether it is the view that
  // says so.
  virtual bool IsEntryVisible(const LHxAbsPath& path, bool* byView = nullptr) = 0;
  // Whether a node is visible in the view of the name; in the active one without a name. The document is that of the
  // object.
  virtual bool IsEntityVisibleInView(const UloRefBase& object, const QNxPassiveOccPath& occurrence,
                                     const UloRef<QNxNode>& node, const std::wstring& view) = 0;
  virtual UloRef<YLxDVOccVisibilityModifier> GetVisibilityModifier(GZxSceneDoc* document, const View& view,
                                                                   const TQxScenePath& path) = 0;

  // The colour of the body, mesh or part at the end of a path; in the active view when none is given. A mesh that shows
  // the colours of its facets has none, which is not the default.
  virtual UloRef<GZxRenderingStyle> GetBodyColor(GZxSceneDoc* document, const TQxScenePath& path, const View& view,
                                                 bool& isDefault) = 0;
  // The colour in which the scene shows a face: its own, else that of the feature that made it, of its body, or of the
  // part.
  virtual UloRef<GZxRenderingStyle> GetFaceColor(GZxSceneDoc* document, const ZOxENTITY& face, const View& view) = 0;
  // Whether the body has a colour in the view. The name of the default view stands for the active one, as none does.
  virtual bool GetBodyColorInView(const UloRefBase& object, const TQxScenePath& path, const std::wstring& view) = 0;
  // The name of a body's colour in a view; false for a body without document. A view that says nothing leaves the body
  // its own colour.
  virtual bool GetBodyColorName(const UloRef<QNxBody>& body, const std::wstring& view, std::wstring& color,
                                bool& isDefault) = 0;
  bool GetBodyColorName(const UloRef<QNxBody>& body, const std::wstring& view, std::wstring& color) {
    bool isDefault;
    return GetBodyColorName(body, view, color, isDefault);
  }
  // Whatever the views say; empty for none.
  virtual std::wstring GetPartColorName(GZxSceneDoc* document) = 0;
  virtual std::wstring GetBodyColorNameById(GZxSceneDoc* document, uint32_t bodyId) = 0;

  virtual HWxResult ShowHide(GZxSceneDoc* document, const QNxNodes& hide, const QNxNodes& show) = 0;
  virtual void NotifyAnnotationScaleChange(GZxSceneDoc* document) = 0;
};
