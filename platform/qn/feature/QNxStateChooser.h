#pragma once

#include "qn/sketch/QNxConstraint.h"
#include "qn/units/QNxValueState.h"

// Stands for the one of several states that a chooser selects.
class QNxChosenState : public QNxValueState<UloRef<QNxState>> {
  ULO_PERSISTENT(QNxChosenState, QNxState, 0)
 public:
  explicit QNxChosenState(const UloRef<QNxFragment>& fragment) : QNxValueState(fragment, {}) {}
  bool IsNull() const override { return !GetValue(); }

 private:
  QNxChosenState() = default;
};

// Selects the added state whose QNxGUIDKeyAttribute equals the GUID, and passes it on.
class QNxStateChooser : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxStateChooser, QNxDirectedConstraint, 0)
 public:
  QNxStateChooser(const UloRef<QNxFragment>& fragment, const UloRef<QNxState>& chosen, const UloRef<QNxGUID>& guid);

  void Add(const UloRef<QNxState>& state) { DependOn(state); }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(chosen_);
    a(guid_);
  }

 protected:
  QNxStateChooser() = default;
  virtual void Choose(const UloRef<QNxState>& chosen, const UloRef<QNxState>& state);

 private:
  UloField<UloRef<QNxState>> chosen_;
  UloField<UloRef<QNxGUID>> guid_;
};

// Passes on the value of the state that it selects, and not the state.
class QNxBoolChooser : public QNxStateChooser {
  ULO_PERSISTENT(QNxBoolChooser, QNxStateChooser, 0)
 public:
  QNxBoolChooser(const UloRef<QNxFragment>& fragment, const UloRef<QNxBool>& chosen, const UloRef<QNxGUID>& guid)
      : QNxStateChooser(fragment, chosen, guid) {}

 private:
  QNxBoolChooser() = default;
  void Choose(const UloRef<QNxState>& chosen, const UloRef<QNxState>& state) override;
};
