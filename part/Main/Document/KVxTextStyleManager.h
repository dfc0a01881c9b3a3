#pragma once

#include "tq/TQxTextStyleManager.h"
#include "ulo/UloStream.h"

// Text styles of a part document. An equal style is not added twice, and ids are never used again.
class KVxTextStyleManager final : public TQxTextStyleManager {
  ULO_PERSISTENT(KVxTextStyleManager, TQxTextStyleManager, 0, L"{37189C01-2BB8-45BD-9BFB-CFA3F1FA65F8}")

 public:
  KVxTextStyleManager() = default;

  EAddResult AddStyle(int32_t id, const HQxTextStyleTemplate& style) override;
  const HQxTextStyle* GetStyle(int32_t id) const override;
  int32_t GetAvailableId(bool reserve) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxTextStyleManager>(this);
    a(nextId_);
  }

 private:
  UloField<int32_t> nextId_ = 1;
};
