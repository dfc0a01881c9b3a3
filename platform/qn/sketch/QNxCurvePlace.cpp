/*
 * Finds the point and unit direction at a share of a line or arc. A reversed piece is measured
 * from the curve's other end and its direction is negated: share 0.25 becomes 0.75 of the curve.
 */
#include "qn/sketch/QNxCurvePlace.h"

#include <cmath>
#include <numbers>

namespace {
double AngleOf(const WrgVector2d& v) { return std::atan2(v.y, v.x); }
}  // namespace

QNxCurvePlace QNxCurvePlace::On(const QNxCurve2Traversal& piece, double share) {
  const UloRef<QNxCurve2>& curve = piece.GetCurve();
  const WrgPoint2d start = curve->GetStartPosition(), end = curve->GetEndPosition();
  const double way = piece.IsReversed() ? -1 : 1, at = piece.IsReversed() ? 1 - share : share;
  const UloRef<QNxArc2> arc(curve);
  if (!arc) {
    const WrgVector2d line = end - start;
    const double length = line.length() > 0 ? line.length() : 1;
    return {start + WrgVector2d{line.x * at, line.y * at}, {way * line.x / length, way * line.y / length}};
  }
  const WrgPoint2d centre = arc->GetCenter()->GetPosition();
  const double radius = (start - centre).length(), from = AngleOf(start - centre);
  double turn = AngleOf(end - centre) - from;
  // Arcs run counter-clockwise, so the turn has to be positive: from 170 to -170 degrees the
  // difference is -340, which becomes 20.
  if (turn < 1e-12) turn += 2 * std::numbers::pi;  // a circle ends where it starts
  const double angle = from + turn * at, x = std::cos(angle), y = std::sin(angle);
  return {centre + WrgVector2d{radius * x, radius * y}, {-way * y, way * x}};
}
