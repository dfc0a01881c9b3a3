#pragma once

class KVxPartDoc;
class UloSegmentMigrationContext;

// The migrations of stored segments that this module carries out.
namespace KVx {

// They are registered by name as long as the module is loaded.
void MakeMigrators();
void EndMigrators();

KVxPartDoc* DocumentOf(const UloSegmentMigrationContext* context);  // null without one
void CleanBehindNodes(UloSegmentMigrationContext* context);

// Parts that were saved before there were representations, and before later changes of these
void AddRepresentationMgr(UloSegmentMigrationContext* context);
void AddOrientationMgr(UloSegmentMigrationContext* context);
void AddFoldedRepresentation(UloSegmentMigrationContext* context);
void InitOrientations(UloSegmentMigrationContext* context);
void ObserveExtents(UloSegmentMigrationContext* context);
void MigrateMassProps(UloSegmentMigrationContext* context);

}  // namespace KVx
