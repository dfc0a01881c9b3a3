#pragma once

#include "qn/feature/QNxInstance.h"

// The states of one among several things that a feature is made from, such as a section. They stand at positions, like
// those of the feature itself, which has the rows in a QNxStateRowSet.
class QNxStateRow : public QNxInstance {
  ULO_PERSISTENT(QNxStateRow, QNxInstance, 0)
 public:
  explicit QNxStateRow(const UloRef<QNxFragment>& fragment) : QNxInstance(fragment, nullptr) {}
  bool EndsWithUsers() const override { return true; }

 protected:
  QNxStateRow() = default;
};
