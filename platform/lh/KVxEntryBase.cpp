/*
 * Keeps a row's stored label, state bits and icon in line with the node it shows, and draws the
 * row's text, colour and icons from those stored values. A touch reads the node through
 * UpdateNodeState and UpdateNodeName, then picks the icon from the new state. The two done flags
 * let an override take either step first without the base repeating it. A deleted entry leaves its
 * manager's list, and the loss of its subject or observed entry leads to its own deletion.
 */
#include "lh/KVxEntryBase.h"

#include "lh/KVxEntryIconMapper.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/compute/HWxHospital.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxEntryBase)

void KVxEntryBase::Appeared() {
  stateDone_ = nameDone_ = false;
  LHxEntry::Appeared();
}

void KVxEntryBase::OnDelete() {
  // RemoveEntryMapping finds the list by the entry's subject, so it runs ahead of the base's
  // clean-up. An entry that was never mapped has no manager and skips it.
  if (KVxEntryManager* manager = manager_.Get().Get()) manager->RemoveEntryMapping(this);
  LHxEntry::OnDelete();
}

bool KVxEntryBase::Touch(KVxEntryManager*, ETouchHint hint, void*) {
  if (const UloRef<QNxNode> node(Subject()); node) {
    if ((hint & (E_All | E_State)) && !stateDone_) UpdateNodeState(node);
    if ((hint & (E_All | E_Name)) && !nameDone_) UpdateNodeName(node);
  }
  // Cleared for the next touch, which would otherwise skip both steps. The icon depends on the
  // state, so it is chosen after it.
  stateDone_ = nameDone_ = false;
  RefreshIcon();
  SetModified();
  return true;
}

void KVxEntryBase::UpdateNodeState(const UloRef<QNxNode>& node) {
  stateDone_ = true;
  if (!node) return;
  uint32_t state = 0;
  if (node->IsDirectlySuppressed()) state |= kSuppressed;
  if (node->IsIndirectlySuppressed()) state |= kInactive;
  if (!node->IsVisible()) state |= kInvisible;
  if (node->IsSick()) state |= kWarning;
  if (node->IsComatose()) state |= kError;
  const UloRef<QNxFragment> fragment = node->GetFragment();
  if (const UloRef<QNxPart> part(fragment ? fragment->GetContainer() : nullptr); part && part->IsTruncated(node)) {
    state |= kBelowStopNode;
  }
  // Only the bits read from the node, 0x7D together, are replaced; kUnlisted and the class bits
  // stay. With 0x106 stored and a node now visible but directly suppressed, 0x102 | 0x1 gives
  // 0x103.
  constexpr uint32_t ofNode = kDimmed | kWarning | kError;
  state_ = (state_ & ~ofNode) | state;
}

void KVxEntryBase::UpdateNodeName(const UloRef<QNxNode>& node) {
  if (node) {
    short number = 0;
    std::wstring rest;
    // Text after the number makes the label a plain one, which RefreshLabel takes from the node
    // instead of building it from prefix and number.
    const bool numbered = MatchesPrefix(node->GetBrowserLabel(), DefaultPrefix(), &number, &rest) && rest.empty();
    SetNumber(numbered ? std::optional(number) : std::nullopt);
  }
  RefreshLabel();
  nameDone_ = true;
}

void KVxEntryBase::SetNumber(std::optional<int16_t> number) {
  numbered_ = number.has_value();
  number_ = number.value_or(0);
}

void KVxEntryBase::RefreshLabel() {
  const UloRef<QNxObject> node(Subject());
  if (!node) return;
  label_ = numbered_ ? MakeFromPrefix(DefaultPrefix(), number_, {}) : node->GetBrowserLabel();
}

void KVxEntryBase::RefreshIcon() { icon_ = KVxEntryIconMapper::GetIconIndex(GetIconGuid(), StateFlagIsSet(kDimmed)); }

std::wstring KVxEntryBase::DefaultPrefix() const { return EntryPrefixMapper::GetPrefix(GetIconGuid()); }

bool KVxEntryBase::HasDesignViewOverride(const LHxContext& context, bool& shown) const {
  return s_pDesignViewOverrideFn && s_pDesignViewOverrideFn(*this, context, shown);
}

bool KVxEntryBase::IsShown(const LHxContext& context) const {
  bool shown = true;
  if (HasDesignViewOverride(context, shown)) return shown;
  const UloRef<QNxNode> node(Subject());
  return !node || node->IsVisible();
}

void KVxEntryBase::SyncStateFlag(const UloRef<KVxEntryBase>& from, uint32_t bit) {
  // Pass a single bit: with the mask 0x18 and only 0x8 set in the source, both bits would be set
  // here.
  if (from) SetStateFlag(bit, from->StateFlagIsSet(bit));
}

void KVxEntryBase::Text(const std::wstring& label) {
  label_ = label;
  nameDone_ = true;
}

std::wstring KVxEntryBase::GetTooltipFromHospital(const UloRef<UloIDed>& node) {
  const UloRef<HWxHospital> hospital = HWxHospital::Of(Ulo::DatabaseOf(node));
  return hospital ? hospital->GetTooltip(node) : std::wstring();
}

COLORREF KVxEntryBase::ForegroundColor(const LHxContext&) const {
  // The order decides: kNormalColor beats grey, and grey beats the error colour. A suppressed node
  // in error thus has grey text, while StateIcon still shows the error icon.
  if (StateFlagIsSet(kNormalColor)) return 0xF000;
  if (StateFlagIsSet(kGrey)) return GetSysColor(COLOR_GRAYTEXT);
  return StateFlagIsSet(kError) ? 0xC0 : 0xF000;
}

uint32_t KVxEntryBase::StateIcon(const LHxContext&) const {
  if (StateFlagIsSet(kError)) return YLxBrowserUtil::ErrorIcon();
  return StateFlagIsSet(kWarning) ? YLxBrowserUtil::WarningIcon() : LHx::kNoIcon;
}

std::wstring KVxEntryBase::StateIconTooltip(const LHxContext&) const {
  return StateFlagIsSet(kWarning | kError) ? GetTooltipFromHospital(Subject()) : std::wstring();
}

bool KVxEntryBase::OnEvent(const UloEvent* event) {
  if (event->Event() != UloEvent::kDeleted) return false;
  const UloRefBase source = event->SubjectRef();
  // Other deletions are left unhandled, so the result is false for them.
  if (source != Subject() && source != ObservedEntry()) return false;
  DeleteViaNotification();
  return true;
}

LHx::_LHxIconContext KVxEntryBase::GetIconContext(const LHxContext&) const {
  return StateFlagIsSet(kDimmed) ? LHx::E_Dimmed : LHx::E_Normal;
}

void KVxEntryBase::DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) {
  LHxEntry::DebugAccept(visitor, lines, context);
  lines.push_back(L"State");
  lines.push_back(HWx::FormatString16(L"%x", state_.Get()));
}
