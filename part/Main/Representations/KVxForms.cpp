/*
 * Finds the representation that an object belongs to by way of its part, and keeps entries in the
 * entry manager of that representation. The lookup goes from object to part, from part to
 * representation and from there to the manager, with the document's own manager as the fallback.
 * The document must not be null.
 */
#include "Main/Representations/KVxForms.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/model/KVxPartEntry.h"
#include "lh/KVxEntryManager.h"
#include "qn/part/QNxFormInWork.h"
#include "tq/KVxPartNode.h"

UloRef<KVxPartRepresentation> KVxForms::Of(KVxPartDoc* document, const UloRefBase& object) {
  const UloRef<KVxPartRepresentationMgr> forms = document->GetRepresentationManager();
  const UloRef<QNxPart> part = forms ? QNxFormInWork::Of(object) : nullptr;
  return part ? forms->GetRepresentation(part) : nullptr;
}

UloRef<KVxEntryManager> KVxForms::EntryManagerOf(KVxPartDoc* document, const UloRefBase& object) {
  const UloRef<KVxPartRepresentation> form = Of(document, object);
  return form && form->GetEntryManager() ? form->GetEntryManager() : document->GetEntryManager();
}

void KVxForms::List(KVxPartDoc* document, const UloRef<KVxPartEntry>& entry) {
  // Has to come before the new mapping: for an object of no form both managers are the document's,
  // and a later removal would take the new mapping out.
  document->GetEntryManager()->RemoveEntryMapping(entry);  // where parts of earlier releases have it
  const UloRef<KVxEntryManager> manager = EntryManagerOf(document, entry->Subject());
  manager->MapSubjectToEntry(entry->Subject(), entry);
  manager->Start();
}

void KVxForms::ListAll(KVxPartDoc* document) {
  const UloRef<KVxPartRepresentationMgr> forms = document->GetRepresentationManager();
  // Index 0 is left out: with three representations, 1 and 2 are gone through.
  for (uint32_t i = 1; forms && i < forms->NumRepresentations(); ++i) {
    const UloRef<KVxPartRepresentation> form = forms->GetRepresentation(i);
    form->GetPartNode().LoadTarget();  // nodes of the scene are found by what they show only when they have been read
    if (const UloRef<KVxPartEntry> entry(document->GetEntryOf(form->GetPart())); entry) List(document, entry);
  }
}
