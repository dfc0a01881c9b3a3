#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Main/Segments/KVxCounted.h"
#include "ulo/UloIDed.h"

class DYxVQKFlatPattern;
class IFxPart;
class KVxPartDoc;
class QNxNode;
class QNxNodeSet;

// Ids with names, in order. One of them is active, and the choosers of the data model that are marked for the list
// follow it; as long as there is none, the active id names nothing.
class KVxNamedGuidList : public UloIDed {
 public:
  uint32_t Count() const { return static_cast<uint32_t>(entries_.size()); }
  bool RemoveAll();  // the active id stays
  // The nodes that follow the active id.
  void GetAllManagedNodes(QNxNodeSet* nodes) const;
  KVxPartDoc* GetPartDoc() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a.template As<KVxCounted<uint32_t, Entries>>(entries_);
    a(active_);
  }

 protected:
  using Entries = std::vector<std::pair<HWxGUID, std::wstring>>;

  KVxNamedGuidList() = default;
  virtual bool IsManaged(const QNxNode& node) const = 0;
  virtual bool ManagesFoldedPart() const { return false; }  // besides the flat pattern
  IFxPart* PartInterface() const;

  bool Add(const HWxGUID& guid, const std::wstring& name);  // the first one becomes active; false for a known id
  HWxGUID Add(const std::wstring& name);
  bool Exists(const HWxGUID& guid) const { return Find(guid) < Count(); }
  HWxGUID GuidAt(uint32_t index) const { return index < Count() ? (*entries_)[index].first : HWxGUID(); }
  std::wstring NameAt(uint32_t index) const { return index < Count() ? (*entries_)[index].second : std::wstring(); }
  HWxGUID FindByName(const std::wstring& name) const;
  void Rename(uint32_t index, const std::wstring& name);
  void Remove(const HWxGUID& guid);  // the new first one takes over when it was active
  void Activate(const HWxGUID& guid);
  const HWxGUID& Active() const { return active_; }

 private:
  uint32_t Find(const HWxGUID& guid) const;  // Count() for an unknown one

  UloField<Entries> entries_;
  UloField<HWxGUID> active_ = HWxGUID(HWxGUID::E_New);
};

// The orders in which a sheet-metal part may be bent
class KVxFlatPatternBendOrderMgr final : public KVxNamedGuidList {
  ULO_PERSISTENT(KVxFlatPatternBendOrderMgr, UloIDed, 0, L"{81A9D693-20B6-4B4A-A559-3A9B31D935CD}")

 public:
  KVxFlatPatternBendOrderMgr() = default;
  static std::wstring GetDefaultStr();

  HWxGUID AddBendOrder(const std::wstring& name) { return Add(name); }
  bool AddBendOrder(const HWxGUID& guid, const std::wstring& name) { return Add(guid, name); }
  bool BendOrderExists(const HWxGUID& guid) const { return Exists(guid); }
  uint32_t NumBendOrders() const { return Count(); }
  HWxGUID GetBendOrder(uint32_t index) const { return GuidAt(index); }
  std::wstring GetBendOrderName(uint32_t index) const { return NameAt(index); }
  HWxGUID GetBendOrderByName(const std::wstring& name) const { return FindByName(name); }
  void SetBendOrderName(uint32_t index, const std::wstring& name) { Rename(index, name); }
  bool RemoveBendOrder(const HWxGUID& guid);  // the last one stays; true also for an unknown one
  const HWxGUID& GetActiveBendOrder() const { return Active(); }
  bool SetActiveBendOrder(const HWxGUID& guid);  // any id

  // Older parts have no bend orders that could be taken over.
  void InitFromPartDataAndMigrateDataModel(const UloRef<DYxVQKFlatPattern>&) {}

 private:
  bool IsManaged(const QNxNode& node) const override;
};

// The directions in which its flat pattern may lie
class KVxFlatPatternOrientationMgr final : public KVxNamedGuidList {
  ULO_PERSISTENT(KVxFlatPatternOrientationMgr, UloIDed, 0, L"{F8D07626-5B63-42EC-96D5-7292F0ABCC08}")

 public:
  KVxFlatPatternOrientationMgr() = default;
  static std::wstring GetDefaultStr();

  HWxGUID AddOrientation(const std::wstring& name) { return Add(name); }
  bool AddOrientation(const HWxGUID& guid, const std::wstring& name) { return Add(guid, name); }
  bool OrientationExists(const HWxGUID& guid) const { return Exists(guid); }
  uint32_t NumOrientations() const { return Count(); }
  HWxGUID GetOrientation(uint32_t index) const { return GuidAt(index); }
  std::wstring GetOrientationName(uint32_t index) const { return NameAt(index); }
  HWxGUID GetOrientationByName(const std::wstring& name) const { return FindByName(name); }
  void SetOrientationName(uint32_t index, const std::wstring& name);  // nothing when one has the name
  bool RemoveOrientation(const HWxGUID& guid);                        // false for an unknown one and for the last one
  const HWxGUID& GetActiveOrientation() const { return Active(); }
  bool SetActiveOrientation(const HWxGUID& guid);  // false for an unknown one

  // Turns the start face and the aligner of a part without orientations into those of the default one.
  void InitFromPartDataAndMigrateDataModel(const UloRef<DYxVQKFlatPattern>& flatPattern);

 private:
  bool IsManaged(const QNxNode& node) const override;
  bool ManagesFoldedPart() const override { return true; }
};
