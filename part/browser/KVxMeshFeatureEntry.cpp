/*
 * Gives mesh features, and the folder above them, their rows in the browser. The shared base works
 * out icon, tooltip and display, and calls on the concrete entry for the facet count and for what
 * a design view says. A mesh entry copies facet count and node id from its node when it is built,
 * while the folder adds up its children each time it is asked. After loading, entries of older
 * revisions are handed to segment migrators.
 */
#include "browser/KVxMeshFeatureEntry.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"

ULO_REGISTER(KVxMeshFeatureEntry)
ULO_REGISTER(KVxMeshFolderEntry)

uint32_t KVxMeshEntryBase::Icon(const LHxContext& context) const {
  if (StateFlagIsSet(kGrey)) return KVxEntryBase::Icon(context);
  const UloRef<QNxNode> node(Subject());
  bool shown = true;
  // Without an answer from a design view the node's own visibility decides; an entry that has no
  // node counts as shown.
  if (!IsShownByDesignView(context, shown)) shown = !node || node->IsVisible();
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !shown);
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
  // A mesh that is not loaded leaves facets_ and meshId_ as they are.
  if (!mesh.IsLoaded()) return;
  facets_ = mesh->GetFacetCount();
  meshId_ = mesh->GetNodeId();
}

// Its own design view, or else that of its folder.
bool KVxMeshFeatureEntry::IsShownByDesignView(const LHxContext& context, bool& shown) const {
  if (HasDesignViewOverride(context, shown)) return true;
  const Entries parents = Parents();
  for (const UloRef<LHxEntry>& parent : parents) {
    // The first folder among the parents settles the matter, even if it has no override; later
    // parents are not asked.
    if (const UloRef<KVxMeshFolderEntry> folder(parent); folder) return folder->HasDesignViewOverride(context, shown);
  }
  return false;
}

// What has changed in the store of meshes since the entry was stored is worked out when the part is there.
HWxResult KVxMeshFeatureEntry::PostRestore(uint16_t stored) {
  HWX_TRY(KVxMeshEntryBase::PostRestore(stored));
  UloSegment* core = Ulo::SegmentOf(Subject());
  // Revision 2 needs just this migrator. Revisions 0 and 1 go on to the one below, and from 3 on
  // neither is called.
  if (stored == 2) Ulo::LeaveToMigrator(L"KVxSyncMeshFeatureVisibilityAndSuppressionMigrator", core, Subject());
  if (stored >= 2) return {};
  UloSegmentMigrator* migrator = UloSegmentMigrator::Get(L"KVxMeshFeatureToXTxBodyManagerMigrator");
  auto* context =
      dynamic_cast<KVxMigrateKVxMeshFeatureEntryContext*>(Ulo::SegmentMigrationContextUloRef(core, migrator));
  // try_emplace keeps the entry first noted for a node, should another with the same subject
  // follow.
  if (context) context->entries.try_emplace(Subject(), this);
  return {};
}

uint32_t KVxMeshFolderEntry::CountFacets(const LHxContext& context) const {
  uint32_t facets = 0;
  for (const UloRef<LHxEntry>& child : Children(context)) {
    // Children that are not mesh entries add nothing.
    if (const UloRef<KVxMeshFeatureEntry> mesh(child); mesh) facets += mesh->GetFacetCount();
  }
  return facets;
}
