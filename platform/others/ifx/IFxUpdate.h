#pragma once

#include "hwx/HWxResult.h"
#include "hwx/IFxInterface.h"

// Brings a part up to date; an edit mode in which it is rolled back ends for it.
class IFxUpdate : public IFxInterface {
 public:
  virtual bool NeedsUpdate() = 0;
  virtual HWxResult Update() = 0;
};
