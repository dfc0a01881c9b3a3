/*
 * Ends an edit mode and puts the part back in order. A request that leaves a mode calls Leave,
 * then UpdateWhole, then Resume, so the update is done before the part is rolled back again for a
 * mode that is still on.
 */
#include "Main/EditModes/EditModeRequest.h"

#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxFormInWork.h"

UloRef<QNxPart> EditModeRequest::Leave(YLxCommandCtx& mode) {
  // Read before Detach, because a context may find its part through the node that Detach lets go
  // of.
  const UloRef<QNxPart> edited = mode.GetPart();
  mode.Detach(false);
  return edited ? edited : UloRef<QNxPart>(mode.GetDocument()->GetDesignUnit());  // what was edited may be gone
}

void EditModeRequest::Resume(GZxSceneDoc* document) {
  const YLxCommandCtx *solid = document->GetSolidEditCtx(false), *repair = document->GetSurfaceRepairCtx(false);
  UloRef<QNxNode> place;
  // The solid is asked first: with both modes on, the part returns to the solid's collector and
  // not to the repair.
  if (IsOn(solid)) {
    place = solid->GetBaseSolidCollector();
    QNxBaseFeatUtil::SetRMMMode(solid->GetFeature(), false);
  } else if (IsOn(repair)) {
    place = repair->GetIFOCollector();
    QNxBaseFeatUtil::SetRMMForAllBaseFeatures(repair->GetPart(), false);
  }
  const UloRef<QNxPart> part = QNxFormInWork::Of(place);
  if (!part) return;
  part->SetRollPoint(place);
  (void)part->Rollback(place, false);
}

HWxResult EditModeRequest::UpdateWhole(const UloRef<QNxPart>& part) {
  HWxResultMessageParent reasons;
  (void)part->UpdateComponent(false, nullptr);
  std::wstring sick;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    if (feature->IsHealthy() || !feature->IsUnsuppressed()) continue;
    // Two sick features labelled A and B give "A, B".
    sick += (sick.empty() ? L"" : L", ") + feature->GetBrowserLabel();
  }
  if (sick.empty()) return {};
  HWxResult warning = HWxWarning(0xA04BF203, {sick});
  warning.Adopt(reasons);
  return warning;
}
