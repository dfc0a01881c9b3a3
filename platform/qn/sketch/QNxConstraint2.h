#pragma once

#include "qn/sketch/QNxConstraint.h"

class QNxArc2;
class QNxReal;

// Keeps the diameter of a circle or arc at the value of a parameter.
class QNxDiameter2 : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxDiameter2, QNxDirectedConstraint, 0)
 public:
  QNxDiameter2(const UloRef<QNxFragment>& fragment, const UloRef<QNxArc2>& arc, const UloRef<QNxReal>& diameter);

  UloRef<QNxArc2> GetArc() const;
  UloRef<QNxReal> GetParameter() const;
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxDiameter2() = default;
};
