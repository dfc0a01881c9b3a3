#pragma once

#include "hwx/IFxInterface.h"

class GZxSceneDoc;
class HWxHierPath;
class QNxPassiveOccPath;

// Documents that are edited in place in an assembly. There is none without assemblies.
class IFxAssemblyUtil : public IFxStaticInterface {
 public:
  // Of a document that is edited in place; false for one that is not.
  virtual bool GetInPlaceEditPath(GZxSceneDoc* document, HWxHierPath& path) = 0;
  virtual bool GetOccurrencePath(GZxSceneDoc* document, QNxPassiveOccPath& path) = 0;
};
