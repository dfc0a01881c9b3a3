#pragma once

#include "yl/YLxObservers.h"

// Follows the embedded and linked documents of a part document.
class KVxCntrItemObserver final : public YLxCntrItemObserver {
 protected:
  const EventMap* GetEventMap() const override;
};
