#pragma once

#include "qn/node/QNxAttributes.h"

// On the two bodies that a split makes: which side of the tool they come from.
class QNxSplitBodyOrientationAttrib : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxSplitBodyOrientationAttrib)
  bool IsFront() const { return Get(); }
};
