#pragma once

#include "gz/GZxIFxMigration.h"

// Works on a part of an earlier version when all its data has been brought up to date.
class KVxIFxMigrationImplementor final : public GZxIFxMigrationImplementor {
 public:
  KVxIFxMigrationImplementor() : GZxIFxMigrationImplementor(true) {}
  static KVxIFxMigrationImplementor* Instance();

  // Computes the part again where the migration asks for it. Else its nodes are up to date as they are.
  void Migrate(HWxResult& result, GZxIFxMigration& migration) override;
};
