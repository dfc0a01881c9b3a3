#include "others/ev/EVxEntries.h"

#include "ulo/UloStream.h"

ULO_REGISTER(EVxSubGroupEntry)
EVX_GROUP_ENTRIES(ULO_REGISTER)

std::wstring EVxSubGroupEntry::Text(const LHxContext& context) const {
  return YLxConstructionEntry::Text(context) + L" (" + std::to_wstring(GetCount()) + L")";
}
