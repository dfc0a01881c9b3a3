#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "tq/TQxScenePath.h"
#include "yl/feature/PickList.h"

struct YLxGeomUtil {
  // Adds the pick from which a direction was made: what YLxGetVectorReq takes it from. False when that is gone.
  static bool MakeSelectionFromVector3(const UloRef<QNxPart>& part, const TQxScenePath& path,
                                       const UloRef<QNxVector3>& vector, const SmartPtr<GZxSelectionSet>& picks);
};
