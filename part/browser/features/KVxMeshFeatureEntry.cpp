/*
 * Gives the rows of meshes and their folders an icon, a tooltip and their visibility, and brings
 * entries of earlier revisions up to date. The shared base asks CountFacets for the number in the
 * tooltip: a mesh answers with its stored count, a folder with a sum over its children. On
 * restoring, the base does its part before the mesh entry looks at the stored revision.
 */
#include "browser/features/KVxMeshFeatureEntry.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"

ULO_REGISTER(KVxMeshFeatureEntry)
ULO_REGISTER(KVxMeshFolderEntry)

uint32_t KVxMeshEntryBase::Icon(const LHxContext& context) const {
  // A grey row leaves the icon to the base class; otherwise a hidden mesh gets the other variant
  // of its icon.
  if (StateFlagIsSet(kGrey)) return KVxEntryBase::Icon(context);
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !IsShown(context));
}

std::wstring KVxMeshEntryBase::IconTooltip(const LHxContext& context) const {
  return HWxUtil::LoadHWxMessage(0x604B5F67) + HWx::FormatString16(L"%d", CountFacets(context));
}

bool KVxMeshEntryBase::ShouldDisplay(const LHxContext& context) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  return !(document && document->Is3DPrintDoc()) && KVxEntryBase::ShouldDisplay(context);
}

HWxResult KVxMeshEntryBase::PostRestore(uint16_t stored) {
  HWX_TRY(PostRestoreBase<KVxEntryBase>());
  // The facts of these entries say that they observe neither, so an observation that came with
  // revision 0 is ended here.
  if (stored == 0) StopObservingEntry();
  return {};
}

KVxMeshFeatureEntry::KVxMeshFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxMeshFeature>& mesh)
    : KVxEntryFrame(arrangement, mesh) {
  Begin(mesh);
}

KVxMeshFeatureEntry::KVxMeshFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxMeshFeature>& mesh,
                                         const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, mesh, anchor, before) {
  Begin(mesh);
}

void KVxMeshFeatureEntry::Begin(const UloRef<QNxMeshFeature>& mesh) {
  // A mesh that is not loaded is not read just for these two values.
  if (!mesh.IsLoaded()) return;
  facets_ = mesh->GetFacetCount();
  meshId_ = mesh->GetNodeId();
}

// Whether the mesh is shown. What a design view says of the folder holds for a mesh that it says nothing of.
bool KVxMeshFeatureEntry::IsShown(const LHxContext& context) const {
  bool shown = true;
  if (!HasDesignViewOverride(context, shown)) {
    const auto folder = KVx::FirstOf<KVxMeshFolderEntry>(Parents());
    if (folder && folder->HasDesignViewOverride(context, shown)) return shown;
  }
  return KVxEntryFrame::IsShown(context);
}

// Works out, when the part is there, what has changed in the store of meshes since the entry was stored.
HWxResult KVxMeshFeatureEntry::PostRestore(uint16_t stored) {
  HWX_TRY(KVxMeshEntryBase::PostRestore(stored));
  UloSegment* core = Ulo::SegmentOf(Subject());
  // Revision 2 goes to the migrator for visibility and suppression. Revisions 0 and 1 have no mesh
  // id and are noted in the context below, if there is one. Later revisions need nothing.
  if (stored == 2) Ulo::LeaveToMigrator(L"KVxSyncMeshFeatureVisibilityAndSuppressionMigrator", core, Subject());
  if (stored >= 2) return {};
  UloSegmentMigrator* migrator = UloSegmentMigrator::Get(L"KVxMeshFeatureToXTxBodyManagerMigrator");
  auto* context =
      dynamic_cast<KVxMigrateKVxMeshFeatureEntryContext*>(Ulo::SegmentMigrationContextUloRef(core, migrator));
  if (context) context->entries.try_emplace(Subject(), this);
  return {};
}

uint32_t KVxMeshFolderEntry::CountFacets(const LHxContext& context) const {
  uint32_t facets = 0;
  for (const UloRef<LHxEntry>& child : Children(context)) {
    // Children that are not meshes add nothing: meshes of 120 and 80 facets give 200.
    if (const UloRef<KVxMeshFeatureEntry> mesh(child); mesh) facets += mesh->GetFacetCount();
  }
  return facets;
}
