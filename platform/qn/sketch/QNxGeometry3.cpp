/*
 * Lets lines and axes in space share one set of operations, although a line takes its place from
 * its points and an axis from a stored segment. GetLine3 hides that difference when reading and
 * SetLine3 when writing, and the other moves of a line go through these two.
 * QNxPlaneAligner::Compute carries the coordinate system of a plane over to the transforms that
 * use the aligner.
 */
#include "qn/sketch/QNxGeometry3.h"

#include <algorithm>

#include "qn/sketch/QNxSketch.h"
#include "zo/body/NameLog.h"

ULO_REGISTER(QNxGeometry)
ULO_REGISTER(QNxGeometry3)
ULO_REGISTER(QNxPlane)
ULO_REGISTER(QNxCurve3)
ULO_REGISTER(QNxLine3)
ULO_REGISTER(QNxPoint3)
ULO_REGISTER(QNxVector3)
ULO_REGISTER(QNxTransform)
ULO_REGISTER(QNxUCS)
ULO_REGISTER(QNxPlaneAligner)

void QNxGeometry3::MarkAs(EGeomFlag kind, bool marked, const UloRef<QNxSketch3d>& sketch) {
  SetGeomFlag(kind, marked);
  // Without a sketch only the flag changes.
  if (sketch) sketch->AddGeometry(this);
}

QNxCurve3::QNxCurve3(const UloRef<QNxFragment>& fragment, const Points& points)
    : QNxGeometry3(fragment), points_(points) {
  for (const UloRef<QNxPoint3>& point : points) DependOn(point);
}

bool QNxCurve3::IsWhole() const {
  // True for an empty list as well, so an axis counts as whole.
  return std::ranges::all_of(points_.Get(), [](const UloRef<QNxPoint3>& point) { return !!point; });
}

zox::SpaceCurve QNxCurve3::GetShape() const {
  zox::SpaceCurve shape;
  shape.source = zox::NameOfNode(GetNodeId());
  // A lost point is replaced by a default one, which keeps the number and order of points.
  for (const UloRef<QNxPoint3>& point : points_) shape.points.push_back(point ? point->GetPoint() : WrgPoint3d());
  return shape;
}

WrgLineSeg3d QNxLine3::GetLine3(bool) const {
  // An axis, or a line that has lost a point, falls back on the stored segment.
  if (GetPoints().empty() || !IsWhole()) return {start_, end_};
  return {GetStartPoint()->GetPoint(), GetEndPoint()->GetPoint()};
}

void QNxLine3::SetLine3(const WrgLineSeg3d& line) {
  start_ = line.startPoint();
  end_ = line.endPoint();
  // Other curves through these points move along. An axis has no points and skips both steps.
  if (GetStartPoint()) GetStartPoint()->SetPoint(start_);
  if (GetEndPoint()) GetEndPoint()->SetPoint(end_);
}

void QNxLine3::SetRootPosition(const WrgPoint3d& start) {
  const WrgLineSeg3d line = GetLine3();
  // Keeps length and direction: a line from (0, 0, 0) to (2, 0, 0) put at (1, 1, 0) ends at (3, 1,
  // 0).
  SetLine3({start, start + (line.endPoint() - line.startPoint())});
}

void QNxLine3::SetDirection(const WrgVector3d& direction) {
  const WrgLineSeg3d line = GetLine3();
  const double length = line.startPoint().distanceTo(line.endPoint());
  // Keeps the length, or takes 1 if there is none. A line from (1, 0, 0) to (4, 0, 0) turned to
  // (0, 5, 0) ends at (1, 3, 0).
  SetLine3({line.startPoint(), line.startPoint() + direction.normal() * (length > 0 ? length : 1)});
}

zox::SpaceCurve QNxLine3::GetShape() const {
  zox::SpaceCurve shape = QNxCurve3::GetShape();
  // Replaces the base's points, because an axis has none there.
  shape.points = {GetLine3().startPoint(), GetLine3().endPoint()};
  return shape;
}

UloRef<QNxPlane> QNxPlaneAligner::GetPlane() const {
  return Inputs().empty() ? UloRef<QNxPlane>() : UloRef<QNxPlane>(Inputs().front());
}

HWxResult QNxPlaneAligner::Compute(QNxComputeContext*) {
  const UloRef<QNxPlane> plane = GetPlane();
  if (!plane) return {};
  WrgPoint3d origin;
  WrgVector3d x, y;
  plane->GetPlane().getCoordSystem(origin, x, y);
  for (const UloRef<QNxNode>& user : Users()) {
    // Users of another type convert to null and are passed over. The cross product gives the third
    // axis of a right-handed system.
    if (UloRef<QNxTransform> transform(user); transform) transform->SetTransform({origin, x, y, x.cross(y)});
  }
  return {};
}

QNxLine3::QNxLine3(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& start, const UloRef<QNxPoint3>& end)
    : QNxCurve3(fragment, {start, end}) {}
