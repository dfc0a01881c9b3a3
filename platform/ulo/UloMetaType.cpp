#include "ulo/UloMetaType.h"

#include <string>
#include <unordered_map>

#include "ulo/UloIDed.h"

namespace {
template <class Key>
std::unordered_map<Key, const UloMetaType*>& Registry() {
  static auto* registry = new std::unordered_map<Key, const UloMetaType*>;
  return *registry;
}

template <class Key>
const UloMetaType* Find(const Key& key) {
  auto found = Registry<Key>().find(key);
  return found == Registry<Key>().end() ? nullptr : found->second;
}
}  // namespace

UloMetaType::UloMetaType(const Row& row) : row_(row), depth_(row.base ? row.base->depth_ + 1 : 0) {
  Registry<std::string_view>().emplace(row_.name, this);
  Registry<Guid>().emplace(row_.id, this);
}

const UloMetaType* UloMetaType::Get(std::string_view name) { return Find(name); }
const UloMetaType* UloMetaType::Get(const Guid& id) { return Find(id); }

bool UloMetaType::IsAMetaOf(const UloIDed* object) const { return object && IsMetaBaseOf(object->GetMeta()); }
