/*
 * Rebuilds the browser when the first item enters a folder or an item is deleted, so that the
 * folder's row can appear or vanish.
 */
#include "browser/model/KVxFolderItemEntry.h"

#include "browser/model/KVxBodyView.h"
#include "gz/SVxDocUtil.h"

KVxFolderItemEntry::KVxFolderItemEntry(const UloRef<LHxEntry>& folder, const UloRef<UloIDed>& subject,
                                       const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(folder, subject, anchor, before) {
  // The base constructor has already added this entry, so 1 means that the folder was empty
  // before.
  if (KVx::GetEntryChildren(folder).size() == 1) KVx::RebuildBrowser(SVxDocUtil::DocumentOf(folder));
}

void KVxFolderItemEntry::OnDelete() {
  KVx::RebuildBrowser(SVxDocUtil::DocumentOf(this));
  KVxEntryBase::OnDelete();
}
