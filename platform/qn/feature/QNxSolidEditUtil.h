#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class QNxFeature;
class WrgPlane;
class ZOxFACE;

// Changes the body that a base feature was made from, without a feature for the change. The next update takes it over
// into the result.
struct QNxSolidEditUtil {
  // Moves faces of the result, outwards by positive distances; the fillets beside them with them, or not.
  static HWxResult OffsetFaces(const UloRef<QNxFeature>& base, const std::vector<ZOxFACE>& faces, double distance,
                               bool withBlends);
  // Removes faces, and their neighbours close the gap.
  static HWxResult DeleteFaces(const UloRef<QNxFeature>& base, const std::vector<ZOxFACE>& faces);
  // Moves what lies in front of the plane by the distance, and the body stays whole.
  static HWxResult UniformSection(const UloRef<QNxFeature>& base, const WrgPlane& plane, double distance);
};
