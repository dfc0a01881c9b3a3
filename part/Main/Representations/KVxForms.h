#pragma once

#include "ulo/UloRef.h"

class KVxEntryManager;
class KVxPartDoc;
class KVxPartEntry;
class KVxPartRepresentation;

// The forms in which a document has its part, shown or not.
namespace KVxForms {
// The one that an object belongs to; null for what belongs to none.
UloRef<KVxPartRepresentation> Of(KVxPartDoc* document, const UloRefBase& object);
// The manager that knows an object's row; that of the document for what belongs to no form.
UloRef<KVxEntryManager> EntryManagerOf(KVxPartDoc* document, const UloRefBase& object);

// From here on what is made on a form has rows below that of the form.
void List(KVxPartDoc* document, const UloRef<KVxPartEntry>& entry);
void ListAll(KVxPartDoc* document);  // that was opened
}  // namespace KVxForms
