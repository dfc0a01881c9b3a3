/*
 * Shows a coordinate system as visible or hidden, and tells others when its name may have changed.
 */
#include "browser/geometry/KVxUCSEntry.h"

#include "lh/YLxBrowserIcons.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxUCSEntry)

uint32_t KVxUCSEntry::Icon(const LHxContext& context) const {
  return IsHidden(context) ? YLxBrowserUtil::UCSHiddenIcon() : YLxBrowserUtil::UCSVisibleIcon();
}

LHx::_LHxIconContext KVxUCSEntry::GetIconContext(const LHxContext& context) const {
  return IsHidden(context) ? LHx::E_Dimmed : LHx::E_Normal;
}

// Its planes, axes and centre are called after it.
void KVxUCSEntry::OnTouch(KVxEntryManager*, ETouchHint hint) {
  // Touches for other reasons send nothing, since the names below don't depend on them.
  if (hint & (E_All | E_Name)) UloNotifier::NotifyOf(UloEvent(UloRef<LHxEntry>(this), 2), UloNotifier::kPost);
}

bool KVxUCSEntry::IsHiddenByDocument(const LHxContext& context) const {
  // Hiding the whole kind counts only for a coordinate system that has a node in the scene.
  return TQxDataUtil::GetSceneTagMap()->GetScene<YLxUCSNode>(Subject()) && KVx::IsKindHidden<YLxUCSAttribute>(context);
}
