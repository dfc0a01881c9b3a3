#include "qn/sketch/QNxGeometry3.h"

#include "qn/sketch/QNxSketch.h"

ULO_REGISTER(QNxGeometry)
ULO_REGISTER(QNxGeometry3)
ULO_REGISTER(QNxPlane)
ULO_REGISTER(QNxLine3)
ULO_REGISTER(QNxPoint3)
ULO_REGISTER(QNxVector3)
ULO_REGISTER(QNxTransform)
ULO_REGISTER(QNxUCS)
ULO_REGISTER(QNxPlaneAligner)

void QNxGeometry3::MarkAs(EGeomFlag kind, bool marked, const UloRef<QNxSketch3d>& sketch) {
  SetGeomFlag(kind, marked);
  if (sketch) sketch->AddGeometry(this);
}

void QNxLine3::SetLine3(const WrgLineSeg3d& line) {
  start_ = line.startPoint();
  end_ = line.endPoint();
}

void QNxLine3::SetRootPosition(const WrgPoint3d& start) {
  const WrgVector3d along = *end_ - *start_;
  SetLine3({start, start + along});
}

void QNxLine3::SetDirection(const WrgVector3d& direction) {
  const double length = start_->distanceTo(end_);
  end_ = *start_ + direction.normal() * (length > 0 ? length : 1);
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
    if (UloRef<QNxTransform> transform(user); transform) transform->SetTransform({origin, x, y, x.cross(y)});
  }
  return {};
}
