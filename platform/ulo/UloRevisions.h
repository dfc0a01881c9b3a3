#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class UloMetaType;

// Revisions of classes by name.
class UloRevisions {
 public:
  static constexpr uint16_t kAbsent = 0xFFFF;

  UloRevisions() = default;
  UloRevisions(std::initializer_list<std::pair<std::string, uint16_t>> classes);
  void Add(std::string name, uint16_t revision);
  uint16_t Find(std::string_view name, uint16_t otherwise) const;
  bool empty() const { return classes_.empty(); }
  auto begin() const { return classes_.begin(); }
  auto end() const { return classes_.end(); }

 private:
  std::vector<std::pair<std::string, uint16_t>> classes_;
};

// A class as a segment was stored with it.
struct UloStoredClass {
  UloStoredClass() = default;
  explicit UloStoredClass(const UloMetaType* type);  // as it is today

  const UloMetaType* type = nullptr;
  std::vector<uint16_t> revisions;  // of today's base classes by depth, kAbsent for one that it did not have then
  UloRevisions removed;             // base classes that it has no more
};
