#pragma once

#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"

// Keeps an axis of a feature on a line of a sketch.
class QNxSketchCurve : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxSketchCurve, QNxDirectedConstraint, 0)
 public:
  QNxSketchCurve(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine2>& curve, const UloRef<QNxLine3>& line);

  const UloRef<QNxLine2>& GetRefCurve2() const { return curve_; }
  HWxResult Compute(QNxComputeContext* context) override;

  // The line of a sketch on which an axis lies; null when there is none.
  static UloRef<QNxLine2> CurveOf(const UloRef<QNxLine3>& axis);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(curve_);
    a(line_);
  }

 protected:
  QNxSketchCurve() = default;

 private:
  UloField<UloRef<QNxLine2>> curve_;
  UloField<UloRef<QNxLine3>> line_;
};

// Keeps an axis of a feature in the centre of a circle or arc of a sketch, upright on it.
class QNxSketchCircleAxis : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxSketchCircleAxis, QNxDirectedConstraint, 0)
 public:
  QNxSketchCircleAxis(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& circle, const UloRef<QNxLine3>& line);

  const UloRef<QNxArc2>& GetCircle2() const { return circle_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(circle_);
    a(line_);
  }

 protected:
  QNxSketchCircleAxis() = default;

 private:
  UloField<UloRef<QNxArc2>> circle_;
  UloField<UloRef<QNxLine3>> line_;
};
