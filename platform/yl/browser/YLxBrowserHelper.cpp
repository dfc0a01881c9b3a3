/*
 * Keeps a registry in which each helper enters itself when constructed and leaves when destroyed.
 * Lookup is by the exact type of entry.
 */
#include "yl/browser/YLxBrowserHelper.h"

#include <unordered_map>

namespace {
std::unordered_map<const UloMetaType*, YLxBrowserHelper*>& Helpers() {
  // Never deleted, so that static helpers can still unregister while the program ends.
  static auto* helpers = new std::unordered_map<const UloMetaType*, YLxBrowserHelper*>;
  return *helpers;
}
}  // namespace

YLxBrowserHelper::YLxBrowserHelper(const UloMetaType* entryType) : type_(entryType) { Helpers()[type_] = this; }
YLxBrowserHelper::~YLxBrowserHelper() { Helpers().erase(type_); }

YLxBrowserHelper* YLxBrowserHelper::GetBrowserHelper(const UloMetaType* entryType) {
  const auto found = Helpers().find(entryType);
  return found == Helpers().end() ? nullptr : found->second;
}
