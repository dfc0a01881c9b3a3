/*
 * Offers stateless tests for folded entries in the browser, where a folded representation entry
 * and a folded part entry are one and the same.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxSheetMetalPartEntry.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxSheetMetalPartEntry final : public UloStaticInterfaceOf<IFxSheetMetalPartEntry> {
 public:
  KVxIFxSheetMetalPartEntry() : UloStaticInterfaceOf(HWxGuidForIFxSheetMetalPartEntry()) {}

  bool HasRepresentationEntries(const LHxEntry* entry) override;
  bool IsFoldedPartEntry(const LHxEntry* entry) override;
  bool IsFoldedRepresentationEntry(const LHxEntry* entry) override { return IsFoldedPartEntry(entry); }
};
