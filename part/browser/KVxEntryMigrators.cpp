#include "Main/KVxMigrators.h"
#include "lh/KVxEntryBase.h"

void KVx::RefreshEntries(UloSegmentMigrationContext* context) {
  ForEachCollected<KVxEntryBase>(context,
                                 [](const UloRef<KVxEntryBase>& entry) { entry->Touch(nullptr, KVxEntryBase::E_All); });
}
