#pragma once

#include <memory>
#include <vector>

#include "lh/LHxAbsPath.h"
#include "lh/LHxEntryModifier.h"

class LHxVisitor;

// The place from which rows are looked at: the path of their parent. An empty one asks for the tree itself.
class LHxContext {
 public:
  LHxContext() = default;
  explicit LHxContext(LHxAbsPath path) : path_(std::move(path)) {}

  const LHxAbsPath& Path() const { return path_; }
  operator const LHxAbsPath&() const { return path_; }

  // All that the row of an entry shows: its answers as the modifiers change them that the entries of the path made,
  // from the root on.
  // One that is on the path already is not shown again.
  LHxRow Row(const UloRef<LHxEntry>& entry) const;
  SmartPtr<HWxSelection> Select(const UloRef<LHxEntry>& entry) const;

  bool IsBelow(const UloRef<LHxEntry>& entry) const;  // it is on the path

  // The rows below the last entry of the path, without any that stand on the path; for an empty path the top of the
  // arrangement, root first.
  std::vector<UloRef<LHxEntry>> Entries() const;
  // All of them, with what stands below them.
  void Traverse(LHxVisitor* visitor) const;

 private:
  friend class LHxPassThruModifier;

  const std::vector<std::unique_ptr<LHxEntryModifier>>& Modifiers() const;

  LHxAbsPath path_;
  mutable std::vector<std::unique_ptr<LHxEntryModifier>> modifiers_;
  mutable bool asked_ = false;
};
