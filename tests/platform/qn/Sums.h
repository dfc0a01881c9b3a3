/*
 * Declares a persistent number and a constraint that computes one number from several others. The
 * output given to Sum goes to the base class as its list of outputs and also to a field of its
 * own, through which Compute writes without a cast.
 */
#pragma once

#include "qn/feature/QNxState.h"
#include "qn/sketch/QNxConstraint.h"

// A small model to compute: numbers, and sums of them.
class Number : public QNxState {
  ULO_PERSISTENT(Number, QNxState, 0)
 public:
  Number(const UloRef<QNxFragment>& fragment, int value) : QNxState(fragment), value(value) {}

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(value);
  }
  UloField<int> value;

 private:
  Number() = default;
};

class Sum : public QNxDirectedConstraint {
  ULO_PERSISTENT(Sum, QNxDirectedConstraint, 0)
 public:
  Sum(const UloRef<QNxFragment>& fragment, std::initializer_list<UloRef<QNxNode>> terms, const UloRef<Number>& output)
      : QNxDirectedConstraint(fragment, terms, {output}), output(output) {}
  HWxResult Compute(QNxComputeContext*) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(output);
  }
  UloField<UloRef<Number>> output;

  static constexpr int kTooMuch = 1000000;
  // Shared by all sums and raised before the limit is checked, so failed runs count too.
  static inline int computed = 0;

 private:
  Sum() = default;
};
