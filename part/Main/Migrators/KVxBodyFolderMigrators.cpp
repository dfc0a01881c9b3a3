/*
 * Ties the surface and solid folders of the browser to body folder nodes, in three migration
 * steps. One leaves the setting up to KVxInit, one makes new nodes and attaches them where neither
 * entry has a subject yet, and one looks for existing nodes in the fragment before it makes any.
 * The entries are sought below the browser root or, in a flat pattern document, below the folded
 * part. Surfaces are attached before solids, because each folder is listed with the one before it
 * as its predecessor.
 */
#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Migrators/KVxMigrators.h"
#include "browser/features/KVxClientFeatureEntry.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/imported/KVxDerivedAssemblyEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxContext.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/part/QNxPart.h"

namespace {

// The nodes of both folders, or their entries
template <class T>
struct Both {
  // The pair counts as found only when both are there, so one folder alone is treated like none.
  // The functions below fill it by position, so surfaces must stay first.
  UloRef<T> surfaces, solids;
  explicit operator bool() const { return surfaces && solids; }
};
using FolderEntries = Both<KVxBodyFolderEntry>;
using Folders = Both<QNxBodyFolder>;

// The entry that has the folders below it. Flat patterns have none.
UloRef<LHxEntry> FindParent(KVxPartDoc* document) {
  const UloRef<LHxEntry> root = document->GetBrowserRoot();
  if (!document->IsFlatPatternDocument()) return root;
  const auto folded = KVx::FirstOf<KVxPartEntry>(KVx::Children(document, root), &KVxPartEntry::IsFolded);
  // Without a folded part entry the root serves here too, so the result is null only if the root
  // is.
  return folded ? UloRef<LHxEntry>(folded) : root;
}

FolderEntries FindBodyFolderEntries(KVxPartDoc* document, const UloRef<LHxEntry>& parent) {
  const KVx::Entries children = KVx::Children(document, parent);
  auto find = [&children](uint32_t kind) {
    return KVx::FirstOf<KVxBodyFolderEntry>(
        children, [kind](const KVxBodyFolderEntry& entry) { return entry.StateFlagIsSet(kind); });
  };
  return {find(KVxBodyFolderEntry::E_Surfaces), find(KVxBodyFolderEntry::E_Solids)};
}

UloRef<QNxBrowserFolder> FindOrigin(const UloRef<QNxPart>& part) {
  QNxNodes nodes;
  if (part) QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetFragment(), nodes);
  for (const UloRef<QNxNode>& node : nodes) {
    // The first top-level node that is a browser folder is taken, whatever its name; the order of
    // the nodes decides.
    if (const UloRef<QNxBrowserFolder> folder(node); folder) return folder;
  }
  return {};
}

bool IsBodyFolderNode(const UloRef<QNxNode>& node) { return !!UloRef<QNxBodyFolder>(node); }

Folders FindOrCreateBodyFolders(const UloRef<QNxFragment>& fragment) {
  QNxNodes nodes;
  fragment->SearchForNodes(&IsBodyFolderNode, nodes);
  auto find = [&](int type) {
    for (const UloRef<QNxNode>& node : nodes) {
      // The search lets only body folders through, so the cast cannot give null and the type can
      // be read at once.
      if (const UloRef<QNxBodyFolder> folder(node); folder->GetType() == type) return folder;
    }
    // Reached separately for each type: if the fragment has a surface folder but no solid one, the
    // first is reused and only the second is made.
    return QNx::Make<QNxBodyFolder>(fragment, type);
  };
  return {find(OWx::eSurface), find(OWx::eSolid)};
}

void AttachBodyFolder(KVxEntryManager* manager, const UloRef<KVxBodyFolderEntry>& entry,
                      const UloRef<QNxBodyFolder>& folder, const UloRef<QNxNode>& previous) {
  manager->ChangeSubject(entry, folder);
  KVxInit::ListBodyFolder(folder, previous);
}

void AttachBodyFolders(KVxEntryManager* manager, const FolderEntries& entries, const Folders& folders,
                       const UloRef<QNxNode>& origin) {
  AttachBodyFolder(manager, entries.surfaces, folders.surfaces, origin);
  // The surface folder is the predecessor here, so it has to be listed by the call above first.
  AttachBodyFolder(manager, entries.solids, folders.solids, folders.surfaces);
}

bool IsTouchableEntry(const UloRef<LHxEntry>& entry) {
  return UloRef<KVxFeatureEntry>(entry) || UloRef<KVxDerivedPartEntry>(entry) ||
         UloRef<KVxDerivedAssemblyEntry>(entry) || UloRef<KVxDerivedOccurrenceDataEntry>(entry);
}

// Features and what was derived, those below first
void TouchEntryTree(const UloRef<KVxEntryBase>& entry, KVxEntryManager* manager) {
  // Another kind of entry, or null, ends the descent, so a feature entry below it is not reached
  // from here.
  if (!IsTouchableEntry(entry)) return;
  const LHxEntry::Entries children = entry->Children(LHxContext());
  for (const UloRef<LHxEntry>& child : children) TouchEntryTree(UloRef<KVxEntryBase>(child), manager);
  entry->Touch(manager, KVxEntryBase::E_All);
}

// A flange groups features; the first one shows its bodies.
void TouchFlange(const UloRef<KVxEntryBase>& entry, KVxEntryManager* manager) {
  const UloRef<QNxBrowserCollector> flange(entry->Subject());
  // The test for an empty list also protects the call of front() below.
  if (!flange || flange->GetChildren().empty()) return;
  const UloRef<KVxEntryBase> first(manager->FindBrowserEntry(flange->GetChildren().front()));
  if (UloRef<KVxFeatureEntry>(first)) first->Touch(manager, KVxEntryBase::E_All);
}

void Refresh(const UloRef<KVxEntryBase>& entry, KVxEntryManager* manager) {
  // Tested first: such an entry is touched alone, without a walk through its children, even if it
  // would also pass one of the later tests.
  if (UloRef<KVxClientFeatureEntry>(entry)) {
    entry->Touch(manager, KVxEntryBase::E_All);
  } else if (KVx::IsOf(entry, "DYxBaseFlangeEntry")) {
    TouchFlange(entry, manager);
  } else {
    TouchEntryTree(entry, manager);
  }
}

}  // namespace

void KVx::AddBodyFolderEntries(UloSegmentMigrationContext* context) {
  if (KVxPartDoc* document = DocumentOf(context)) KVxInit::InitializeBodyFolders(document, false);
}

void KVx::AddBodyFolders(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  KVxEntryManager* manager = document ? document->GetEntryManager().Get() : nullptr;
  // A missing document or manager ends up as a null parent, so the one test below covers all
  // three.
  const UloRef<LHxEntry> parent = manager ? FindParent(document) : nullptr;
  if (!parent) return;
  if (const UloRef<QNxBrowserFolder> origin = FindOrigin(document->GetPart()); origin) {
    const UloRef<QNxFragment> fragment = origin->GetFragment();
    // The nodes are made before the entries are looked at and exist even when nothing is attached
    // to them. MapBodyFolders searches for nodes of this kind before it makes its own.
    const Folders folders{QNx::Make<QNxBodyFolder>(fragment, OWx::eSurface),
                          QNx::Make<QNxBodyFolder>(fragment, OWx::eSolid)};
    const FolderEntries entries = FindBodyFolderEntries(document, parent);
    // One entry that already has a subject is enough to leave both as they are.
    if (entries && !entries.surfaces->Subject() && !entries.solids->Subject()) {
      AttachBodyFolders(manager, entries, folders, origin);
    }
  }
  // Also runs when there was no origin folder or nothing was attached.
  for (const UloRef<LHxEntry>& child : Children(document, parent)) Refresh(UloRef<KVxEntryBase>(child), manager);
  if (const UloRef<KVxPartEntry> part(parent); part) part->TouchPartIcon(manager, KVxEntryBase::E_All, nullptr);
}

void KVx::MapBodyFolders(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  const UloRef<QNxPart> part = document ? document->GetPart() : nullptr;
  if (!part) return;
  const FolderEntries entries = FindBodyFolderEntries(document, FindParent(document));
  if (!entries) return;
  // Only when both subjects are body folders is there nothing to do; if just one is, both entries
  // are attached again.
  if (UloRef<QNxBodyFolder>(entries.surfaces->Subject()) && UloRef<QNxBodyFolder>(entries.solids->Subject())) return;
  const Folders folders = FindOrCreateBodyFolders(part->GetFragment());
  KVxEntryManager* manager = document->GetEntryManager().Get();
  const UloRef<QNxBrowserFolder> origin = FindOrigin(part);
  // The surface folder needs the origin as its predecessor, and the manager is what changes the
  // subject of an entry.
  if (origin && manager && part->FindAttribute<QNxBrowserInfoAttribute>()) {
    AttachBodyFolders(manager, entries, folders, origin);
  }
}
