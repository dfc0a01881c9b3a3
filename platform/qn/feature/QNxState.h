#pragma once

#include "qn/node/QNxNode.h"

// A node that holds a value: a number, a text, a set, geometry, a body.
class QNxState : public QNxNode {
  ULO_PERSISTENT(QNxState, QNxNode, 0)
 public:
  virtual bool IsNull() const { return false; }  // holds no value
  bool EndsWithUsers() const override { return true; }

 protected:
  QNxState() = default;
  explicit QNxState(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}
};
