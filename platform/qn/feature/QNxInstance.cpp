/*
 * Keeps the states of an instance by position and reads plain values from them. The template is
 * held by its GUID and looked up at each use; its kind tells which position is the result.
 * SetState keeps the dependencies in step with the positions. The readers go through State, so a
 * position out of range, a null and a state of another class all give the fallback.
 */
#include "qn/feature/QNxInstance.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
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
  // Without a known kind no position is the result, and SetState then links each state as an
  // input.
  const QNxFeatureKind* kind = GetKind();
  return kind && kind->result == static_cast<int>(index);
}

bool QNxInstance::HasState(const UloRef<QNxNode>& node) const {
  return std::any_of(states_.begin(), states_.end(), [&node](const auto& state) { return state == node; });
}

bool QNxInstance::IsTrue(size_t index, bool otherwise) const {
  const auto value = State<QNxBool>(index);
  return value ? value->GetValue() : otherwise;
}

int QNxInstance::Choice(size_t index) const {
  const auto choice = State<QNxEnum>(index);
  return choice ? choice->GetValue() : 0;
}

double QNxInstance::Value(size_t index) const {
  const auto parameter = State<QNxReal>(index);
  return parameter ? parameter->GetValue() : 0;
}

UloRef<QNxBody> QNxInstance::Body(size_t index) const {
  const auto named = State<QNxMatchedBody>(index);
  return named ? named->GetBody() : UloRef<QNxBody>();
}

std::vector<UloRef<QNxBody>> QNxInstance::Bodies(size_t index) const {
  const auto set = State<QNxBodyStateSet>(index);
  return set ? set->GetBodies() : std::vector<UloRef<QNxBody>>();
}

std::vector<UloRef<QNxStateRow>> QNxInstance::Rows(size_t index) const {
  const auto set = State<QNxSet>(index);
  return set ? set->MembersOf<QNxStateRow>() : std::vector<UloRef<QNxStateRow>>();
}

void QNxInstance::SetState(size_t index, const UloRef<QNxState>& state) {
  const bool isResult = IsResult(index);
  // Setting position 5 of three states makes six; 3 and 4 stay null.
  if (index >= states_.size()) states_.Edit().resize(index + 1);
  const UloRef<QNxState> old = states_.Get()[index];
  if (old != state) states_.Replace(index, state);
  // A state may stand at several positions, and its link ends only with the last. With the same
  // state at 0 and 2, replacing 0 keeps the link. The check must follow Replace, or it would still
  // find the old entry.
  if (old && old != state && !HasState(old)) {
    isResult ? old->StopDependingOn(this) : StopDependingOn(old);
  }
  if (state) isResult ? state->DependOn(this) : DependOn(state);
  MarkEdited(true);
}

void QNxInstance::InputDeleted(const UloRef<QNxNode>& input) {
  // Clears each position that held the input, and keeps the length, so that the other states stay
  // where the kind expects them.
  for (size_t i = 0; i < states_.size(); ++i) {
    if (states_.Get()[i] == input) states_.Replace(i, nullptr);
  }
}

QNxStates QNxInstance::GetStates() const { return QNxStates(states_); }
