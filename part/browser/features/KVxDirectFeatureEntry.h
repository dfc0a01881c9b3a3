/*
 * Declares the rows of features that are made of several steps. A common base handles colour,
 * tooltip and place, and two final classes supply node type, icon and filters. On a touch,
 * CollectBodies gathers the bodies and the earliest step, and StandBelow uses both to put the row
 * in its place.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxDirectFeature.h"

class QNxBody;

// A feature that consists of others. It stands below each body that those make or change.
class KVxCompoundFeatureEntry : public KVxEntryBase {
 public:
  enum EState : uint32_t { E_BodiesHidden = 0x400 };  // all of them

  using KVxEntryBase::Touch;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  std::wstring StateIconTooltip(const LHxContext& context) const override;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;

 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxCompoundFeatureEntry() = default;

 private:
  using Bodies = std::vector<UloRef<QNxBody>>;
  // Adds to bodies without clearing it and skips those already there. The feature must not be
  // null.
  static uint32_t CollectBodies(const UloRef<QNxBrowserCollector>& feature, Bodies& bodies);
  void StandBelow(KVxEntryManager* manager, const Bodies& bodies, uint32_t chronoId);
};

// Its icon is also dimmed when E_BodiesHidden is set; KVxPartitionFeatureEntry leaves dimmedBy at
// its default.
class KVxDirectFeatureEntry final
    : public KVxEntryFrame<KVxDirectFeatureEntry, QNxDirectFeature, KVxCompoundFeatureEntry> {
  ULO_PERSISTENT(KVxDirectFeatureEntry, KVxEntryBase, 0, L"{82EBFBD9-235D-49A9-9523-4AB7C3CE483F}")

 public:
  static constexpr KVxEntryFacts kFacts{.icon = &QNxDirectFeature::g_guid,
                                        .filters = {LHx::kHideFeatures},
                                        .dimmedBy = uint32_t{kDimmed} | E_BodiesHidden};
  using KVxEntryFrame::KVxEntryFrame;

 private:
  KVxDirectFeatureEntry() = default;
};

class KVxPartitionFeatureEntry final
    : public KVxEntryFrame<KVxPartitionFeatureEntry, QNxPartitionFeature, KVxCompoundFeatureEntry> {
  ULO_PERSISTENT(KVxPartitionFeatureEntry, KVxEntryBase, 0, L"{14283A27-A142-4C98-93EB-5889F57684C9}")

 public:
  static constexpr KVxEntryFacts kFacts{.icon = &QNxPartitionFeature::g_guid, .filters = {LHx::kHideFeatures}};
  using KVxEntryFrame::KVxEntryFrame;

 private:
  KVxPartitionFeatureEntry() = default;
};
