#pragma once

#include "yl/YLxCommandCtx.h"

// Working on the flat pattern of a sheet-metal part
class KVxFlatPatternEditCtx : public YLxCommandCtx {
 public:
  using YLxCommandCtx::YLxCommandCtx;

  bool IsEnabled() const override { return active_; }

 private:
  bool active_ = false;
};
