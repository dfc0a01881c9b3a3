/*
 * Shows a picture of a sketch as a browser entry that the filter for sketch images can take away.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/sketch/QNxSketch.h"

// A picture in a sketch.
class KVxNFxImageEntry final : public KVxEntryFrame<KVxNFxImageEntry, QNxPicture> {
  ULO_PERSISTENT(KVxNFxImageEntry, KVxEntryBase, 0, L"{F99B4BFD-3FFA-4D9D-A3C2-DF0346BA881B}")

 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideSketchImages}, .hiddenUnderSubstitute = true};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxPicture> GetImage() const { return Node(); }
  // Dimming follows the entry's own kInvisible bit; the context is not asked.
  LHx::_LHxIconContext GetIconContext(const LHxContext&) const override {
    return StateFlagIsSet(kInvisible) ? LHx::E_Dimmed : LHx::E_Normal;
  }

 private:
  KVxNFxImageEntry() = default;
};
