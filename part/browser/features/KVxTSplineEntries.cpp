/*
 * Picks folder icons by state, carries a constraint's off state over to its row and decides when
 * the folder of these constraints is shown.
 */
#include "browser/features/KVxTSplineEntries.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/feature/QNxFeature.h"
#include "ulo/UloStream.h"
#include "yl/YLxCommandCtx.h"

ULO_REGISTER(KVxTSplineMatchFolderEntry)
ULO_REGISTER(KVxTSplineMiniDistanceEntry)
ULO_REGISTER(KVxTSplineMiniDistanceFolderEntry)

uint32_t KVxTSplineFolderEntryBase::Icon(const LHxContext&) const {
  return StateFlagIsSet(kGrey) ? YLxBrowserUtil::DisabledFolderIcon() : YLxBrowserUtil::FolderIcon();
}

uint32_t KVxTSplineFolderEntryBase::OpenIcon(const LHxContext&) const {
  return StateFlagIsSet(kGrey) ? YLxBrowserUtil::DisabledOpenFolderIcon() : YLxBrowserUtil::OpenFolderIcon();
}

void KVxTSplineMiniDistanceEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  constexpr uint32_t kInForce = 0x200;  // flag of the check
  const UloRef<QNxTSplineMiniDistanceConstraint> check = MiniDistanceConstraint();
  // A row without a constraint is not marked off; only an existing one with the flag cleared is.
  SetStateFlag(E_Off, check && !check->IsFlagOn(kInForce));
}

bool KVxTSplineMiniDistanceFolderEntry::ShouldDisplay(const LHxContext&) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  const YLxCommandCtx* freeform = document ? document->GetTSplineCtx(false) : nullptr;
  // IsOn comes first because the last comparison reads freeform, which is null when there is no
  // document.
  return IsOn(freeform) && Folder() && Folder()->GetFeature() == freeform->GetFeature();
}
