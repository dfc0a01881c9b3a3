/*
 * Switches the model browser between two shapes: the part entry itself as root, or a document
 * entry as root with the part entry below it. Demoting and promoting reverse each other, and both
 * carry along the entries that belong to the document rather than to one representation. Both go
 * through SetBrowserTop, so that the arrangement, the browser manager and a filled rootPartEntry_
 * agree on the root.
 */
#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartDocEntry.h"
#include "lh/LHxArrangement.h"
#include "lh/YLxEntries.h"
#include "qn/part/QNxPart.h"

namespace {

// Whether an entry belongs to the document, not to one representation of its part.
bool IsOfDocument(const UloRef<LHxEntry>& entry) {
  return UloRef<YLxATFolderEntry>(entry) || UloRef<YLxOleLinkEmbedFolderEntry>(entry) ||
         UloRef<YLxConstructionFolderEntry>(entry) || UloRef<KVxDeselTableEntry>(entry);
}

void Move(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& from, const UloRef<LHxEntry>& to,
          const UloRef<LHxEntry>& anchor) {
  from->RemoveChild(child);
  to->AddChild(child, anchor, true);
}

}  // namespace

void KVxPartDoc::SetBrowserTop(const UloRef<KVxPartEntry>& entry) {
  const UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
  arrangement->SetRootEntry(entry);
  GetBrowserMgr()->DefaultArrangement(arrangement);
  // An empty rootPartEntry_ stays empty; one that FinishNewPart has filled follows the new root.
  if (rootPartEntry_.Get()) rootPartEntry_.Set(entry);
}

bool KVxPartDoc::DemotePartEntry() {
  const UloRef<KVxPartEntry> partEntry(KVx::RootEntry(this));
  if (!partEntry || !partEntry->Part()) return false;
  // Collected before anything is moved, so the loop below does not walk a list that Move is
  // changing.
  const KVx::Entries children = KVx::Children(this, partEntry);
  const UloRef<KVxPartDocEntry> top(
      Ulo::New<KVxPartDocEntry>(Ulo::SegmentOf(partEntry), GetDefaultArrangement(), partEntry->Part()));
  SetBrowserTop(top);
  top->AddChild(partEntry, {}, true);
  top->RefreshIcon();
  partEntry->SetFoldedRep(true);
  partEntry->SetIconSwitch();
  partEntry->RefreshIcon();
  for (const UloRef<LHxEntry>& child : children) {
    // With a table entry and a feature below the part, the table moves up to the document entry
    // and the feature stays where it is.
    if (IsOfDocument(child)) Move(child, partEntry, top, partEntry);
  }
  // Rows of flat patterns that had lost their place
  const UloRef<KVxPartRepresentationMgr> forms = GetRepresentationManager();
  // Without a representation manager the loop does not run; entries that still have a parent are
  // left alone.
  for (uint32_t i = 0; forms && i < forms->NumRepresentations(); ++i) {
    const UloRef<LHxEntry> entry = GetEntryOf(forms->GetRepresentation(i)->GetPart());
    if (entry && entry->Parents().empty()) top->AddChild(entry);
  }
  PartDocExtra()->UpdateViewsWithIdentifiedBrowserEntry(this, nullptr);
  return true;
}

bool KVxPartDoc::PromotePartEntry() {
  const UloRef<KVxPartDocEntry> top(KVx::RootEntry(this));
  const KVx::Entries children = KVx::Children(this, top);
  const UloRef<KVxPartEntry> partEntry = KVx::FirstOf<KVxPartEntry>(children);
  if (!partEntry) return false;
  top->RemoveChild(partEntry);
  SetBrowserTop(partEntry);
  partEntry->SetFoldedRep(false);
  partEntry->SetIconSwitch();
  partEntry->RefreshIcon();
  const UloRef<KVxFolderEntry> folder = KVx::FirstOf<KVxFolderEntry>(KVx::Children(this, partEntry));
  if (!folder) return false;
  for (const UloRef<LHxEntry>& child : children) {
    if (IsOfDocument(child)) Move(child, top, partEntry, folder);
  }
  // Must come after the loop, since Move still takes children out of this entry.
  Ulo::Delete(top);
  GetDefaultArrangement()->SetFullRebuild();
  return true;
}

bool KVxPartDoc::PromoteDeselTableEntry() {
  const UloRef<KVxPartDocEntry> top(KVx::RootEntry(this));
  for (const UloRef<LHxEntry>& child : KVx::Children(this, top)) {
    const UloRef<KVxPartEntry> partEntry(child);
    for (const UloRef<LHxEntry>& entry : KVx::Children(this, partEntry)) {
      if (!UloRef<KVxDeselTableEntry>(entry)) continue;
      // Only the first table entry found is moved; returning at once keeps the loops from going on
      // over children that have just changed.
      Move(entry, partEntry, top, partEntry);
      return true;
    }
  }
  return false;
}

void KVxPartDoc::ExpandPartRepEntry(const UloRef<QNxPart>& part) { PartDocExtra()->ExpandPartRepEntry(this, part); }
