/*
 * Keeps the browser rows below a pattern in step with the pattern. A full touch works out the
 * pattern's kind, makes the folder, lists participants and repeated solid bodies in it, matches
 * the number of occurrence rows to the pattern's count and moves generated nodes below them;
 * afterwards the pattern's own rows are touched in turn. Rows made here have the pattern's row as
 * their subject, so they reach the pattern through it and copy its state flags. The order matters:
 * the folder must exist before it is filled, and the occurrence rows before nodes are nested.
 */
#include "browser/features/KVxPatternEntry.h"

#include <algorithm>

#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxFolderEntry.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloStream.h"
#include "yl/browser/JUxIFxBrowserUtil.h"

ULO_REGISTER(KVxPatternEntry)
ULO_REGISTER(KVxPatternOccuranceEntry)
ULO_REGISTER(KVxPatternPartEntry)

const HWxGUID& KVxPatternEntry::GetIconGuid() const {
  // Reads the kind that the last full touch left in kind_ and does not look at the pattern, so a
  // pattern of features falls through to the base class's icon.
  switch (kind_) {
    case E_Rectangular:
      return guidRectangularPOP;
    case E_Circular:
      return guidCircularPOP;
    case E_Mirror:
      return guidMirrorPOP;
    case E_SketchDriven:
      return guidSketchPOP;
    default:
      return KVxFeatureEntry::GetIconGuid();
  }
}

std::wstring KVxPatternEntry::GetHowToHelp() const {
  switch (kind_) {
    case E_Rectangular:
      return L"KV_Rectangular_Pattern";
    case E_Circular:
      return L"KV_Circular_Pattern";
    case E_Mirror:
      return L"KV_Mirror";
    case E_SketchDriven:
      return L"KV_Sketch_Pattern";
    default:
      return KVxFeatureEntry::GetHowToHelp();
  }
}

// Only forgets the child; it deletes nothing, because a participant's row belongs to its own node
// and lives on elsewhere in the browser.
void KVxPatternEntry::GoodbyeChild(const LHxEntry* child) { shown_.Remove(UloRef<LHxEntry>(child)); }

// Brings the pattern and its own entries up to date. Of what a feature's entry does, it only keeps its place below the
// bodies.
bool KVxPatternEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  const UloRef<QNxPattern> pattern = Pattern();
  if (!pattern) return KVxEntryBase::Touch(manager, hint, data);
  if (hint & (E_All | E_State)) UpdateNodeState(pattern);
  if (hint & (E_All | E_Name)) UpdateNodeName(pattern);
  if ((hint & E_All) && manager) BringChildrenInLine(manager, pattern);
  // Gathered after BringChildrenInLine, so rows made in this touch are touched as well. It is a
  // copy, so the loop does not depend on the fields staying unchanged.
  Entries own{folder_.Get()};
  own.insert(own.end(), occurrences_.begin(), occurrences_.end());
  own.insert(own.end(), partEntries_.begin(), partEntries_.end());
  for (const UloRef<LHxEntry>& one : own) {
    if (const UloRef<KVxEntryBase> entry(one);
        entry && !UloRef<KVxPatternEntry>(entry)) {  // a damaged one holds itself
      entry->Touch(manager, hint, data);
    }
  }
  if ((hint & E_All) && manager && KVx::IsInFoldedPart(pattern)) UpdateBodyEntries(manager);
  return KVxEntryBase::Touch(manager, hint, data);
}

void KVxPatternEntry::BringChildrenInLine(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern) {
  // A part pattern of none of the four classes tested here keeps the kind it had before.
  if (!pattern->IsPatternOfPart()) {
    kind_ = E_OfFeatures;
  } else if (UloRef<QNxRectangularPattern>(pattern)) {
    kind_ = E_Rectangular;
  } else if (UloRef<QNxPolarPattern>(pattern)) {
    kind_ = E_Circular;
  } else if (UloRef<QNxMirrorPattern>(pattern)) {
    kind_ = E_Mirror;
  } else if (UloRef<QNxSketchDrivenPattern>(pattern)) {
    kind_ = E_SketchDriven;
  }
  // Made once and then kept. If that fails, the rest waits for the next full touch, since the two
  // listing steps use folder_ without checking it.
  if (!folder_.Get()) {
    folder_ = UloRef<KVxFolderEntry>(MakeChild(manager, KVxFolderEntry::Meta(), this));
    if (!folder_.Get()) return;
    folder_->Text(HWxUtil::LoadHWxMessage(0x604B5F52));
  }
  ListParticipants(manager, pattern->GetParticipants());
  // After a failure the occurrence rows stay as they are until another full touch.
  if (!ListSolids(manager, pattern)) return;

  const uint32_t count = pattern->GetOccurrenceCount();
  while (occurrences_.size() < count) {
    // Numbers start at 1 and rows at index 0: with 3 rows and a count of 5, the new rows get 4 and
    // 5.
    const auto number = static_cast<uint32_t>(occurrences_.size() + 1);
    occurrences_.Append(MakeChild(manager, KVxPatternOccuranceEntry::Meta(), this, number));
  }
  NestNodes(manager, pattern);
  // Surplus rows go last, because NestNode still searches them to find where a node stands now.
  // They leave from the end, so the numbers of the remaining rows keep matching their positions.
  while (occurrences_.size() > count) {
    const UloRef<LHxEntry> last = occurrences_->back();
    occurrences_.Erase(occurrences_.size() - 1);
    RemoveChild(last);
    if (last) Ulo::Delete(last);
  }
}

void KVxPatternEntry::ListParticipants(KVxEntryManager* manager, const QNxNodes& participants) {
  const auto isListed = [](const Entries& entries, const UloRef<QNxNode>& node) {
    return std::any_of(entries.begin(), entries.end(),
                       [&](const UloRef<LHxEntry>& entry) { return entry && entry->Subject() == node; });
  };
  // Walks a copy, because GoodbyeChild takes entries out of shown_ during the loop.
  const Entries before = shown_;
  for (const UloRef<LHxEntry>& entry : before) {
    const UloRef<QNxNode> node(entry ? entry->Subject() : nullptr);
    const bool stays = std::find(participants.begin(), participants.end(), node) != participants.end();
    // Rows of solid bodies have the pattern's row as subject and would never match a participant;
    // ListSolids looks after them. With A and C shown and participants A and B, C leaves here and
    // B is added below.
    if (UloRef<KVxPatternPartEntry>(entry) || (node && stays)) continue;
    folder_->RemoveChild(entry);
    GoodbyeChild(entry.Get());
  }
  for (const UloRef<QNxNode>& node : participants) {
    // shown_ grows during the loop, so a participant named twice is listed once. One that has no
    // row yet is passed over and gets another chance at the next full touch.
    const UloRef<LHxEntry> entry(node && !isListed(shown_, node) ? manager->FindBrowserEntry(node) : nullptr);
    if (!entry) continue;
    folder_->AddChild(entry);
    shown_.Append(entry);
  }
}

// False when one could not be made.
bool KVxPatternEntry::ListSolids(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern) {
  // The rows are made anew each time, not compared with the bodies. The field is emptied before
  // the old rows are deleted, so it does not refer to deleted ones.
  const Entries before = partEntries_;
  partEntries_ = Entries();
  for (const UloRef<LHxEntry>& entry : before) {
    shown_.Remove(entry);
    if (entry) Ulo::Delete(entry);
  }
  auto* browser = FindInterface<IFxBrowserUtil>(Ulo::InterfaceSet(pattern), HWxGuidForIFxBrowserUtil());
  // Having no solids to list counts as success, so the caller goes on to the occurrences.
  if (!pattern->IsPatternOfPart() || !browser) return true;
  for (const UloRef<QNxBody>& body : pattern->GetSolidBodiesToPattern()) {
    const UloRef<KVxEntryBase> entry = MakeChild(manager, KVxPatternPartEntry::Meta(), folder_.Get());
    if (!entry) return false;
    entry->Text(browser->GetBrowserName(body));
    partEntries_.Append(entry);
    shown_.Append(entry);
  }
  return true;
}

// Lists what was made for the second and further occurrences below them.
void KVxPatternEntry::NestNodes(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern) {
  const UloRef<QNxOccurrenceCollection> made = pattern->GetOccurrenceCollection();
  // Multiplied in 64 bits so that two large counts cannot wrap round and pass the size check
  // below. A 3 by 4 pattern gives 12.
  const uint64_t count = made ? uint64_t{made->GetCount1()} * made->GetCount2() : 0;
  // With at least count rows present, the index number - 1 below stays in range.
  if (!QNxFormInWork::Of(pattern) || occurrences_.size() < count) return;
  for (uint32_t number = 2; number <= count; ++number) {
    QNxNodeSet nodes(made->GetOccurrenceNodes(number));
    // Sorted first, so that nodes are put into their group in browser order.
    QNxBrowserUtil::SortInBrowserOrder(nodes);
    for (const UloRef<QNxNode>& node : nodes) NestNode(manager, node, occurrences_.Get()[number - 1]);
  }
}

void KVxPatternEntry::NestNode(KVxEntryManager* manager, const UloRef<QNxNode>& node,
                               const UloRef<LHxEntry>& occurrence) {
  const UloRef<LHxEntry> entry(node ? manager->FindBrowserEntry(node) : nullptr);
  // A node already below the right occurrence is left alone, which makes repeated touches cheap.
  if (!entry || (occurrence && occurrence->AlreadyChild(entry))) return;
  const UloRef<QNxPart> part = QNxFormInWork::Of(node);
  const UloRef<LHxEntry> partEntry(manager->FindBrowserEntry(part));
  const auto holds = [&](const UloRef<LHxEntry>& other) { return other && other->AlreadyChild(entry); };
  // Grouped means below the row of a second or further occurrence and not directly below the part.
  // Such a node only changes groups; others must first be nested below the pattern. The search
  // skips the first row, so occurrences_ must not be empty.
  const bool isGrouped = !holds(partEntry) && std::any_of(occurrences_.begin() + 1, occurrences_.end(), holds);
  if (!isGrouped) {
    // A node that must stand after the pattern still comes below it.
    (void)QNxBrowserUtil::DoReorderSurgery(part, node, node, Pattern(), QNxBrowserUtil::eBefore, false);
    QNxBrowserUtil::NestBrowserNode(Pattern(), node, nullptr);
    // Nesting is followed by taking the row from directly below the pattern, so that PutInGroup
    // can place it under its occurrence.
    RemoveChild(entry);
  }
  if (occurrence) KVxRowPlaces::PutInGroup(occurrence, entry);
}

UloRef<KVxEntryBase> KVxPatternEntry::MakeChild(KVxEntryManager* manager, const UloMetaType* type,
                                                const UloRef<LHxEntry>& parent, uint32_t number) {
  KVxEntryCreateContext context;
  // The subject is this row, not the pattern node; that is why Node() of the new rows yields a
  // KVxPatternEntry.
  context.subject = this;
  context.subjectType = GetMeta();
  context.exactEntryType = true;
  context.entryType = type;
  context.parent = parent;
  context.index = number;
  return manager->MakeBrowserEntry(context);
}

void KVxPatternOccuranceEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  const UloRef<KVxPatternEntry> entry = Node();
  for (uint32_t bit : {kInactive, kBelowStopNode}) SyncStateFlag(entry, bit);
  const UloRef<QNxPattern> pattern = entry ? entry->Pattern() : nullptr;
  // The first occurrence is never asked about suppression, nor is a surplus row whose number lies
  // beyond the count; both keep the flag they have.
  if (pattern && number_ > 1 && number_ <= pattern->GetOccurrenceCount()) {
    SetStateFlag(kSuppressed, pattern->IsSuppressed(number_));
  }
}

KVxPatternPartEntry::KVxPatternPartEntry(const UloRef<LHxArrangement>& arrangement,
                                         const UloRef<KVxPatternEntry>& pattern)
    : KVxEntryFrame(arrangement, pattern) {
  // A first text only; ListSolids replaces it with the browser name of the body.
  KVxEntryBase::Text(HWxUtil::LoadHWxMessage(0x604B5F5E));
}

KVxPatternPartEntry::KVxPatternPartEntry(const UloRef<LHxEntry>& parent, const UloRef<KVxPatternEntry>& pattern,
                                         const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, pattern, anchor, before) {
  KVxEntryBase::Text(HWxUtil::LoadHWxMessage(0x604B5F5E));
}

bool KVxPatternPartEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  // Without the pattern's row there is no state to copy, so the touch reports false and skips the
  // base class.
  if (!Node()) return false;
  for (uint32_t bit : {kInactive, kBelowStopNode}) SyncStateFlag(Node(), bit);
  return KVxEntryBase::Touch(manager, hint, data);
}
