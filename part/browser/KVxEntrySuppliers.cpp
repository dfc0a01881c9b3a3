#include "browser/KVxEntrySuppliers.h"

#include "browser/KVxBodyEntry.h"
#include "browser/KVxFolderEntry.h"
#include "browser/KVxPartEntry.h"
#include "lh/KVxEntryManager.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxPartEntry)
ULO_REGISTER(KVxFolderEntry)
ULO_REGISTER(KVxBodyFolderEntry)
ULO_REGISTER(KVxViewRepFolderEntry)
ULO_REGISTER(KVxViewRepEntry)

namespace {

// Shows nodes of a class, and unless `exact` also of those derived from it, by an entry class. A node keeps one entry,
// which may stand under several parents.
template <class Subject, class Entry, bool exact>
class Supplier final : public KVxEntrySupplierBase {
 public:
  bool Qualify(const KVxEntryCreateContext& context) const override {
    const UloMetaType* asked = context.entryType;
    if (exact ? context.subjectType != Subject::Meta() : !Subject::Meta()->IsMetaBaseOf(context.subjectType))
      return false;
    return !asked || (context.exactEntryType ? asked == Entry::Meta() : asked->IsMetaBaseOf(Entry::Meta()));
  }

  KVxEntryBase* Build(KVxEntryCreateContext& context) override {
    const UloRef<Subject> subject(context.subject);
    if (!subject || (!context.parent && !context.arrangement)) return nullptr;
    if (KVxEntryBase* known = context.manager->FindBrowserEntry(subject, Entry::Meta())) return Share(known, context);
    Entry* entry = context.parent
                       ? Ulo::New<Entry>(context.segment, context.parent, subject, context.anchor, context.before)
                       : Ulo::New<Entry>(context.segment, context.arrangement, subject);
    context.manager->MapSubjectToEntry(subject, UloRef<KVxEntryBase>(entry));
    return entry;
  }

 private:
  static KVxEntryBase* Share(KVxEntryBase* entry, const KVxEntryCreateContext& context) {
    if (!context.parent) return nullptr;
    context.parent->AddChild(UloRef<LHxEntry>(entry), context.anchor, context.before);
    return entry;
  }
};

}  // namespace

UloRef<KVxViewRepFolderEntry> KVxPartEntry::FindViewRepFolderEntry() const {
  for (const UloRef<LHxEntry>& child : Children({})) {
    if (auto folder = UloRef<KVxViewRepFolderEntry>(child)) return folder;
  }
  return {};
}

// The first one that qualifies builds the entry.
void KVx::MakeEntryBuilders() {
  static Supplier<QNxPart, KVxPartEntry, true> part;
  static Supplier<QNxBodyFolder, KVxBodyFolderEntry, true> bodyFolder;
  static Supplier<QNxBrowserFolder, KVxFolderEntry, false> folder;
  static Supplier<GZxDesignView, KVxViewRepEntry, true> designView;
  for (KVxEntrySupplierBase* supplier :
       std::initializer_list<KVxEntrySupplierBase*>{&part, &bodyFolder, &folder, &designView}) {
    KVxEntryManager::AddEntrySupplier(supplier);
  }
}
