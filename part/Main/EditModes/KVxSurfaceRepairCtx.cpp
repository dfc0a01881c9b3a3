/*
 * Runs the repair mode of an import-file object and keeps the set of browser entries that are
 * locked meanwhile. Entries are added one by one, and UpdateLockedEntries then extends the set to
 * their descendants.
 */
#include "Main/EditModes/KVxSurfaceRepairCtx.h"

#include <vector>

#include "Main/ErrorGlyphVisibilityActive.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "lh/LHxContext.h"
#include "lh/LHxEntry.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxPart.h"

bool KVxSurfaceRepairCtx::Attach(const UloRef<QNxImportFileObjectCollector>& collector) {
  return AttachNode(collector);
}

UloRef<QNxImportFileObjectCollector> KVxSurfaceRepairCtx::GetIFOCollector() const {
  return UloRef<QNxImportFileObjectCollector>(GetNode());
}

// Relies on the node still being attached, since the collector is read from it.
void KVxSurfaceRepairCtx::OnDetach(const UloRef<QNxPart>& part) {
  GetIFOCollector()->ClearIsolateStatus();
  QNxBaseFeatUtil::SetRMMForAllBaseFeatures(part, true, true);
}

bool KVxSurfaceRepairCtx::IsMarked(const LHxEntry& entry) {
  GZxSceneDoc* document = ErrorGlyphVisibilityActive::IsActive() ? SVxDocUtil::DocumentOf(&entry) : nullptr;
  // No document, or one without a repair context, leaves a null pointer here, and the entry is not
  // marked.
  const auto* repair = dynamic_cast<KVxSurfaceRepairCtx*>(document ? document->GetSurfaceRepairCtx(false) : nullptr);
  return IsOn(repair) && repair->IsEntryContained(UloRef<LHxEntry>(&entry));
}

void KVxSurfaceRepairCtx::AddEntry(const UloRef<LHxEntry>& entry) {
  if (entry) locked_.insert(entry);
}

void KVxSurfaceRepairCtx::UpdateLockedEntries() {
  // Must come first, because the loop below calls each entry that it takes.
  std::erase_if(locked_, [](const UloRef<LHxEntry>& entry) { return !entry; });
  std::vector<UloRef<LHxEntry>> open(locked_.begin(), locked_.end());
  while (!open.empty()) {
    const UloRef<LHxEntry> entry = open.back();
    open.pop_back();
    for (const UloRef<LHxEntry>& child : entry->Children(LHxContext())) {
      // Only entries new to the set are followed. If A is locked and has the child B with the
      // child C, then B is added and visited, then C. An entry reached twice is not visited again,
      // so the loop ends.
      if (child && locked_.insert(child).second) open.push_back(child);
    }
  }
}
