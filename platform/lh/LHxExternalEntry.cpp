/*
 * Answers whether an outside program's entry of a given name already stands directly at the top of
 * an arrangement or directly below a parent, by one scan that both lookups share; a null place
 * gives false.
 */
#include "lh/LHxExternalEntry.h"

#include <algorithm>

#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "ulo/UloStream.h"

ULO_REGISTER(LHxExternalEntry)

namespace {
bool HasNamed(const LHxEntry::Entries& entries, const std::wstring& name) {
  return std::any_of(entries.begin(), entries.end(), [&name](const UloRef<LHxEntry>& entry) {
    // Converting gives null for an entry of another kind, so such a row never matches, even if it
    // shows the same text.
    const UloRef<LHxExternalEntry> external(entry);
    return external && external->Name() == name;
  });
}
}  // namespace

bool LHxExternalEntry::PathExists(const std::wstring& name, const UloRef<LHxArrangement>& arrangement) {
  return arrangement && HasNamed(arrangement->TopEntries(), name);
}

bool LHxExternalEntry::PathExists(const std::wstring& name, const UloRef<LHxEntry>& parent) {
  return parent && HasNamed(parent->Children(LHxContext()), name);
}
