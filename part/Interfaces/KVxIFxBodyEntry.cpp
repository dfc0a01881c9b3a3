/*
 * Tells what kind of body or mesh entry a browser entry is and reads its id. The single-entry
 * queries rest on a dynamic cast and, where needed, a state flag of the entry found. Only the
 * search for mesh features walks the browser tree, starting from the root of the part document.
 */
#include "Interfaces/KVxIFxBodyEntry.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/features/KVxMeshFeatureEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxBodyView.h"

namespace {

// A null entry gives null, so the queries below accept null and answer with false, 0 or kNoMesh.
template <class Entry>
const Entry* As(const LHxEntry* entry) {
  return dynamic_cast<const Entry*>(entry);
}

// Searches depth first, the entry itself before its children, and stops at the first mesh feature.
bool HoldsMesh(const UloRef<LHxEntry>& entry) {
  const LHxEntry::Entries& below = KVx::GetEntryChildren(entry);
  return UloRef<KVxMeshFeatureEntry>(entry) || std::any_of(below.begin(), below.end(), HoldsMesh);
}

}  // namespace

bool KVxIFxBodyEntry::IsBodyEntry(const LHxEntry* entry) { return As<KVxBodyEntry>(entry); }
uint32_t KVxIFxBodyEntry::GetBodyId(const LHxEntry* entry) {
  auto* body = As<KVxBodyEntry>(entry);
  return body ? body->BodyKey() : 0;
}
bool KVxIFxBodyEntry::IsSurfaceBodyEntry(const LHxEntry* entry) {
  auto* body = As<KVxBodyEntry>(entry);
  // The flag is tested for absence, so the cast must be checked as well; otherwise entries of
  // other kinds would pass as surfaces.
  return body && !body->StateFlagIsSet(KVxBodyEntry::E_Solid);
}
bool KVxIFxBodyEntry::HasNoCheckMark(const LHxEntry* entry) {
  auto* body = As<KVxBodyEntry>(entry);
  return body && !body->StateFlagIsSet(KVxBodyEntry::E_GoodBody);
}
bool KVxIFxBodyEntry::IsBodyFolderEntry(const LHxEntry* entry) { return As<KVxBodyFolderEntry>(entry); }
bool KVxIFxBodyEntry::IsSurfaceBodyFolder(const LHxEntry* entry) {
  auto* folder = As<KVxBodyFolderEntry>(entry);
  return folder && folder->StateFlagIsSet(KVxBodyFolderEntry::E_Surfaces);
}

bool KVxIFxBodyEntry::IsMeshFeatureEntry(const LHxEntry* entry) { return As<KVxMeshFeatureEntry>(entry); }
bool KVxIFxBodyEntry::IsMeshFolderEntry(const LHxEntry* entry) { return As<KVxMeshFolderEntry>(entry); }
int32_t KVxIFxBodyEntry::GetMeshFeatureId(const LHxEntry* entry) {
  auto* mesh = As<KVxMeshFeatureEntry>(entry);
  if (!mesh) return kNoMesh;
  // Entries of older documents learn it when the meshes are read.
  if (mesh->GetMeshFeatureId() == KVxMeshFeatureEntry::kUnknownId) mesh->Subject().LoadTarget();
  // Read again rather than kept from the test above, because loading the target may have set it.
  return static_cast<int32_t>(mesh->GetMeshFeatureId());
}
bool KVxIFxBodyEntry::HasMeshFeatureEntries(const UloRef<UloIDed>& object) {
  KVxPartDoc* document = KVxPartDoc::Of(object);
  return document && HoldsMesh(document->GetBrowserRoot());
}
