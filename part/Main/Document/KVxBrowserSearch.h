#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "lh/LHxEntry.h"

class GZxSceneDoc;
class KVxPartDoc;
class LHxVisitor;

// Looks through the entries of a part document's browser.
namespace KVx {

using Entries = std::vector<UloRef<LHxEntry>>;

UloRef<LHxEntry> RootEntry(KVxPartDoc* document);
Entries Children(KVxPartDoc* document, const UloRef<LHxEntry>& entry);
void Traverse(GZxSceneDoc* document, LHxVisitor& visitor);  // the whole browser

// Whether an entry is of a class that another module has: false as long as that is not there.
bool IsOf(const UloRef<LHxEntry>& entry, std::string_view entryClass);

// The first one of a class that also passes the test; null for none.
template <class T, class Test>
UloRef<T> FirstOf(const Entries& entries, Test test) {
  for (const UloRef<LHxEntry>& entry : entries) {
    if (auto found = UloRef<T>(entry); found && std::invoke(test, *found)) return found;
  }
  return {};
}
template <class T>
UloRef<T> FirstOf(const Entries& entries) {
  return FirstOf<T>(entries, [](const T&) { return true; });
}

}  // namespace KVx
