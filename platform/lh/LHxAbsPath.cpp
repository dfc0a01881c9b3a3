/*
 * Copies, shortens and compares paths of browser entries; Extended and Shortened leave the
 * original path as it was.
 */
#include "lh/LHxAbsPath.h"

#include <algorithm>

#include "lh/LHxEntry.h"
#include "qn/part/QNxComponent.h"

LHxAbsPath LHxAbsPath::Extended(const UloRef<LHxEntry>& by) const {
  LHxAbsPath longer = *this;
  longer.Push(by);
  return longer;
}

LHxAbsPath LHxAbsPath::Shortened() const {
  LHxAbsPath shorter = *this;
  if (!shorter.entries_.empty()) shorter.entries_.pop_back();
  return shorter;
}

bool LHxAbsPath::IsOnlyStartOf(const LHxAbsPath& other) const {
  // Equal paths fail on the size, and the arrangements are not compared. The size test also keeps
  // std::equal within the other path.
  return entries_.size() < other.entries_.size() &&
         std::equal(entries_.begin(), entries_.end(), other.entries_.begin());
}

void LHxAbsPath::RemoveBrowserSpecificPathElements() {
  std::erase_if(entries_,
                [](const UloRef<LHxEntry>& entry) { return !entry || !UloRef<QNxComponent>(entry->Subject()); });
}
