#pragma once

#include <string>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxDesignView;
class GZxSceneDoc;
class LHxAbsPath;
class QNxNode;
class QNxPassiveOccPath;

// Answers about design views. That of assemblies knows by which ones their components are shown.
class IFxDesignViewUtil : public IFxStaticInterface {
 public:
  // Whether the occurrence at a browser path is shown by a design view, and its name.
  virtual bool GetDesignViewOf(const LHxAbsPath& path, std::wstring& name) { return false; }
  virtual bool IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence, const UloRef<QNxNode>& node,
                               const UloRef<GZxDesignView>& view) {
    return true;
  }
};
