/*
 * Recognizes the folded sheet metal part in the browser: a part document entry has representation
 * entries when it has exactly two children and the first is folded.
 */
#include "Interfaces/KVxIFxSheetMetalPartEntry.h"

#include "browser/model/KVxBodyView.h"
#include "browser/model/KVxPartDocEntry.h"

bool KVxIFxSheetMetalPartEntry::HasRepresentationEntries(const LHxEntry* entry) {
  if (!dynamic_cast<const KVxPartDocEntry*>(entry)) return false;
  const LHxEntry::Entries& parts = KVx::GetEntryChildren(entry);
  return parts.size() == 2 && IsFoldedPartEntry(parts.front().Get());
}

bool KVxIFxSheetMetalPartEntry::IsFoldedPartEntry(const LHxEntry* entry) {
  auto* part = dynamic_cast<const KVxPartEntry*>(entry);
  return part && part->IsFolded();
}
