/*
 * Draws a sketch fragment from two bits that OnTouch copies from it.
 */
#include "browser/geometry/KVxSketchFragmentEntry.h"

#include "lh/YLxBrowserIcons.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxSketchFragmentEntry)

uint32_t KVxSketchFragmentEntry::Icon(const LHxContext& context) const {
  // The warning replaces the icon itself, which leaves the state icon free to show adaptivity at
  // the same time.
  return StateFlagIsSet(E_Unresolved) ? YLxBrowserUtil::AssemblyDependentWarningIcon() : KVxEntryFrame::Icon(context);
}

uint32_t KVxSketchFragmentEntry::StateIcon(const LHxContext& context) const {
  const uint32_t icon = KVxEntryFrame::StateIcon(context);
  return StateFlagIsSet(E_Adaptive) ? YLxBrowserUtil::StretchyForm(icon) : icon;
}

void KVxSketchFragmentEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  const UloRef<QNxSketchFragment> fragment = SketchFragment();
  // Without a fragment both bits are cleared, so no old warning stays behind.
  SetStateFlag(E_Adaptive, fragment && fragment->IsAdaptive());
  SetStateFlag(E_Unresolved, fragment && fragment->IsUnresolved());
}
