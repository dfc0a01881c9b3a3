/*
 * Tells whether a sketch point can carry a rib post: it must lie on one of the given curves,
 * within the point tolerance, and belong to no curve itself.
 */
#include "qn/sketch/QNxRibUtil.h"

#include <algorithm>
#include <cmath>

#include "qn/sketch/QNxCurvePlace.h"

namespace {
double Dot(const WrgVector2d& a, const WrgVector2d& b) { return a.x * b.x + a.y * b.y; }
double Cross(const WrgVector2d& a, const WrgVector2d& b) { return a.x * b.y - a.y * b.x; }

bool IsOn(const WrgPoint2d& point, const UloRef<QNxCurve2>& curve) {
  const double tolerance = WrgContext::gTol.equalPoint;
  const QNxCurve2Traversal whole(curve);
  const WrgPoint2d start = curve->GetStartPosition(), end = curve->GetEndPosition();
  const UloRef<QNxArc2> arc(curve);
  if (!arc) {
    // For a line from (0, 0) to (10, 0), the point (4, 3) is 4 along it and 3 beside it, so it is
    // off.
    const WrgVector2d along = QNxCurvePlace::On(whole, 0).along, to = point - start;
    const double at = Dot(to, along);
    return std::abs(Cross(along, to)) <= tolerance && at >= -tolerance && at <= (end - start).length() + tolerance;
  }
  // An arc lies on the right of its chord, for it turns to the left.
  const WrgPoint2d centre = arc->GetCenter()->GetPosition();
  const bool isOnCircle = std::abs((point - centre).length() - (start - centre).length()) <= tolerance;
  // A full circle has no chord to compare with. For the quarter from (1, 0) to (0, 1) about the
  // origin, (-1, 0) gives 2 and is off.
  return isOnCircle && (start == end || Cross(end - start, point - start) <= tolerance);
}
}  // namespace

bool QNxRibUtil::DoesPointQualifyForRibPost(const UloRef<QNxPoint2>& point,
                                            const std::vector<UloRef<QNxCurve2>>& curves) {
  if (!point || std::ranges::any_of(point->Users(), [](const auto& user) { return !!UloRef<QNxCurve2>(user); })) {
    return false;
  }
  return std::ranges::any_of(curves, [&](const auto& curve) { return IsOn(point->GetPosition(), curve); });
}
