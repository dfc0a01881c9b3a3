#pragma once

class UloDatabase;
class XTxBodyManager;

namespace XTxPartResultUtil {
// The body manager of a part's database; null when it has none.
XTxBodyManager* GetBodyManager(UloDatabase* database, bool load);
}  // namespace XTxPartResultUtil
