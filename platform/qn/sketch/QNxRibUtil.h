#pragma once

#include <vector>

#include "qn/sketch/QNxGeometry2.h"

struct QNxRibUtil {
  // Whether a post may stand on the point: one that was drawn for itself, not as the end of a curve, on one of the
  // curves.
  static bool DoesPointQualifyForRibPost(const UloRef<QNxPoint2>& point, const std::vector<UloRef<QNxCurve2>>& curves);
};
