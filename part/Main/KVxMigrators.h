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

}  // namespace KVx
