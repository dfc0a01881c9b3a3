#pragma once

#include "ulo/UloField.h"
#include "yl/YLxCommandCtx.h"

class KVxPartDoc;

// Working on the flat pattern of a sheet-metal part: one that the solid kernel computes, or one of the data model.
class KVxFlatPatternEditCtx final : public YLxCommandCtx {
 public:
  explicit KVxFlatPatternEditCtx(KVxPartDoc* document);

  bool Activate(bool kernel);  // false, and nothing changes, when the part has no flat pattern
  bool IsVQK() const { return active_ && kernel_; }
  bool IsDataM() const { return active_ && !kernel_; }

  bool IsEnabled() const override { return active_; }
  bool Detach(bool) override;
  UloRef<QNxPart> GetPart() const override;

 private:
  KVxPartDoc* document_;
  UloField<bool> active_ = false;  // undone with the switch of representations
  UloField<bool> kernel_ = true;
};
