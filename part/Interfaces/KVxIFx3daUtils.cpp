/*
 * Answers questions about annotation entries of the browser, their folders and the representations
 * of a part document. The entry tests convert the object to the entry class they need and read one
 * state flag. Folder lookups are passed on to KVx3daFolderEntry, and the representation lookups go
 * through the manager of the part document.
 */
#include "Interfaces/KVxIFx3daUtils.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/imported/KVx3daEntry.h"
#include "browser/imported/KVx3daFolderEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/SVxDocUtil.h"

namespace {

// False for null and for an object that is no annotation entry, so callers needn't check the type
// first.
bool IsFlagOn(const UloRef<UloIDed>& object, KVx3daEntry::EFlag flag) {
  const UloRef<KVx3daEntry> entry(object);
  return entry && entry->IsFlagOn(flag);
}

// Null for a document that is not a part, which both representation lookups below accept.
UloRef<KVxPartRepresentationMgr> RepresentationsOf(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  return part ? part->GetRepresentationManager() : nullptr;
}

}  // namespace

bool KVxIFx3daUtils::IsAnnotationEntry(const Object& entry) { return !!UloRef<KVx3daEntry>(entry); }
// The only negated test: an object that is no annotation entry counts as shown, while the other
// flag tests answer false for it.
bool KVxIFx3daUtils::IsShown(const Object& entry) { return !IsFlagOn(entry, KVx3daEntry::E_Hidden); }
bool KVxIFx3daUtils::IsSuppressed(const Object& entry) { return IsFlagOn(entry, KVx3daEntry::E_Suppressed); }
bool KVxIFx3daUtils::IsRolledOut(const Object& entry) { return IsFlagOn(entry, KVx3daEntry::E_RolledOut); }
bool KVxIFx3daUtils::HasWarning(const Object& entry) { return IsFlagOn(entry, KVx3daEntry::E_Warning); }
bool KVxIFx3daUtils::HasError(const Object& entry) { return IsFlagOn(entry, KVx3daEntry::E_Error); }
bool KVxIFx3daUtils::IsToleranceFeature(const Object& entry) {
  return IsFlagOn(entry, KVx3daEntry::E_ToleranceFeature);
}

bool KVxIFx3daUtils::IsAnnotationFolder(const Object& entry) { return !!UloRef<KVx3daFolderEntry>(entry); }
UloRef<LHxEntry> KVxIFx3daUtils::GetFolderEntry(GZxSceneDoc* document, EFolderType type) {
  return KVx3daFolderEntry::GetFolderEntry(document, type);
}
UloRef<LHxEntry> KVxIFx3daUtils::FindFolderEntry(GZxSceneDoc* document, EFolderType type) {
  return KVx3daFolderEntry::FindFolderEntry(document, type, {});
}
// Takes the document from the component and hands the component on, where the overload above
// passes an empty one.
UloRef<LHxEntry> KVxIFx3daUtils::FindFolderEntry(const UloRef<QNxComponent>& component, EFolderType type) {
  return KVx3daFolderEntry::FindFolderEntry(SVxDocUtil::DocumentOf(component), type, component);
}

uint32_t KVxIFx3daUtils::GetRepresentationIndex(GZxSceneDoc* document, const UloRef<GZxDesignView>& view) {
  const UloRef<KVxPartRepresentationMgr> all = RepresentationsOf(document);
  // The null test sits in the loop condition, so without a manager the loop body never runs.
  for (uint32_t i = 0; all && i < all->NumRepresentations(); ++i) {
    const UloRef<KVxPartRepresentation> one = all->GetRepresentation(i);
    const UloRef<GZxDesignViewManager> views = one ? one->GetDesignViewMgr() : nullptr;
    if (views && std::ranges::count(views->GetDesignViews(), view) > 0) return i;
  }
  // 0 is also the index of the first representation, so the result alone doesn't tell whether the
  // view was found.
  return 0;
}
UloRef<QNxPart> KVxIFx3daUtils::GetRepresentationPart(GZxSceneDoc* document, uint32_t index) {
  const UloRef<KVxPartRepresentationMgr> all = RepresentationsOf(document);
  return all ? all->GetPartFromUZQIndex(index) : nullptr;
}
