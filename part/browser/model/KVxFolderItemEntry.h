#pragma once

#include "lh/KVxEntryBase.h"

// Stands in a folder that has a row only while there is something in it.
class KVxFolderItemEntry : public KVxEntryBase {
 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxFolderItemEntry() = default;
  KVxFolderItemEntry(const UloRef<LHxEntry>& folder, const UloRef<UloIDed>& subject, const UloRef<LHxEntry>& anchor,
                     bool before);
  void OnDelete() override;
};
