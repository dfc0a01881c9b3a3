/*
 * Enters mesh features and their bodies into the XTxBodyManager of the segment's database.
 * AddMeshFeatures registers each collected feature with its bodies, visibility and suppression,
 * and also gives its id to the browser entry that belongs to it. SyncMeshFeatures only writes
 * visibility and suppression again. Both set the same flag on the manager when they are done.
 */
#include "Main/Migrators/KVxMigrators.h"
#include "browser/features/KVxMeshFeatureEntry.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "tq/TQxMeshNodes.h"
#include "tq/TQxSceneTagMap.h"

namespace {

XTxBodyManager* BodyManagerOf(const UloSegmentMigrationContext* context) {
  return context ? XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(context->Segment()), true) : nullptr;
}

void SyncState(XTxBodyManager& bodies, const UloRef<QNxMeshFeature>& mesh) {
  bodies.SetMeshFeatureVisible(mesh->GetNodeId(), mesh->IsVisible());
  bodies.SetMeshFeatureSuppressed(mesh->GetNodeId(), mesh->IsDirectlySuppressed());
}

// True when the mesh has bodies.
bool Add(XTxBodyManager& bodies, const UloRef<QNxMeshFeature>& mesh) {
  // The feature is entered even if it has no scene node or no bodies; the return value tells only
  // about bodies.
  bodies.AddMeshFeature(mesh->GetNodeId());
  bool added = false;
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshFeatureNode>(mesh);
  for (const UloRef<TQxSceneNode>& child : node ? node->GetChildren() : std::vector<UloRef<TQxSceneNode>>()) {
    const UloRef<TQxMeshBodyNode> piece(child);
    const UloRef<QNxMeshBody> body = piece ? piece->GetMeshBody() : nullptr;
    // Children that are not mesh body nodes, or that have no body, are passed over.
    if (!body) continue;
    bodies.AddMeshBody(mesh->GetNodeId(), body->GetNodeId(), piece->GetBoundingBox());
    added = true;
  }
  SyncState(bodies, mesh);
  return added;
}

}  // namespace

void KVx::AddMeshFeatures(UloSegmentMigrationContext* context) {
  XTxBodyManager* bodies = BodyManagerOf(context);
  // For a null context or one of another class this is null. ForEachCollected then never calls the
  // lambda, which can therefore use `known` without a test.
  auto* known = dynamic_cast<KVxMigrateKVxMeshFeatureEntryContext*>(context);
  bool added = false;
  ForEachCollected<QNxMeshFeature>(known, [&](const UloRef<QNxMeshFeature>& mesh) {
    const auto found = known->entries.find(mesh);
    // The browser entry gets its id even when there is no body manager.
    if (found != known->entries.end() && found->second) found->second->SetMeshFeatureId(mesh->GetNodeId());
    if (bodies && Add(*bodies, mesh)) added = true;
  });
  if (!bodies) return;
  bodies->SetFlag(XTxBodyManager::kMeshesAdded);
  // The GUID is renewed only if at least one body was added; features without bodies just lead to
  // the flag above.
  UFRxComponent* component = added ? UFRx::ComponentOf(bodies) : nullptr;
  if (component) component->RevLocalGuid(UFRxNotificationField::kMeshBodies);
}

void KVx::SyncMeshFeatures(UloSegmentMigrationContext* context) {
  XTxBodyManager* bodies = BodyManagerOf(context);
  if (!bodies) return;
  ForEachCollected<QNxMeshFeature>(context, [&](const UloRef<QNxMeshFeature>& mesh) { SyncState(*bodies, mesh); });
  bodies->SetFlag(XTxBodyManager::kMeshesAdded);
}
