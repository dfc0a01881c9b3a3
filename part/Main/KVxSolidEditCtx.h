#pragma once

#include "yl/YLxCommandCtx.h"

// Editing an imported base feature in place
class KVxSolidEditCtx : public YLxCommandCtx {
 public:
  using YLxCommandCtx::YLxCommandCtx;

  bool IsEnabled() const override { return !feature_.IsNull(); }
  UloRef<QNxFeature> GetFeature() const override { return feature_; }

 private:
  UloRef<QNxFeature> feature_;
};
