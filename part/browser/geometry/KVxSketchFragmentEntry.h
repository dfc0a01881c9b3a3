/*
 * Declares the browser entry for sketch geometry that refers to another document. Touching the
 * entry stores whether its source is adaptive or unresolved, and both icon methods read that.
 */
#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "lh/YLxReferenceEntryBase.h"
#include "qn/node/QNxNamedNodes.h"

// Geometry of a sketch that comes from another document.
class KVxSketchFragmentEntry final
    : public KVxEntryFrame<KVxSketchFragmentEntry, QNxSketchFragment, YLxReferenceEntryBase>,
      public KVxIconKeys<KVxSketchFragmentEntry> {
  ULO_PERSISTENT(KVxSketchFragmentEntry, YLxReferenceEntryBase, 1, L"{33DDFC82-2A9B-11D5-9708-0010B5094999}")

 public:
  // These values hold for this class alone: 0x400 is E_Shared in the sketch entries, so bits must
  // not be passed from one to the other.
  enum EState : uint32_t { E_Adaptive = 0x200, E_Unresolved = 0x400 };

  static constexpr KVxEntryFacts kFacts{.icon = &KVxIconKeys<KVxSketchFragmentEntry>::guidSketchFragment,
                                        .filters = {LHx::kHideFeatureSketches},
                                        .hiddenUnderSubstitute = true};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxSketchFragment> SketchFragment() const { return Node(); }

  uint32_t Icon(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;

 private:
  KVxSketchFragmentEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
};
