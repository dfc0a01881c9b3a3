#pragma once

#include "ulo/UloIDed.h"

class GZxSceneDoc;

// Drafting standards of a document. They hold no values of their own here: a part has no drawings.
class YRxStandardManager : public UloIDed {
  ULO_PERSISTENT(YRxStandardManager, UloIDed, 0)
};

class YRxLineStyleManager : public UloIDed {
  ULO_PERSISTENT(YRxLineStyleManager, UloIDed, 0)
};

namespace YRxStandardMigrateUtil {
// Whether the text styles of an older standard must be replaced. No standard here is older.
inline bool CheckQuibStyleMigrationFlag(const YRxStandardManager*, int, bool) { return false; }
}  // namespace YRxStandardMigrateUtil

namespace YRxStyleUtil {
// Replaces the text style of sketches after such a migration.
inline void SetSketchTextDefaultStyle(GZxSceneDoc*, bool inch) {}
}  // namespace YRxStyleUtil
