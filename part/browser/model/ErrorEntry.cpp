/*
 * Brings the rows for faults in imported bodies in line with the records of the data analyst.
 * BuildErrorEntries keeps one group for each error code that has active errors, and hands each
 * group to BuildRecordEntries, which keeps one row for each active record. Both go the same way:
 * they gather the former rows in a map, take out those still needed, make the missing ones and
 * drop what is left. Rows still in use thus outlive a rebuild.
 */
#include "browser/model/ErrorEntry.h"

#include <map>

#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(ErrorEntry)
ULO_REGISTER(ErrorRecordEntry)

template <class Self, class Subject>
COLORREF KVxFaultEntry<Self, Subject>::ForegroundColor(const LHxContext& context) const {
  // Each derived class finds the feature in its own way: a group has it as its subject, a record
  // reaches it through its group.
  const UloRef<KVxEntryBase> feature = static_cast<const Self*>(this)->GetFeature();
  return feature ? feature->ForegroundColor(context) : KVxEntryBase::ForegroundColor(context);
}

template <class Self, class Subject>
uint32_t KVxFaultEntry<Self, Subject>::StateIcon(const LHxContext& context) const {
  // The mark of the surface repair context takes the place of the usual state icon.
  return KVxSurfaceRepairCtx::IsMarked(*this) ? YLxBrowserUtil::ViewRepActiveIcon() : KVxEntryBase::StateIcon(context);
}

template <class Self, class Subject>
std::wstring KVxFaultEntry<Self, Subject>::Text(const LHxContext&) const {
  // The message comes from the code, the suffix from the derived class: a group of three records
  // ends in "(3)", a record with name index 0 in "1".
  return HWxUtil::LoadHWxMessage(code_.Get()) + static_cast<const Self*>(this)->Suffix();
}

template <class Self, class Subject>
void KVxFaultEntry<Self, Subject>::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::kPre | UloEventSet::kPost;
  timing = UloNotifier::E_Immediate;
}

// The template's members are defined in this file alone, so other files can link to them only
// through these two lines. A further derived class needs a line of its own here.
template class KVxFaultEntry<ErrorEntry, KVxEntryBase>;
template class KVxFaultEntry<ErrorRecordEntry, WVxErrorRecord>;

std::wstring ErrorEntry::Suffix() const { return L"(" + std::to_wstring(number_) + L")"; }

uint32_t ErrorEntry::OpenIcon(const LHxContext&) const {
  return KVxEntryIconMapper::GetIconIndex(guidErrorEntry, KVxEntryIconMapper::E_Alternate);
}

UloRef<KVxEntryBase> ErrorRecordEntry::GetFeature() const {
  // The first parent of a record is its group, and the subject of the group is the feature's
  // entry. A record without a parent gives null, and its colour then comes from the base class.
  const UloRef<LHxEntry> group = Parents().empty() ? nullptr : Parents().front();
  return UloRef<KVxEntryBase>(group ? group->Subject() : nullptr);
}

namespace {
// The new entry stands behind the previous one.
template <class Entry>
UloRef<Entry> Make(KVxEntryManager* manager, const UloRef<UloIDed>& subject, const UloMetaType* subjectType,
                   const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& previous) {
  KVxEntryCreateContext context;
  context.subject = subject;
  context.subjectType = subjectType;
  context.exactEntryType = true;
  context.entryType = Entry::Meta();
  context.parent = parent;
  context.before = false;
  context.anchor = previous;
  return UloRef<Entry>(UloRef<KVxEntryBase>(manager->MakeBrowserEntry(context)));
}

void Drop(const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& entry) {
  if (!entry) return;
  // Taken from the parent first, so that the parent does not list an entry that is deleted.
  parent->RemoveChild(entry);
  Ulo::Delete(entry);
}
}  // namespace

void ErrorEntry::BuildErrorEntries(KVxEntryManager* manager, const UloRef<QNxFeature>& feature,
                                   const UloRef<KVxEntryBase>& parent,
                                   const UloRef<QNxImportFileObjectCollector>& collector,
                                   const LHxEntry::Entries& children) {
  std::map<uint32_t, UloRef<ErrorEntry>> former;
  for (const UloRef<LHxEntry>& child : children) {
    if (UloRef<ErrorEntry> group{child}) former.emplace(group->ErrorCode(), group);
  }
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  const UloRef<WVxDataAnalyst> analyst(collector ? collector->GetDataAnalyst() : nullptr);
  UloRef<ErrorEntry> previous;
  for (uint32_t code : WVxDataAnalyst::GetErrorCodes()) {
    uint32_t index = 0xFFFFFFFF;
    // The analyst finds its containers by index, whereas rows and their texts go by code.
    WVxDataAnalyst::GetErrorCodeIndex(code, index);
    const auto container = body && analyst ? analyst->GetErrorContainer(body, index) : nullptr;
    // The former group of a code that is passed over here stays in the map and is dropped after
    // the loop. Without a body or an analyst that befalls all the groups in it.
    if (!container || !container->HasActiveErrors()) continue;
    // Taking the group out of the map is what saves it from being dropped below.
    const auto known = former.extract(code);
    UloRef<ErrorEntry> group = known ? known.mapped() : nullptr;
    if (!group) {
      // The subject is the parent entry itself, which GetFeature later hands back.
      group = Make<ErrorEntry>(manager, parent, KVxEntryBase::Meta(), parent, previous);
      // previous stays as it is, so the next group lines up behind the last one that exists.
      if (!group) continue;
      group->code_ = code;
      group->body_ = body;
      manager->MapSubjectToEntry(parent, group);
    }
    // Comes after code_ is set, as the text is made from it. The count may change below, which
    // brings a second touch.
    group->Touch(nullptr, E_Name);
    previous = group;
    BuildRecordEntries(manager, body, container, group);
  }
  for (const auto& [code, group] : former) Drop(parent, group);  // its records follow it
}

void ErrorEntry::BuildRecordEntries(KVxEntryManager* manager, const UloRef<QNxBody>& body,
                                    const UloRef<WVxErrorRecordContainer>& container, const UloRef<ErrorEntry>& group) {
  std::map<UloRef<WVxErrorRecord>, UloRef<ErrorRecordEntry>> former;
  for (const UloRef<LHxEntry>& child : group->Children({})) {
    if (UloRef<ErrorRecordEntry> entry{child}) former.emplace(UloRef<WVxErrorRecord>::Trusted(entry->Subject()), entry);
  }
  uint32_t count = 0;
  UloRef<ErrorRecordEntry> previous;
  for (auto record = container->NextActiveRecord(nullptr); record; record = container->NextActiveRecord(record)) {
    // Counts the active records, not the rows, so a record whose row could not be made is still in
    // the group's number.
    ++count;
    const auto known = former.extract(record);
    UloRef<ErrorRecordEntry> entry = known ? known.mapped() : nullptr;
    if (!entry) {
      entry = Make<ErrorRecordEntry>(manager, record, WVxErrorRecord::Meta(), group, previous);
      if (!entry) continue;
      entry->code_ = group->ErrorCode();
      entry->body_ = body;
      // This is the record's own index, not its place in the walk, so names hold when others go:
      // of the indexes 0, 1 and 2, once the first is gone, the rows still end in 2 and 3.
      entry->number_ = record->GetNameIndex();
      manager->MapSubjectToEntry(record, entry);
    }
    entry->Touch(nullptr, E_Name);
    previous = entry;
  }
  // A new group starts at 0 and so gets this touch with its first records. An unchanged count
  // needs none, as the text would be the same.
  if (group->number_ != count) {
    group->number_ = count;
    group->Touch(nullptr, E_Name);
  }
  for (const auto& [record, entry] : former) Drop(group, entry);
}
