#pragma once

#include "ulo/UloSegmentMigrator.h"

class KVxPartDoc;
class QNxPart;

// The migrations of stored segments that this module carries out.
namespace KVx {

// Registers the migrations by name, as long as the module is loaded.
void MakeMigrators();
void EndMigrators();

KVxPartDoc* DocumentOf(const UloSegmentMigrationContext* context);  // null without one

// Calls `migrate` for each object of a class that was collected; it may add further ones.
template <class T, class Migrate>
void ForEachCollected(UloSegmentMigrationContext* context, Migrate migrate) {
  auto* collected = dynamic_cast<UloSegmentMigrationContextUloRef*>(context);
  for (size_t i = 0; collected && i < collected->Objects(); ++i) {
    if (const UloRef<T> object{collected->Object(i)}; object) migrate(object);
  }
}

void CleanBehindNodes(UloSegmentMigrationContext* context);
void CleanBehindNodes(const UloRef<QNxPart>& part);  // nothing of it waits for an update any more

// Parts that were saved before there were representations, and before later changes of these
void AddRepresentationMgr(UloSegmentMigrationContext* context);
void AddOrientationMgr(UloSegmentMigrationContext* context);
void DemotePartEntry(UloSegmentMigrationContext* context);
void PromoteMemberTable(UloSegmentMigrationContext* context);
void AddFoldedRepresentation(UloSegmentMigrationContext* context);
void InitOrientations(UloSegmentMigrationContext* context);
void ObserveExtents(UloSegmentMigrationContext* context);
void MigrateMassProps(UloSegmentMigrationContext* context);

// Document properties that repeat what the part is made of and looks like
void UpdateMaterialName(UloSegmentMigrationContext* context);
void AddAppearance(UloSegmentMigrationContext* context);
void AddMaterialId(UloSegmentMigrationContext* context);

// Objects that earlier versions did not have yet
void AddBodyFolderEntries(UloSegmentMigrationContext* context);
void AddBodyFolders(UloSegmentMigrationContext* context);
void MapBodyFolders(UloSegmentMigrationContext* context);
void AddAnnotationEntries(UloSegmentMigrationContext* context);
void AddConstructionGroups(UloSegmentMigrationContext* context);
void AddDesignViews(UloSegmentMigrationContext* context);
void AddTaperDimensions(UloSegmentMigrationContext* context);
void AddMemberNames(UloSegmentMigrationContext* context);
void FindOriginFeatures(UloSegmentMigrationContext* context);
void FindSketchConstraints(UloSegmentMigrationContext* context);
void FindAnnotationLabels(UloSegmentMigrationContext* context);
void RefreshEntries(UloSegmentMigrationContext* context);
void DropTableEntries(UloSegmentMigrationContext* context);
void ListTableRows(UloSegmentMigrationContext* context);

// Data about meshes in the store of bodies
void AddMeshFeatures(UloSegmentMigrationContext* context);
void SyncMeshFeatures(UloSegmentMigrationContext* context);

}  // namespace KVx
