#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

// Ids with names, in order. One of them is active; as long as there is none, the active id names nothing.
class KVxNamedGuidList : public UloIDed {
 public:
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(entries_);
    a(active_);
  }

 protected:
  KVxNamedGuidList() = default;
  uint32_t Count() const { return static_cast<uint32_t>(entries_.size()); }

  UloField<std::vector<std::pair<HWxGUID, std::wstring>>> entries_;
  UloField<HWxGUID> active_ = HWxGUID(HWxGUID::E_New);
};

// The orders in which a sheet-metal part may be bent
class KVxFlatPatternBendOrderMgr final : public KVxNamedGuidList {
  ULO_PERSISTENT(KVxFlatPatternBendOrderMgr, UloIDed, 0, L"{81A9D693-20B6-4B4A-A559-3A9B31D935CD}")

 public:
  KVxFlatPatternBendOrderMgr() = default;
  uint32_t NumBendOrders() const { return Count(); }
  const HWxGUID& GetActiveBendOrder() const { return active_; }
};

// The directions in which its flat pattern may lie
class KVxFlatPatternOrientationMgr final : public KVxNamedGuidList {
  ULO_PERSISTENT(KVxFlatPatternOrientationMgr, UloIDed, 0, L"{F8D07626-5B63-42EC-96D5-7292F0ABCC08}")

 public:
  KVxFlatPatternOrientationMgr() = default;
  uint32_t NumOrientations() const { return Count(); }
  const HWxGUID& GetActiveOrientation() const { return active_; }
};
