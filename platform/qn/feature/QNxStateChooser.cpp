/*
 * Compares the GUID with the key of each input and hands a match to Choose, which decides whether
 * the state itself or its value is passed on.
 */
#include "qn/feature/QNxStateChooser.h"

#include "qn/node/QNxAttributes.h"

ULO_REGISTER(QNxChosenState)
ULO_REGISTER(QNxStateChooser)
ULO_REGISTER(QNxBoolChooser)

QNxStateChooser::QNxStateChooser(const UloRef<QNxFragment>& fragment, const UloRef<QNxState>& chosen,
                                 const UloRef<QNxGUID>& guid)
    : QNxDirectedConstraint(fragment, {guid}, {chosen}), chosen_(chosen), guid_(guid) {}

HWxResult QNxStateChooser::Compute(QNxComputeContext*) {
  if (!chosen_.Get() || !guid_.Get()) return {};
  for (const UloRef<QNxNode>& input : Inputs()) {
    const auto key = input ? input->FindAttribute<QNxGUIDKeyAttribute>() : nullptr;
    // The search goes on after a match, so the last of several equal keys wins. With no match the
    // earlier choice stays.
    if (key && key->GetHWxGUID() == guid_->GetValue()) Choose(chosen_, UloRef<QNxState>(input));
  }
  return {};
}

void QNxStateChooser::Choose(const UloRef<QNxState>& chosen, const UloRef<QNxState>& state) {
  if (UloRef<QNxChosenState> one(chosen); one) one->SetValue(state);
}

void QNxBoolChooser::Choose(const UloRef<QNxState>& chosen, const UloRef<QNxState>& state) {
  const UloRef<QNxBool> to(chosen), from(state);
  // Unless both are QNxBool, the old value stays.
  if (to && from) to->SetValue(from->GetValue());
}
