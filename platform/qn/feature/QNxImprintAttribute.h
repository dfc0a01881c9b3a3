#pragma once

#include "qn/node/QNxAttributes.h"

namespace zox {
// The side of its profile to which a rib gets its thickness
enum EImprintDirectionEnum { E_ImprintFront, E_ImprintBack, E_ImprintInPlane };
}  // namespace zox

// Tells, on a rib, to which side of its profile it gets its thickness.
class QNxImprintAttribute : public QNxValueAttribute<bool, int> {
  QNX_VALUES(QNxImprintAttribute)
  bool IsBothSides() const { return Get<0>(); }
  void SetBothSides(bool both) { Set<0>(both); }
  int GetDirection() const { return Get<1>(); }  // EImprintDirectionEnum
  void SetDirection(int direction) { Set<1>(direction); }
};
