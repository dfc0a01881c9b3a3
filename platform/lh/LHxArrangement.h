#pragma once

#include <set>
#include <string>
#include <vector>

#include "hwx/HWxStringResource.h"
#include "ulo/UloIDed.h"

class LHxAbsPath;
class LHxDocManager;
class LHxEntry;

// An arrangement is one view of the browser's tree: its top entries and what it leaves out.
class LHxArrangement final : public UloIDed {
  ULO_PERSISTENT(LHxArrangement, UloIDed, 0)

 public:
  LHxArrangement(const UloRef<LHxDocManager>& manager, std::wstring name);

  const std::wstring& GetName() const { return name_; }
  const UloRef<LHxEntry>& RootEntry() const { return root_; }
  void SetRootEntry(const UloRef<LHxEntry>& entry);  // the former root leaves the top
  std::vector<UloRef<LHxEntry>> TopEntries() const;  // root first

  // Whether rows of a kind are left out; entries ask before they show themselves.
  bool Filtered(HWxStringResource filter) const { return filters_->contains(filter.id); }
  void SetFiltered(HWxStringResource filter, bool filtered);

  // All rows are to be built anew, also when the change is taken back. Nothing is drawn here, so it is only counted.
  void SetFullRebuild();
  uint32_t FullRebuilds() const { return fullRebuilds_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(root_);
    a(top_);
    a(filters_);
  }

 private:
  friend class LHxEntry;
  struct RebuildStep;

  LHxArrangement() = default;
  void AddTop(const UloRef<LHxEntry>& entry);
  void RemoveTop(const UloRef<LHxEntry>& entry);

  UloField<std::wstring> name_;
  UloField<UloRef<LHxEntry>> root_;
  UloField<std::vector<UloRef<LHxEntry>>> top_;
  UloField<std::set<uint32_t>> filters_;
  uint32_t fullRebuilds_ = 0;
};

// The arrangements of a document.
class LHxDocManager final : public UloIDed {
  ULO_PERSISTENT(LHxDocManager, UloIDed, 0)

 public:
  LHxDocManager() = default;

  UloRef<LHxArrangement> GetArrangement(const std::wstring& name) const;  // null for none
  const UloRef<LHxArrangement>& DefaultArrangement() const { return default_; }
  void DefaultArrangement(const UloRef<LHxArrangement>& arrangement) { default_ = arrangement; }
  const UloRef<LHxArrangement>& GetPathTranslator() const { return default_; }
  // Puts the root entry on the path; fails when there is none.
  HWxResult GetRoot(const UloRef<LHxArrangement>& arrangement, LHxAbsPath& path) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(arrangements_);
    a(default_);
  }

 private:
  friend class LHxArrangement;

  UloField<std::vector<UloRef<LHxArrangement>>> arrangements_;
  UloField<UloRef<LHxArrangement>> default_;
};
