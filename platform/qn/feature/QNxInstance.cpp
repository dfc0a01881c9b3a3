#include "qn/feature/QNxInstance.h"

#include <algorithm>

#include "qn/feature/QNxTemplate.h"
#include "qn/feature/UloTemplateMgr.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxInstance)

QNxInstance::QNxInstance(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made)
    : QNxConstraint(fragment), template_(made ? made->GetGUID() : HWxGUID()) {}

UloRef<QNxTemplate> QNxInstance::GetTemplate() const { return UloTemplateMgr::Get()->GetTemplate(template_); }

const QNxFeatureKind* QNxInstance::GetKind() const {
  const UloRef<QNxTemplate> made = GetTemplate();
  return made ? made->GetKind() : nullptr;
}

void QNxInstance::RerouteTemplate(const UloRef<QNxTemplate>& made, bool) {
  template_ = made ? made->GetGUID() : HWxGUID();
  MarkEdited(true);
}

bool QNxInstance::IsResult(size_t index) const {
  const QNxFeatureKind* kind = GetKind();
  return kind && kind->result == static_cast<int>(index);
}

bool QNxInstance::HasState(const UloRef<QNxNode>& node) const {
  return std::any_of(states_.begin(), states_.end(), [&node](const auto& state) { return state == node; });
}

void QNxInstance::SetState(size_t index, const UloRef<QNxState>& state) {
  const bool isResult = IsResult(index);
  if (index >= states_.size()) states_.Edit().resize(index + 1);
  const UloRef<QNxState> old = states_.Get()[index];
  if (old != state) states_.Replace(index, state);
  if (old && old != state && !HasState(old)) {
    isResult ? old->StopDependingOn(this) : StopDependingOn(old);
  }
  if (state) isResult ? state->DependOn(this) : DependOn(state);
  MarkEdited(true);
}

void QNxInstance::InputDeleted(const UloRef<QNxNode>& input) {
  for (size_t i = 0; i < states_.size(); ++i) {
    if (states_.Get()[i] == input) states_.Replace(i, nullptr);
  }
}
