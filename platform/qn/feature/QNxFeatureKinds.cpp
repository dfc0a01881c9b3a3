/*
 * Builds the constant table of feature kinds from QNxFeatureKinds.def and finds entries in it by
 * GUID. The object types are checked while compiling, so a bad entry stops the build.
 */
#include "qn/feature/QNxFeatureKinds.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

#include "qn/compute/Computations.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxStatePositions.h"

namespace {
constexpr QNxFeatureKind kinds[] = {
#define KIND(Class, ...) {.name = #Class, .guid = Class::g_guid, __VA_ARGS__},
#define CLASS(Class, key, ...) {.name = #Class, .guid = key, __VA_ARGS__},
#include "qn/feature/QNxFeatureKinds.def"
};

constexpr bool HaveOwnTypes() {
  // Compares each kind with those before its direct neighbour, so two neighbours may share a type.
  // Types 5, 5, 7 pass; 5, 7, 5 fails, and so does 5, 5, 5.
  for (const QNxFeatureKind* kind = kinds + 2; kind < std::end(kinds); ++kind) {
    const QNxFeatureKind* const before = kind - 1;
    if (std::ranges::find(kinds, before, kind->objectType, &QNxFeatureKind::objectType) != before) return false;
  }
  return true;
}
static_assert(HaveOwnTypes(), "QNxFeatureKinds.def has an object type twice: only kinds side by side may share one");
}  // namespace

std::span<const QNxFeatureKind> QNxFeatureKind::All() { return kinds; }

const QNxFeatureKind* QNxFeatureKind::Find(const HWxGUID& guid) {
  // Built at the first call. The pointers stay good because they lead into the constant table; of
  // two equal GUIDs the first entry would win.
  static const auto byGuid = [] {
    std::unordered_map<HWxGUID, const QNxFeatureKind*> map;
    for (const QNxFeatureKind& kind : kinds) map.emplace(kind.guid, &kind);
    return map;
  }();
  const auto found = byGuid.find(guid);
  return found == byGuid.end() ? nullptr : found->second;
}
