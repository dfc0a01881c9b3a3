/*
 * Helpers that reach browser entries through a document's arrangement or browser manager. Where
 * either is missing they give an empty result or do nothing.
 */
#include "Main/Document/KVxBrowserSearch.h"

#include "Main/Document/KVxPartDoc.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"

namespace KVx {

UloRef<LHxEntry> RootEntry(KVxPartDoc* document) {
  UloRef<LHxArrangement> arrangement = document->GetDefaultArrangement();
  return arrangement ? arrangement->RootEntry() : UloRef<LHxEntry>();
}

Entries Children(KVxPartDoc* document, const UloRef<LHxEntry>& entry) {
  UloRef<LHxDocManager> manager = document->GetBrowserMgr();
  if (!entry || !manager) return {};
  return entry->Children(LHxContext(LHxAbsPath(manager->GetPathTranslator())));
}

void Traverse(GZxSceneDoc* document, LHxVisitor& visitor) {
  const UloRef<LHxDocManager> manager = document->GetBrowserMgr();
  if (manager) LHxContext(LHxAbsPath(manager->GetPathTranslator())).Traverse(&visitor);
}

// The class is looked up by name at run time. An entry of a derived class counts as well, because
// the named type is tested as a base of the entry's own.
bool IsOf(const UloRef<LHxEntry>& entry, std::string_view entryClass) {
  const UloMetaType* type = UloMetaType::Get(entryClass);
  return type && type->IsMetaBaseOf(entry.TypeOf());
}

}  // namespace KVx
