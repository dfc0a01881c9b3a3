#include "ulo/UloMetaType.h"

#include <string>
#include <unordered_map>

#include "ulo/UloIDed.h"

namespace {
std::unordered_map<std::string_view, const UloMetaType*>& Registry() {
  static auto* registry = new std::unordered_map<std::string_view, const UloMetaType*>;
  return *registry;
}
}  // namespace

UloMetaType::UloMetaType(const Row& row) : row_(row), depth_(row.base ? row.base->depth_ + 1 : 0) {
  Registry().emplace(row_.name, this);
}

const UloMetaType* UloMetaType::Get(std::string_view name) {
  auto found = Registry().find(name);
  return found == Registry().end() ? nullptr : found->second;
}

bool UloMetaType::IsAMetaOf(const UloIDed* object) const { return object && IsMetaBaseOf(object->GetMeta()); }
