#pragma once

#include <initializer_list>

#include "qn/node/QNxNode.h"

// Computes states from states.
class QNxConstraint : public QNxNode {
  ULO_PERSISTENT(QNxConstraint, QNxNode, 0)
 public:
  // The version of the behaviour that the constraint was made under
  int GetBirthday() const { return birthday_; }
  void SetBirthday(int birthday) { birthday_ = birthday; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(birthday_);
  }

 protected:
  QNxConstraint() = default;
  explicit QNxConstraint(const UloRef<QNxFragment>& fragment);

 private:
  UloField<int> birthday_;
};

// A constraint that depends on its inputs, in the order in which they are given, and its outputs depend on it.
class QNxDirectedConstraint : public QNxConstraint {
  ULO_PERSISTENT(QNxDirectedConstraint, QNxConstraint, 0)
 public:
  virtual bool IsSinker() const { return false; }  // its result lies outside the fragment
  bool EndsWithUsers() const override { return !IsSinker(); }

 protected:
  QNxDirectedConstraint() = default;
  explicit QNxDirectedConstraint(const UloRef<QNxFragment>& fragment,
                                 std::initializer_list<UloRef<QNxNode>> inputs = {},
                                 std::initializer_list<UloRef<QNxNode>> outputs = {});
};
