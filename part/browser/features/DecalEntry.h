/*
 * Declares the browser row of a decal, which overrides both touch steps because its place depends
 * on whether a client feature owns it.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxFeatureStates.h"

// A picture on faces of a body; stands below the body.
class DecalEntry final : public KVxEntryFrame<DecalEntry, QNxDecalFeature> {
  ULO_PERSISTENT(DecalEntry, KVxEntryBase, 0, L"{74EEF6B7-5383-4001-9585-C1AD6A500052}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .help = L"KV_Decal", .filters = {LHx::kHideFeatures}, .hiddenUnderSubstitute = true};
  using KVxEntryFrame::KVxEntryFrame;

  UloRef<QNxDecalFeature> GetDecalFeature() const { return Node(); }

  using KVxEntryFrame::Touch;
  // The using declaration keeps the frame's other Touch overloads visible, which this override
  // would hide.
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;

 protected:
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;

 private:
  DecalEntry() = default;
};
