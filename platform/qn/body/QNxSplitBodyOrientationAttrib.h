#pragma once

#include "qn/node/QNxAttributes.h"

// Tells, on the two bodies that a split makes, from which side of the tool they come.
class QNxSplitBodyOrientationAttrib : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxSplitBodyOrientationAttrib)
  bool IsFront() const { return Get(); }
};
