#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string>
#include <typeinfo>
#include <utility>
#include <vector>

class UloIDed;
class UloMetaType;
struct UloFieldMark;

// Index of a segment's stored form: where its objects and their fields stand.
struct UloOutline {
  struct Object {
    uint32_t id;
    const UloMetaType* type;
    size_t from, to;
    size_t firstField, endOfFields;
  };
  std::vector<Object> objects;
  std::vector<UloFieldMark> fields;
};

namespace ulo {
// The fields of an object as text, each with the class that has it and its place there: {"Thing 2", "7"}.
std::vector<std::pair<std::wstring, std::wstring>> Describe(UloIDed& object);

using RefText = std::function<std::wstring(uint32_t)>;
// The stored form of a value as text, as well as its type is known.
std::wstring Shown(const std::type_info& type, std::span<const std::byte> bytes, const RefText& ref);
std::wstring NameOfField(std::span<const UloFieldMark> fields, size_t index);
}  // namespace ulo
