#pragma once

#include "qn/feature/QNxState.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxNodeSet.h"

class QNxReal;

// Keeps nodes suppressed while a parameter compares with another value in a certain way.
class QNxConditionalSuppressInfo : public QNxState {
  ULO_PERSISTENT(QNxConditionalSuppressInfo, QNxState, 0)
 public:
  enum Condition : int32_t { E_Less, E_LessOrEqual, E_Equal, E_NotEqual, E_GreaterOrEqual, E_Greater };

  QNxConditionalSuppressInfo(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& parameter,
                             const UloRef<QNxReal>& rightHandSide);

  const UloRef<QNxReal>& GetParameter() const { return parameter_; }
  void SetParameter(const UloRef<QNxReal>& parameter);
  const UloRef<QNxReal>& GetRHS() const { return rightHandSide_; }
  void SetRHS(const UloRef<QNxReal>& rightHandSide);
  Condition GetCondition() const { return condition_; }
  void SetCondition(Condition condition);
  bool Holds() const;

  HWxResult Compute(QNxComputeContext* context) override;

  // The nodes that are suppressed together with a feature, a client feature or the group of another row; empty for
  // other nodes.
  static QNxNodeSet GetSuppressedTogether(const UloRef<QNxNode>& node);

  // The condition on such a node; null when there is none.
  static UloRef<QNxConditionalSuppressInfo> Of(const UloRef<QNxNode>& node);
  // Puts a node under a condition, or takes it away from it when that is null. The node stays as the last one left it
  // until the next update.
  static void Attach(const UloRef<QNxNode>& node, const UloRef<QNxConditionalSuppressInfo>& info);
  // Switches a node off or on with what is suppressed together with it. An element of a client feature that is off waits
  // for that.
  static void Switch(const UloRef<QNxNode>& node, bool suppressed);
  // Has the next update decide again whether the condition on a node, if any, holds it back.
  static void Recheck(const UloRef<QNxNode>& node);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(parameter_);
    a(rightHandSide_);
    a(condition_);
  }

 protected:
  QNxConditionalSuppressInfo() = default;

 private:
  UloField<UloRef<QNxReal>> parameter_;
  UloField<UloRef<QNxReal>> rightHandSide_;
  UloField<Condition> condition_ = E_Equal;
};

// Marks a node whose suppression depends on a condition.
class QNxConditionalSuppressAttribute : public QNxValueAttribute<UloRef<QNxConditionalSuppressInfo>> {
  QNX_VALUES(QNxConditionalSuppressAttribute)
  const UloRef<QNxConditionalSuppressInfo>& GetInfo() const { return Get(); }
};
