/*
 * Maps icon keys to message ids and loads the text only when a prefix is asked for.
 */
#include "qn/browser/EntryPrefixMapper.h"

#include <unordered_map>

#include "hwx/HWxGUID.h"
#include "hwx/HWxStringResource.h"

namespace {
std::unordered_map<HWxGUID, uint32_t>& Ids() {
  // Made at first use and never destroyed, so it can serve static initialisers and destructors
  // elsewhere.
  static auto* ids = new std::unordered_map<HWxGUID, uint32_t>;
  return *ids;
}
}  // namespace

void EntryPrefixMapper::RegisterPrefixId(const HWxGUID& key, uint32_t messageId) { Ids()[key] = messageId; }

bool EntryPrefixMapper::IsKnown(const HWxGUID& key) { return Ids().contains(key); }

std::wstring EntryPrefixMapper::GetPrefix(const HWxGUID& key) {
  auto found = Ids().find(key);
  return found == Ids().end() ? std::wstring() : HWxUtil::LoadHWxMessage(found->second);
}
