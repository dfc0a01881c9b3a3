#pragma once

#include "hwx/IFxInterface.h"

class HWxHierPath;
class QNxOccurrencePath;
class QNxPassiveOccPath;
class TQxScenePath;

// Turns the occurrence paths of an assembly into others. There is none without assemblies.
class IFxAssemblyPathUtil : public IFxStaticInterface {
 public:
  virtual bool OccurrenceToScenePath(const QNxOccurrencePath& occurrence, TQxScenePath& path, bool) = 0;
  virtual bool SceneToOccurrencePath(const TQxScenePath& path, QNxOccurrencePath& occurrence) = 0;
  // Empty for a path outside an assembly.
  virtual bool BrowserToOccurrencePath(const HWxHierPath& path, QNxPassiveOccPath& occurrence) = 0;
};
