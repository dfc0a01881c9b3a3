#include "Main/EditModes/VarekSupportUtil.h"

#include "Main/EditModes/KVxSolidEditCtx.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxSelectionSet.h"
#include "gz/SVxDocUtil.h"
#include "lh/LHxArrangement.h"
#include "qn/feature/QNxFeature.h"

namespace {

KVxSolidEditCtx* ContextOf(GZxSceneDoc* document) {
  return document ? dynamic_cast<KVxSolidEditCtx*>(document->GetSolidEditCtx(true)) : nullptr;
}

// Entries look different while one of them is edited.
bool ShowEntriesAnew(GZxSceneDoc* server) {
  const UloRef<LHxArrangement> arrangement = server->GetDefaultArrangement();
  if (arrangement) arrangement->SetFullRebuild();
  SVxDocUtil::UpdateViews();
  return true;
}

}  // namespace

bool VarekSupportUtil::ActivateEditingEntry(QNxFeature* feature) {
  GZxSceneDoc* document = feature ? SVxDocUtil::DocumentOf(feature) : nullptr;
  if (!document) return false;
  if (KVxSolidEditCtx* context = ContextOf(document)) context->SetVornhalEdit(true, UloRef<QNxFeature>(feature));
  return ShowEntriesAnew(SVxDocUtil::GetServerDocument(document));
}

bool VarekSupportUtil::DeactivateEditingEntry(QNxFeature* feature) {
  GZxSceneDoc* document = feature ? SVxDocUtil::DocumentOf(feature) : nullptr;
  KVxSolidEditCtx* context = ContextOf(document);
  if (!context) return false;
  context->SetVornhalEdit(false, nullptr);
  GZxSceneDoc* server = SVxDocUtil::GetServerDocument(document);
  server->GetDrawSelectionSet()->RemoveAll();
  return ShowEntriesAnew(server);
}
