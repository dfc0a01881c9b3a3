#include "lh/KVxEntryIconMapper.h"

#include <cstring>
#include <unordered_set>

#include "hwx/HWxGUID.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "ulo/UloMetaType.h"

namespace {
std::unordered_set<HWxGUID>& Keys() {
  static auto* keys = new std::unordered_set<HWxGUID>;
  return *keys;
}

// A feature from a catalog brings an icon of its own, which the client loads.
bool HasIcon(const UloRef<QNxTemplate>& made) {
  return made &&
         !(made->IsTemplateFlagOn(QNxTemplate::kCatalogFeature) && made->FindAttribute<QNxTemplateIconAttribute>());
}

bool IsKnown(const HWxGUID& key) {
  return Keys().contains(key) || EntryPrefixMapper::IsKnown(key) || UloMetaType::Get(key) ||
         HasIcon(UloTemplateMgr::Get()->GetTemplate(key));
}
}  // namespace

void KVxEntryIconMapper::RegisterIcon(const HWxGUID& key) { Keys().insert(key); }

// Entries keep their index in the file, so it comes from the key and not from the order of asking. The fixed icons
// lie below.
uint32_t KVxEntryIconMapper::GetIconIndex(const HWxGUID& key, EIconSwitch iconSwitch) {
  if (key.IsNull() || !IsKnown(key)) return 0xFFFFFFFF;
  uint64_t sum = 0xCBF29CE484222325u;
  for (uint8_t byte : key.Bytes()) sum = (sum ^ byte) * 0x100000001B3u;
  return 0x40000000 | (static_cast<uint32_t>(sum >> 32) & 0x0FFFFFFF) << 2 | iconSwitch;
}
