/*
 * Keeps named inputs of a feature as attributes in its chain, each paired with a dependency of the
 * feature on the state. A lookup walks the chain and takes the first match, so Set removes the old
 * entry before it adds another.
 */
#include "qn/feature/QNxAuxState.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxAuxState)

namespace {
UloRef<QNxAuxState> Find(const UloRef<QNxFeature>& feature, const std::string& name) {
  for (UloRef<QNxAttribute> at = feature ? feature->GetAttributeChain() : nullptr; at; at = at->next()) {
    const UloRef<QNxAuxState> state(at);
    if (state && state->GetStateName() == name) return state;
  }
  return {};
}
}  // namespace

UloRef<QNxState> QNxAuxState::Of(const UloRef<QNxFeature>& feature, const std::string& name) {
  const UloRef<QNxAuxState> found = Find(feature, name);
  return found ? found->GetState() : nullptr;
}

void QNxAuxState::Set(const UloRef<QNxFeature>& feature, const std::string& name, const UloRef<QNxState>& state) {
  if (!feature) return;
  if (const UloRef<QNxAuxState> old = Find(feature, name)) {
    // A state that the feature also has otherwise keeps its dependency.
    if (!feature->HasState(old->GetState())) feature->StopDependingOn(old->GetState());
    feature->DeleteAttribute(old);
  }
  // A null state only removes the name.
  if (!state) return;
  Ulo::New<QNxAuxState>(Ulo::SegmentOf(feature), UloRef<QNxObject>(feature), name, state);
  feature->DependOn(state);
}
