/*
 * Keeps process-wide tables that lead from a class's chosen name, GUID or language type name to
 * its record. A record enters itself in all three when constructed, so a lookup finds only classes
 * whose records exist by then.
 */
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

// Beside the names of their own choice
std::unordered_map<std::string_view, const UloMetaType*>& TypeNames() {
  static auto* names = new std::unordered_map<std::string_view, const UloMetaType*>;
  return *names;
}
}  // namespace

// The base's record must be complete, as its depth is read here: a root has 0, its direct subclass
// 1. For a duplicate key, emplace keeps the first record.
UloMetaType::UloMetaType(const Row& row) : row_(row), depth_(row.base ? row.base->depth_ + 1 : 0) {
  Registry<std::string_view>().emplace(row_.name, this);
  Registry<Guid>().emplace(row_.id, this);
  TypeNames().emplace(row_.typeName, this);
}

const UloMetaType* UloMetaType::Get(std::string_view name) { return Find(name); }
const UloMetaType* UloMetaType::Get(const Guid& id) { return Find(id); }

// For a class Foo the pointer name is P3Foo; without the P it equals 3Foo, the typeid name stored
// by the record.
const UloMetaType* UloMetaType::GetPointedTo(const char* pointerName) {
  const auto found = TypeNames().find(pointerName + 1);  // a P comes before the name
  return found == TypeNames().end() ? nullptr : found->second;
}

bool UloMetaType::IsAMetaOf(const UloIDed* object) const { return object && IsMetaBaseOf(object->GetMeta()); }
