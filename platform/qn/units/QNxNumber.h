#pragma once

#include "qn/units/QNxValueState.h"

// A number that no expression gives, such as a place on a curve. It is no parameter of the part.
class QNxNumber : public QNxValueState<double> {
  ULO_PERSISTENT(QNxNumber, QNxState, 0)
 public:
  QNxNumber(const UloRef<QNxFragment>& fragment, double value) : QNxValueState(fragment, value) {}

 protected:
  QNxNumber() = default;
};
