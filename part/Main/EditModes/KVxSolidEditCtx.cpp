/*
 * Holds the feature that is edited as a solid or in freeform, and finds its collector and body
 * afresh at each call. Attach tells the client, the two setters don't. All three write the same
 * node, so switching either setter off also ends what another had attached.
 */
#include "Main/EditModes/KVxSolidEditCtx.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxFragment.h"

bool KVxSolidEditCtx::Attach(const UloRef<QNxFeature>& feature) { return AttachNode(feature); }

void KVxSolidEditCtx::SetBaseSurfEdit(bool on, const UloRef<QNxFeature>& feature) {
  baseSurfaceEdit_ = on;
  SetNode(on ? feature : nullptr);
}

void KVxSolidEditCtx::SetVornhalEdit(bool on, const UloRef<QNxFeature>& feature) {
  freeformEdit_ = on;
  SetNode(on ? feature : nullptr);
}

UloRef<QNxFeature> KVxSolidEditCtx::GetFeature() const { return UloRef<QNxFeature>(GetNode()); }

UloRef<QNxBaseSolidCollector> KVxSolidEditCtx::GetBaseSolidCollector() const {
  const UloRef<QNxFeature> feature = GetFeature();
  UloRef<QNxNode> collector;
  // Starts at the feature itself; with no feature the collector stays null.
  if (feature) feature->GetFragment()->GetFirstTypeSuccessor(feature, QNxBaseSolidCollector::Meta(), collector);
  return UloRef<QNxBaseSolidCollector>(collector);
}

ZOxBODY KVxSolidEditCtx::GetDCBody() const {
  const UloRef<QNxFeature> feature = GetFeature();
  // Features of any other template give an empty body, as does a base feature without output.
  if (!feature || feature->GetTemplateGUID() != QNxBase::g_guid) return {};
  const UloRef<QNxBody> body = feature->GetOutputBody();
  return body ? body->GetModelerBody() : ZOxBODY();
}
