#include "browser/KVxEntryModifiers.h"

#include <algorithm>

#include "Main/EditModes/KVxFlatPatternEditCtx.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxExternalEntry.h"
#include "lh/YLxEntries.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"

COLORREF KVxEnvironmentModifier::BackgroundColor(COLORREF colour, const Path& path, const LHxEntry* entry) const {
  if (entry && Belongs(*entry)) return colour;
  const bool below =
      std::any_of(path.begin(), path.end(), [this](const UloRef<LHxEntry>& above) { return above && Belongs(*above); });
  return below ? colour : kShade;
}

bool SketchModifier::Belongs(const LHxEntry& entry) const {
  const UloRef<UloIDed>& subject = entry.Subject();
  return !subject.IsNull() && (subject == mode_->GetEditTargetSketch() || subject == mode_->GetRigidSetInst());
}

bool Sketch3Modifier::Belongs(const LHxEntry& entry) const { return entry.Subject() == mode_->GetSketch3d(); }

bool ConstructionEnvModifier::Belongs(const LHxEntry& entry) const {
  return YLxConstructionFolderEntry::Meta()->IsAMetaOf(&entry);
}

// The part whose entry the given one stands below; null for none.
static UloRef<KVxPartEntry> PartEntryAbove(const LHxEntry& entry) {
  for (const LHxAbsPath& path : entry.BuildPaths()) {
    const LHxEntry::Entries& entries = path.GetEntries();
    for (size_t i = 1; i < entries.size(); ++i) {
      if (UloRef<KVxPartEntry> part{entries[i]}) return part;
    }
  }
  return {};
}

COLORREF FlatPatternModifier::BackgroundColor(COLORREF colour, const Path&, const LHxEntry* entry) const {
  // Not the part of a call from outside that may be running.
  const HWxSwitched inside(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, false);
  const UloRef<QNxPart> part = mode_->GetPart();
  if (!entry || entry->Subject() == part) return colour;
  const COLORREF shade = GetSysColor(COLOR_BTNFACE);
  if (const UloRef<KVxPartEntry> above = PartEntryAbove(*entry)) return above->Subject() == part ? colour : shade;

  const UloRef<LHxEntry> shown(entry);
  const bool stays = UloRef<LHxExternalEntry>(shown) || UloRef<YLxOleLinkEmbedFolderEntry>(shown) ||
                     UloRef<YLxOleLinkEmbedEntry>(shown) || UloRef<KVxDeselTableEntry>(shown);
  return stays || !mode_->IsEnabled() ? colour : shade;
}
