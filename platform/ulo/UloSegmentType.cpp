#include "ulo/UloSegmentType.h"

#include <unordered_map>

namespace {
std::unordered_map<std::wstring, UloSegmentType*>& Types() {
  static auto* types = new std::unordered_map<std::wstring, UloSegmentType*>;
  return *types;
}
}  // namespace

UloSegmentType::UloSegmentType(std::wstring name, uint32_t number) : name_(std::move(name)), number_(number) {
  Types()[name_] = this;
}

UloSegmentType::~UloSegmentType() { Types().erase(name_); }

UloSegmentType* UloSegmentType::Find(const std::wstring& name) {
  auto found = Types().find(name);
  return found == Types().end() ? nullptr : found->second;
}
