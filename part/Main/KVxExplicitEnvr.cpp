#include "Main/KVxBrowserSearch.h"
#include "Main/KVxPartDoc.h"
#include "lh/YLxEntries.h"

bool KVxPartDoc::IsExplicitEnvrInited() { return oyScene_.DoesSegmentExist(); }

bool KVxPartDoc::IsCEDataAvailable() {
  return !KVx::FirstOf<YLxConstructionFolderEntry>(KVx::Children(this, KVx::RootEntry(this))).IsNull();
}
