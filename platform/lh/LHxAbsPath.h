#pragma once

#include <vector>

#include "hwx/HWxHierPath.h"
#include "ulo/UloRef.h"

class LHxArrangement;
class LHxEntry;

// Place in the browser: an arrangement and the entries from its root down. May be empty.
class LHxAbsPath : public HWxHierPath {
 public:
  using Entries = std::vector<UloRef<LHxEntry>>;

  LHxAbsPath() = default;
  explicit LHxAbsPath(const UloRef<LHxArrangement>& arrangement, Entries entries = {})
      : arrangement_(arrangement), entries_(std::move(entries)) {}

  const UloRef<LHxArrangement>& Arrangement() const { return arrangement_; }
  const Entries& GetEntries() const { return entries_; }
  bool IsEmpty() const { return entries_.empty(); }
  UloRef<LHxEntry> First() const { return entries_.empty() ? nullptr : entries_.front(); }
  UloRef<LHxEntry> Entry() const { return entries_.empty() ? nullptr : entries_.back(); }  // the last one

  void Push(const UloRef<LHxEntry>& entry) { entries_.push_back(entry); }
  LHxAbsPath Extended(const UloRef<LHxEntry>& by) const;
  LHxAbsPath Shortened() const;  // without the last entry
  // The other path goes on below this one.
  bool IsOnlyStartOf(const LHxAbsPath& other) const;

  // Keeps the entries that stand for parts and occurrences, which the scene has too.
  void RemoveBrowserSpecificPathElements();

  bool operator==(const LHxAbsPath& other) const {
    return arrangement_ == other.arrangement_ && entries_ == other.entries_;
  }

 private:
  UloRef<LHxArrangement> arrangement_;
  Entries entries_;
};
