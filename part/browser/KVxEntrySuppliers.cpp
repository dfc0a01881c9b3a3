#include "browser/KVxEntrySuppliers.h"

#include "browser/KVxBrowserEntries.h"
#include "browser/KVxEntryClasses.h"

namespace {
template <class Subject, class Entry, template <class> class SubjectMatch, template <class> class EntryMatch,
          template <class, class> class Builder>
void AddSupplier() {
  using Qualifier = KVxEntryQualifier<SubjectMatch<Subject>, EntryMatch<Entry>>;
  KVxEntryManager::AddEntrySupplier(new KVxEntrySupplier<Qualifier, Builder<Subject, Entry>>);
}
}  // namespace

void KVx::MakeEntryBuilders() {
#define SUPPLIER(Subject, SubjectMatch, Entry, EntryMatch, Builder) \
  AddSupplier<Subject, Entry, KVx##SubjectMatch##SMTQualifier, KVx##EntryMatch##EMTQualifier, Builder>();
#include "browser/KVxEntrySuppliers.def"
#undef SUPPLIER
}
