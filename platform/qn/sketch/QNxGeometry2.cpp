/*
 * Ties the contents of a planar sketch to the sketch and to the points they hang on. A new object
 * enters itself in the sketch's list, curves depend on their points, and OnDelete takes the object
 * out of the list again. Positions stay in sketch coordinates, and the sketch's transform carries
 * them into space. QNxReferenceWorkPointId goes the other way, from a work point to a sketch
 * point.
 */
#include "qn/sketch/QNxGeometry2.h"

#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWireDriver.h"

ULO_REGISTER(QNxGeometry2)
ULO_REGISTER(QNxPoint2)
ULO_REGISTER(QNxCurve2)
ULO_REGISTER(QNxLine2)
ULO_REGISTER(QNxArc2)
ULO_REGISTER(QNxRigidSetInstance2)
ULO_REGISTER(QNxReferenceWorkPointId)

QNxGeometry2::QNxGeometry2(const UloRef<QNxPlanarSketch>& sketch)
    : QNxGeometry(sketch ? sketch->GetFragment() : nullptr), sketch_(sketch) {
  // A null sketch leaves the object without a fragment and in no list.
  if (sketch) sketch->geometries_.Append(UloRef<QNxGeometry2>(this));
}

void QNxGeometry2::OnDelete() {
  const UloRef<QNxGeometry2> self(this);
  if (sketch_.Get() && sketch_->geometries_.Contains(self)) {  // else the sketch itself goes
    sketch_->geometries_.Remove(self);
    // Comes after the removal, so the list no longer holds this object when the users are marked.
    QNxWireDriver::MarkUsersOf(sketch_);
  }
  QNxGeometry::OnDelete();
}

static WrgMatrix3d Placement(const UloRef<QNxPlanarSketch>& sketch) {
  // No sketch, or a sketch without a transform, gives a default matrix and not a failure.
  const UloRef<QNxTransform> transform = sketch ? sketch->GetTransform() : nullptr;
  return transform ? transform->GetTransform() : WrgMatrix3d();
}

WrgPoint3d QNxPoint2::GetPosition3d() const {
  return Placement(GetPlanarSketch()) * WrgPoint3d(position_->x, position_->y, 0);
}

QNxCurve2::QNxCurve2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& start,
                     const UloRef<QNxPoint2>& end)
    : QNxGeometry2(sketch), start_(start), end_(end) {
  DependOn(start);
  DependOn(end);
}

QNxArc2::QNxArc2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& centre, double radius,
                 const UloRef<QNxPoint2>& start, const UloRef<QNxPoint2>& end)
    : QNxCurve2(sketch, start, end), centre_(centre), radius_(radius) {
  DependOn(centre);
}

void QNxArc2::SetRadius(double radius) {
  if (radius == radius_) return;
  const WrgPoint2d centre = centre_->GetPosition();
  // Needs the old radius, so radius_ is stored last. From 2 to 3 the growth is 1.5, and with the
  // centre at (1, 1) an end at (3, 1) goes to (4, 1).
  const double growth = radius / radius_;
  for (const UloRef<QNxPoint2>& end : {GetStartPoint(), GetEndPoint()}) {
    if (!end) continue;
    const WrgVector2d out = end->GetPosition() - centre;
    end->SetPosition(centre + WrgVector2d{out.x * growth, out.y * growth});
  }
  radius_ = radius;
}

WrgPoint2d QNxArc2::GetStartPosition() const {
  // Without a start point, centre (1, 1) and radius 2 give (3, 1). GetEndPosition falls back to
  // the same point, which closes a circle.
  return GetStartPoint() ? QNxCurve2::GetStartPosition() : centre_->GetPosition() + WrgVector2d{radius_, 0};
}

WrgPoint2d QNxArc2::GetEndPosition() const {
  return GetEndPoint() ? QNxCurve2::GetEndPosition() : centre_->GetPosition() + WrgVector2d{radius_, 0};
}

QNxRigidSetInstance2::QNxRigidSetInstance2(const UloRef<QNxPlanarSketch>& sketch,
                                           const UloRef<QNxSketchRigidSetDef>& definition, const WrgMatrix2d& placement)
    : QNxGeometry2(sketch), definition_(definition), placement_(placement) {
  DependOn(definition);
}

QNxReferenceWorkPointId::QNxReferenceWorkPointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& source,
                                                 const UloRef<QNxPoint2>& projected)
    : QNxDirectedConstraint(fragment, {source}, {projected}), source_(source), projected_(projected) {
  // Compute reads the sketch's transform as well as the source, so both have to be inputs.
  if (projected && projected->GetPlanarSketch()) DependOn(projected->GetPlanarSketch()->GetTransform());
}

HWxResult QNxReferenceWorkPointId::Compute(QNxComputeContext*) {
  // A missing partner is no error; the point stays where it was last put.
  if (!source_.Get() || !projected_.Get()) return {};
  // The inverse brings the work point into sketch coordinates, and dropping z gives the foot. With
  // a sketch shifted by (0, 0, 5), a source at (2, 3, 9) becomes (2, 3, 4) and then (2, 3).
  const WrgPoint3d foot = Placement(projected_->GetPlanarSketch()).inverse() * source_->GetPoint();
  projected_->SetPosition({foot.x, foot.y});
  return {};
}
