#pragma once

#include <unordered_set>

#include "Main/EditModes/KVxRollbackEditCtx.h"

class LHxEntry;

// Repairing the surfaces of an import-file object. Browser entries are locked meanwhile.
class KVxSurfaceRepairCtx final : public KVxRollbackEditCtx {
 public:
  explicit KVxSurfaceRepairCtx(GZxSceneDoc* document)
      : KVxRollbackEditCtx(document, KVxSVxClientContext::E_SurfaceRepair) {}

  bool Attach(const UloRef<QNxImportFileObjectCollector>& collector);
  UloRef<QNxImportFileObjectCollector> GetIFOCollector() const override;

  void AddEntry(const UloRef<LHxEntry>& entry);
  bool IsEntryContained(const UloRef<LHxEntry>& entry) const { return locked_.contains(entry); }
  // The browser marks the entry as one of those that its document repairs now.
  static bool IsMarked(const LHxEntry& entry);
  void ClearEntries() { locked_.clear(); }
  // Locks all that is below the entries now, and forgets those that are gone.
  void UpdateLockedEntries();

  // Tells the client's commands that the object has just been brought in.
  void SetNewIFOCreating(bool creating) { newIFOCreating_ = creating; }
  bool IsNewIFOCreating() const { return newIFOCreating_; }

 private:
  void OnDetach(const UloRef<QNxPart>& part) override;

  std::unordered_set<UloRef<LHxEntry>> locked_;
  bool newIFOCreating_ = false;
};
