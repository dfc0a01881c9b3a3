/*
 * A command context that counts as enabled just while it holds an import file object collector,
 * which it also hands out.
 */
#pragma once

#include "yl/YLxCommandCtx.h"

// Repairing the surfaces of an imported file
class KVxSurfaceRepairCtx : public YLxCommandCtx {
 public:
  using YLxCommandCtx::YLxCommandCtx;

  bool IsEnabled() const override { return !collector_.IsNull(); }
  UloRef<QNxImportFileObjectCollector> GetIFOCollector() const override { return collector_; }

 private:
  UloRef<QNxImportFileObjectCollector> collector_;
};
