/*
 * Runs the follow-up work of a part document when one of its segments has been loaded. The segment
 * decides which step runs: rebuilding the body container, telling the body manager or initializing
 * the component interfaces.
 */
#include "Main/Segments/KVxSegmentNotifier.h"

#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"

// The body manager may have asked to be brought up to date as soon as its part is there.
static void TellBodyManager(KVxPartDoc& document) {
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(document.GetUloDb(), true);
  if (!manager || !(manager->Flags() & XTxBodyManager::kTellOnLoad)) return;
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil());
  const UloRef<QNxPart> part = document.GetPrimaryPart();
  if (util && part) util->PartChanged(part);
}

// DocumentStates() fills the states on its first call, so making a notifier may build them.
KVxSegmentNotifier::KVxSegmentNotifier() : GZxSegmentNotifier(KVx::DocumentStates()->Connector()) {}

void KVxSegmentNotifier::OnSegmentLoaded(UloSegment* segment) {
  KVxPartDoc* document = KVxPartDoc::Of(segment);
  // Segments that belong to no part document are passed over.
  if (!document) return;
  // Independent tests, not a chain: a segment that serves several of these roles gets each step.
  if (segment == document->GetPrimaryBREPSegment()) KVxInit::RebuildBodyContainer(document);
  if (segment == document->GetRVSegment()) TellBodyManager(*document);
  if (segment == document->GetAppSegment()) KVxInit::InitializeComponentInterfaces(document);
}
