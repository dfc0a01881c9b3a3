#pragma once

#include <vector>

#include "gz/GZxSelection.h"
#include "zo/entities/Reblend.h"

// Tests of picked faces by which the commands of direct editing decide what they offer. False for any other pick.
class KVxDirectUtil {
 public:
  using Pick = SmartPtr<GZxSelection>;

  static bool IsCylindricalFaceSel(const Pick& pick, bool& hasWholeCircle, bool& isInner);
  static bool IsHoleFaceSel(const Pick& pick);  // a hole feature made it, or a pattern of one
  static bool IsThreadFaceSel(const Pick& pick);
  static bool IsReblendFaceSel(const Pick& pick);
  static bool IsReblendFaceSelForRadius(const Pick& pick, double& radius, zox::EReblend_Convexity& convexity);
  static bool IsVariableRadiusFilletFace(const Pick& pick);

  // Whether faces can get another radius: fillets, and of a single pick also cylinders. Two go together when both look
  // inwards, or both outwards; a second one may be missing.
  static bool IsValidSizeFacesForRadius(const std::vector<ZOxFACE>& faces, int valueType);
  static bool IsValidSizeSelForRadius(const Pick& pick, double& radius, bool& isConcave);
  static bool IsValidSizeSelForRadius(const Pick& first, const Pick& second);
};
