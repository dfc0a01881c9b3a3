#pragma once

#include "qn/sketch/QNxConstraint.h"

class QNxArc2;
class QNxReal;

// Whether the node, such as a dimension, drives nothing but geometry of sketches. That stays as it is without it.
bool DrivesSketchOnly(const UloRef<QNxNode>& node);

// Keeps the diameter of a circle or arc at the value of a parameter.
class QNxDiameter2 : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxDiameter2, QNxDirectedConstraint, 0)
 public:
  QNxDiameter2(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& arc, const UloRef<QNxReal>& diameter);

  UloRef<QNxArc2> GetArc() const;
  UloRef<QNxReal> GetParameter() const;
  void ReplaceGeometry(const UloRef<QNxArc2>& arc);  // drives this one from now on
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxDiameter2() = default;
};

// Keeps the radius of a circle or arc at that of another one.
class QNxEqualRadius2 : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxEqualRadius2, QNxDirectedConstraint, 0)
 public:
  QNxEqualRadius2(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& leader, const UloRef<QNxArc2>& follower);
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxEqualRadius2() = default;
};
