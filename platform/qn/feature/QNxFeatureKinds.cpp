#include "qn/feature/QNxFeatureKinds.h"

#include <unordered_map>

#include "qn/compute/Computations.h"

namespace {
constexpr QNxFeatureKind::Compute None = nullptr;

constexpr QNxFeatureKind kinds[] = {
#define KIND(Class, ...) {#Class, HWxGUID::FromName(#Class), __VA_ARGS__},
#define CLASS(Class, ...) {#Class, HWxGUID::FromName(#Class), __VA_ARGS__},
#define NAMED(Class, name, ...) {#Class, HWxGUID::FromName(name), __VA_ARGS__},
#include "qn/feature/QNxFeatureKinds.def"
#undef KIND
#undef CLASS
#undef NAMED
};
}  // namespace

std::span<const QNxFeatureKind> QNxFeatureKind::All() { return kinds; }

const QNxFeatureKind* QNxFeatureKind::Find(const HWxGUID& guid) {
  static const auto byGuid = [] {
    std::unordered_map<HWxGUID, const QNxFeatureKind*> map;
    for (const QNxFeatureKind& kind : kinds) map.emplace(kind.guid, &kind);
    return map;
  }();
  const auto found = byGuid.find(guid);
  return found == byGuid.end() ? nullptr : found->second;
}
