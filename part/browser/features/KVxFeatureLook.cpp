/*
 * Builds the table of looks from the list of feature kinds and finds a row by its icon key; a key
 * without a row gets an empty look.
 */
#include "browser/features/KVxFeatureLook.h"

#include <unordered_map>

#include "browser/KVxIconKeys.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureKinds.h"

namespace {
struct Looks : KVxIconKeys<KVxFeatureEntry>, KVxIconKeys<KVxPatternEntry>, KVxFeatureLook {
  static constexpr KVxFeatureLook kRows[] = {
#define LOOK(...) {__VA_ARGS__},
#include "qn/feature/QNxFeatureKinds.def"
  };
};
}  // namespace

std::span<const KVxFeatureLook> KVxFeatureLook::All() { return Looks::kRows; }

const KVxFeatureLook& KVxFeatureLook::Of(const HWxGUID& key) {
  static const auto byKey = [] {
    std::unordered_map<HWxGUID, const KVxFeatureLook*> map;
    // When a key occurs twice, emplace keeps the first row. The pointers stay valid because the
    // table is static.
    for (const KVxFeatureLook& look : All()) map.emplace(look.key, &look);
    return map;
  }();
  static constexpr KVxFeatureLook none{};
  const auto found = byKey.find(key);
  return found == byKey.end() ? none : *found->second;
}
