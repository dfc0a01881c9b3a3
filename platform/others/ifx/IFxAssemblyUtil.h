#pragma once

#include <cstdint>
#include <string>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxSceneDoc;
class GZxStyle;
class HWxHierPath;
class QNxAssembly;
class QNxBody;
class QNxComponent;
class QNxPassiveOccPath;

// Documents that are edited in place in an assembly. There is none without assemblies.
class IFxAssemblyUtil : public IFxStaticInterface {
 public:
  // The path of a document that is edited in place; false for one that is not.
  virtual bool GetInPlaceEditPath(GZxSceneDoc* document, HWxHierPath& path) = 0;
  virtual bool GetOccurrencePath(GZxSceneDoc* document, QNxPassiveOccPath& path) = 0;

  // Puts a part into an assembly. Answers the id of its instance, kNone when that fails.
  static constexpr uint32_t kNone = 0xFFFFFFFF;
  virtual uint32_t InsertPart(GZxSceneDoc* part, GZxSceneDoc* document, const UloRef<QNxComponent>& component,
                              const UloRef<QNxAssembly>& assembly) {
    return kNone;
  }
  // Bodies at their place in an assembly: the one whose form the assembly changes, and how one is shown.
  virtual UloRef<QNxBody> FindReplacedBody(const UloRef<QNxAssembly>& assembly, uint32_t body,
                                           const QNxPassiveOccPath& path) {
    return {};
  }
  virtual void HideBody(const UloRef<QNxAssembly>& assembly, const QNxPassiveOccPath& path,
                        const UloRef<QNxBody>& body) {}
  virtual UloRef<GZxStyle> GetAppearance(GZxSceneDoc* document, const QNxPassiveOccPath& path) { return {}; }
  virtual void SetAppearance(GZxSceneDoc* document, const QNxPassiveOccPath& path, const std::wstring& style,
                             const UloRef<QNxBody>& body) {}
};
