/*
 * Tells what kind of face a pick is and whether its radius can be changed. Tests of a pick begin
 * with FaceOf, which answers an empty handle where there is no face, and pass the result to zox
 * or, for holes, to the record of the feature behind the face. The radius tests build on those for
 * cylinders and blends. Nothing is kept between calls.
 */
#include "Request/DirectEdit/KVxDirectUtil.h"

#include <algorithm>

#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/XTxThreadInfo.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"

namespace {
ZOxFACE FaceOf(const SmartPtr<GZxSelection>& pick) {
  const auto* face = dynamic_cast<const KVxFaceSelectionBase*>(pick.Get());
  return face ? face->Face() : ZOxFACE();
}
}  // namespace

bool KVxDirectUtil::IsCylindricalFaceSel(const Pick& pick, bool& hasWholeCircle, bool& isInner) {
  const ZOxFACE face = FaceOf(pick);
  if (!zox::is_CylindricalFace(face)) return false;
  isInner = zox::IsInnerCylinder(face);
  // An arc is circular but not closed, and a closed edge need not be a circle, so both are asked.
  // A half cylinder bounded by arcs and straight edges gives false. Both flags stay untouched when
  // the face is no cylinder.
  hasWholeCircle = std::ranges::any_of(zox::get_all_edges(face), [](const ZOxEDGE& edge) {
    return zox::is_CircularEdge(edge) && zox::is_ClosedCurveEdge(edge);
  });
  return true;
}

bool KVxDirectUtil::IsHoleFaceSel(const Pick& pick) {
  // Goes back from a repeating feature to what it repeats, until a hole is found or no feature is
  // left.
  for (QNxFaceOrigin origin = QNxFaceOrigin::Of(FaceOf(pick)); origin.feature; origin = origin.Repeated()) {
    if (origin.feature->GetTemplateGUID() == QNxHole::g_guid) return true;
  }
  return false;
}

bool KVxDirectUtil::IsThreadFaceSel(const Pick& pick) {
  const ZOxFACE face = FaceOf(pick);
  return face && zox::get_mark(face, zox::Mark::Name, XTxThreadInfo::kMark);
}

bool KVxDirectUtil::IsReblendFaceSel(const Pick& pick) { return zox::IsReblendFace(FaceOf(pick)); }

bool KVxDirectUtil::IsReblendFaceSelForRadius(const Pick& pick, double& radius, zox::EReblend_Convexity& convexity) {
  return zox::IsReblendFaceForRadius(FaceOf(pick), radius, convexity);
}

bool KVxDirectUtil::IsVariableRadiusFilletFace(const Pick& pick) {
  return zox::IsReblendFaceForVariableRadius(FaceOf(pick));
}

bool KVxDirectUtil::IsValidSizeFacesForRadius(const std::vector<ZOxFACE>& faces, int) {
  // Cylinders that are no blends fail here, unlike in the tests of single picks. An empty list
  // passes.
  return std::ranges::all_of(faces, [](const ZOxFACE& face) {
    double radius = 0;
    zox::EReblend_Convexity convexity{};
    return zox::IsReblendFaceForRadius(face, radius, convexity);
  });
}

bool KVxDirectUtil::IsValidSizeSelForRadius(const Pick& pick, double& radius, bool& isConcave) {
  bool hasWholeCircle = false;
  // Cylinders come first, so a blend whose face is a cylinder gets its radius here. An inner
  // cylinder counts as concave.
  if (IsCylindricalFaceSel(pick, hasWholeCircle, isConcave)) {
    radius = zox::get_cylinder_radius(FaceOf(pick));
    return true;
  }
  zox::EReblend_Convexity convexity{};
  if (!IsReblendFaceSelForRadius(pick, radius, convexity)) return false;
  isConcave = convexity == zox::E_ReblendConcave;
  return true;
}

bool KVxDirectUtil::IsValidSizeSelForRadius(const Pick& first, const Pick& second) {
  double radius = 0, otherRadius = 0;
  bool isConcave = false, isOtherConcave = false;
  if (!IsValidSizeSelForRadius(first, radius, isConcave)) return false;
  if (!second) return true;
  (void)IsValidSizeSelForRadius(second, otherRadius, isOtherConcave);
  // Only the direction is compared, not the radii: a hole of 3 mm goes with a concave fillet of 5
  // mm, but not with the outside of a shaft.
  return isConcave == isOtherConcave;
}
