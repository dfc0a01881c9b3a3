#pragma once

#include "qn/sketch/QNxGeometry3.h"

class QNxComponent;

class RQxWorkGeomUtil {
 public:
  // Whether work geometry stands where it was put: nothing computes it.
  static bool IsFixedWorkFeature(const UloRef<QNxGeometry3>& geometry, bool inAssembly);
  // Takes away what computes it, and what was there for that only.
  static bool DisconnectDirectConstraints(const UloRef<QNxGeometry3>& geometry, const UloRef<QNxComponent>& component);
};
