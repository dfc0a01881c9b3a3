#pragma once

#include "hwx/IFxInterface.h"

// Records usage data, when the program does that.
class IFxKRVUtil : public IFxStaticInterface {
 public:
  virtual bool IsEnabled() = 0;
  virtual void Record() = 0;
};
