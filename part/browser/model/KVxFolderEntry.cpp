/*
 * Serves two sorts of folder with one class: one stands for a browser folder node, the other
 * groups children of another entry. The constructors hand over to the Begin that fits, which sets
 * E_OfNode or E_OfEntry; renaming, help, icon key and name prefix depend on that flag. A folder of
 * an entry also follows its subject, taking over state flags on Touch and passing on the goodbye
 * of a child.
 */
#include "browser/model/KVxFolderEntry.h"

#include "hwx/HWxStringResource.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxFolderEntry)

KVxFolderEntry::KVxFolderEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxBrowserFolder>& folder)
    : KVxEntryBase(arrangement, folder) {
  Begin(folder);
}
KVxFolderEntry::KVxFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBrowserFolder>& folder,
                               const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(parent, folder, anchor, before) {
  Begin(folder);
}
KVxFolderEntry::KVxFolderEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<KVxEntryBase>& entry)
    : KVxEntryBase(arrangement, entry) {
  Begin(entry);
}
KVxFolderEntry::KVxFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<KVxEntryBase>& entry,
                               const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(parent, entry, anchor, before) {
  Begin(entry);
}

void KVxFolderEntry::Begin(const UloRef<QNxBrowserFolder>& folder) {
  SetStateFlag(E_OfNode);
  // Without a folder no label is set here.
  if (folder) KVxEntryBase::Text(folder->GetBrowserLabel());
  StartObservingSubject();
}

void KVxFolderEntry::Begin(const UloRef<KVxEntryBase>& entry) {
  SetStateFlag(E_OfEntry);
  KVxEntryBase::Text(HWxUtil::LoadHWxMessage(0x604B5F51));
  StartObservingEntry(entry);
}

UloRef<QNxBrowserFolder> KVxFolderEntry::Folder() const { return UloRef<QNxBrowserFolder>(Subject()); }

bool KVxFolderEntry::ShouldDisplay(const LHxContext& context) const {
  // A folder that cannot be expanded in this context gets no row.
  return !IsUnderSubstitute() && CanExpand(context) && KVxEntryBase::ShouldDisplay(context);
}

bool KVxFolderEntry::CanRename(const LHxContext& context) const {
  // A folder that groups another entry's children has a fixed label and refuses a new name.
  return FunctionalInCurrentContext(context) && StateFlagIsSet(E_OfNode);
}

uint32_t KVxFolderEntry::OpenIcon(const LHxContext&) const { return YLxBrowserUtil::OpenFolderIcon(); }

std::wstring KVxFolderEntry::GetHowToHelp() const { return StateFlagIsSet(E_OfNode) ? L"KV_Origin" : L"KV_Features"; }

const HWxGUID& KVxFolderEntry::GetIconGuid() const {
  return StateFlagIsSet(E_OfNode) ? Meta()->GetID() : QNxBrowserFolder::Meta()->GetID();
}

std::wstring KVxFolderEntry::DefaultPrefix() const {
  return HWxUtil::LoadHWxMessage(StateFlagIsSet(E_OfNode) ? 0x604B2D9D : 0x604B5F52);
}

// Whoever grouped its children here keeps lists of them.
void KVxFolderEntry::GoodbyeChild(const LHxEntry* child) {
  if (const UloRef<KVxEntryBase> entry = SubjectEntry()) entry->GoodbyeChild(child);
}

bool KVxFolderEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  if (const UloRef<KVxEntryBase> entry = SubjectEntry()) {
    // Done before the base class runs, so that it finds the flags of the grouped entry. For a
    // folder of a node SubjectEntry is null and nothing is copied.
    for (uint32_t bit : {kSuppressed, kInactive, kBelowStopNode}) SyncStateFlag(entry, bit);
  }
  return KVxEntryBase::Touch(manager, hint, data);
}

// An extension may have a migrator for the folders of the first revision.
HWxResult KVxFolderEntry::PostRestore(uint16_t stored) {
  // Folders stored with revision 1, the current one, need nothing.
  if (stored == 0) Ulo::LeaveToMigrator(L"KVxOphTesting", UloSegmentType::FindRVSegment(this), UloRefBase(this));
  return {};
}
