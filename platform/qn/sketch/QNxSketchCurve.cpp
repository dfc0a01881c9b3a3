/*
 * Lays axis lines of features on sketch geometry, through both ends of a line or upright in the
 * centre of a circle. The sketch or its transform is an input beside the curve, because the place
 * in space depends on both. A curve that is gone or not whole makes the computation fail and
 * leaves the axis as it was.
 */
#include "qn/sketch/QNxSketchCurve.h"

#include "qn/sketch/QNxSketch.h"

ULO_REGISTER(QNxSketchCurve)
ULO_REGISTER(QNxSketchCircleAxis)

static constexpr HWxSource Fail{"qn\\QNxSketchCurve"};

QNxSketchCurve::QNxSketchCurve(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine2>& curve,
                               const UloRef<QNxLine3>& line)
    : QNxDirectedConstraint(fragment, {curve, curve->GetPlanarSketch()}, {line}), curve_(curve), line_(line) {}

HWxResult QNxSketchCurve::Compute(QNxComputeContext*) {
  if (!curve_.Get() || !curve_->IsWhole()) return Fail(0xE00D0160, 16);
  if (line_.Get()) {
    line_->SetLine3({curve_->GetStartPoint()->GetPosition3d(), curve_->GetEndPoint()->GetPosition3d()});
  }
  return {};
}

UloRef<QNxLine2> QNxSketchCurve::CurveOf(const UloRef<QNxLine3>& axis) {
  for (const UloRef<QNxNode>& input : axis ? axis->Inputs() : QNxNodes()) {
    // An axis that stands on a circle has another kind of driver, so it gives null here.
    if (const UloRef<QNxSketchCurve> driver(input); driver) return driver->GetRefCurve2();
  }
  return {};
}

QNxSketchCircleAxis::QNxSketchCircleAxis(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& circle,
                                         const UloRef<QNxLine3>& line)
    : QNxDirectedConstraint(fragment, {circle, circle->GetPlanarSketch()->GetTransform()}, {line}),
      circle_(circle),
      line_(line) {}

HWxResult QNxSketchCircleAxis::Compute(QNxComputeContext*) {
  if (!circle_.Get() || !circle_->IsWhole()) return Fail(0xE00D0160, 40);
  const WrgPoint3d centre = circle_->GetCenter()->GetPosition3d();
  const WrgMatrix3d& place = circle_->GetPlanarSketch()->GetTransform()->GetTransform();
  // With an untilted sketch and a centre at (2, 3, 0), the line runs from there to (2, 3, 1).
  if (line_.Get()) line_->SetLine3({centre, centre + place * WrgVector3d::kZAxis});
  return {};
}
