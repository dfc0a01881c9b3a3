/*
 * Draws and labels the blocks that are placed in a sketch or in another block. How a block looks
 * depends on the path it is seen through: IsSetInPath searches that path for state bits,
 * IsGreyInPath combines the answers, and the colour and icon follow. The label comes from the
 * block in OnTouch, which also reads the number that RefreshLabel later needs.
 */
#include "browser/geometry/KVxSketchRigidSetEntries.h"

#include "browser/KVxBrowserContext.h"
#include "browser/geometry/KVxSketchEntry.h"
#include "lh/YLxBrowserIcons.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloStream.h"
#include "yl/YLxUtil.h"

ULO_REGISTER(KVxSketchRigidSetDefsFolderEntry)
ULO_REGISTER(KVxSketchRigidSetDefEntry)
ULO_REGISTER(KVxSketchRigidSetInstEntry)

bool KVxSketchRigidSetInstEntry::IsSetInPath(const LHxContext& context, uint32_t bits) const {
  if (StateFlagIsSet(bits)) return true;
  const Entries& path = context.Path().GetEntries();
  // Goes from the end of the path towards its start, through any blocks that are nested in each
  // other.
  for (auto above = path.rbegin(); above != path.rend(); ++above) {
    const UloRef<KVxSketchRigidSetInstEntry> block(*above);
    if (block && block->StateFlagIsSet(bits)) return true;
    // The sketch has the last word, whether its bit is set or not; entries above it are not asked.
    if (const UloRef<KVxSketchEntry> sketch(*above); sketch) return sketch->StateFlagIsSet(bits);
    if (UloRef<KVxSketchRigidSetDefEntry>(*above)) return false;
  }
  return false;
}

bool KVxSketchRigidSetInstEntry::IsGreyInPath(const LHxContext& context, uint32_t bits) const {
  // One of the given bits is enough for grey. Being below the stop node greys too, unless
  // kNormalColor is set on the entry or in its path.
  return IsSetInPath(context, bits) || (IsSetInPath(context, kBelowStopNode) && !IsSetInPath(context, kNormalColor));
}

COLORREF KVxSketchRigidSetInstEntry::ForegroundColor(const LHxContext& context) const {
  return IsGreyInPath(context, kSuppressed | kInactive) ? GetSysColor(COLOR_GRAYTEXT)
                                                        : KVxEntryFrame::ForegroundColor(context);
}

uint32_t KVxSketchRigidSetInstEntry::StateIcon(const LHxContext& context) const {
  return StateFlagIsSet(E_Adaptive) ? YLxBrowserUtil::IndependentAdaptivityStateIcon()
                                    : KVxEntryFrame::StateIcon(context);
}

uint32_t KVxSketchRigidSetInstEntry::Icon(const LHxContext& context) const {
  if (IsGreyInPath(context, kSuppressed | kInactive | kInvisible)) {
    return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate);
  }
  if (StateFlagIsSet(kGrey)) return KVxEntryFrame::Icon(context);
  // The negated bool serves as the index of the icon: 0 when shown, 1 when not.
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !IsShown(context));
}

std::wstring KVxSketchRigidSetInstEntry::IconTooltip(const LHxContext&) const {
  const UloRef<QNxRigidSetInstance2> block = Node();
  // A block that is not loaded gets no tooltip instead of being read here.
  const UloRef<QNxSketchRigidSetDef> definition = block.IsLoaded() ? block->GetDefinition() : nullptr;
  if (!definition) return {};
  return HWxUtil::LoadHWxMessage(0x6004033B) + L" \"" + YLxUtil::GetBrowserName(definition) + L"\"";
}

bool KVxSketchRigidSetInstEntry::MatchesPrefix(const std::wstring& text, const std::wstring& prefix, short* number,
                                               std::wstring* rest) const {
  std::wstring tail;
  if (!KVxEntryFrame::MatchesPrefix(text, prefix, number, &tail)) return false;
  // The rest is handed out before the tail is tested, so it can be filled even if the result is
  // false.
  if (rest) *rest = tail;
  // For "Instance1:2" and the prefix "Instance" the number is 1 and the tail ":2", which has to
  // begin with the colon.
  return KVxEntryFrame::MatchesPrefix(tail, L":", nullptr, nullptr);
}

void KVxSketchRigidSetInstEntry::RefreshLabel() {
  if (!IsNumbered()) return;
  // The last colon starts the part that is kept: if the number is now 3, "Instance1:2" becomes
  // "Instance3:2". Without a colon the tail is empty.
  const size_t colon = Label().rfind(L':');
  const std::wstring tail = colon == std::wstring::npos ? std::wstring() : Label().substr(colon);
  Text(MakeFromPrefix(DefaultPrefix(), Number(), tail));
}

void KVxSketchRigidSetInstEntry::OnTouch(KVxEntryManager*, ETouchHint hint) {
  SetDescendentsModified();
  const UloRef<QNxRigidSetInstance2> block = Node();
  if (!block) return;
  if (hint & (E_All | E_Name)) {
    Text(block->GetBrowserLabel());
    short number = 0;
    // Label() is parsed here, so the new text has to be set first. A label that doesn't match
    // loses its number, and RefreshLabel then leaves it alone.
    SetNumber(MatchesPrefix(Label(), DefaultPrefix(), &number, nullptr) ? std::optional(number) : std::nullopt);
  }
  SetStateFlag(E_Adaptive, block->IsAdaptive());
}
