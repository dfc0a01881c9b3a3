#pragma once

#include <map>

#include "Main/Segments/KVxCounted.h"
#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxClientFeature.h"

// A feature that an add-in defines. Its elements stand below it, shown and renamed as the add-in has it; itself it
// stands below the bodies that they make.
class KVxClientFeatureEntry final : public KVxEntryFrame<KVxClientFeatureEntry, QNxClientFeature> {
  ULO_PERSISTENT(KVxClientFeatureEntry, KVxEntryBase, 1, L"{AF64BA30-A495-407D-B1FA-A34BFF3E64F7}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .icon = &QNxClientFeature::g_guid, .filters = {LHx::kHideFeatures}, .hiddenUnderSubstitute = true};

  KVxClientFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxClientFeature>& feature);
  KVxClientFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxClientFeature>& feature,
                        const UloRef<LHxEntry>& anchor = {}, bool before = true);

  UloRef<QNxClientFeature> ClientFeature() const { return Node(); }
  // The definition of an element; null for a node that is none. Holds until the entry is touched.
  const ClientFeatureElementDef* FindElementDef(const UloRef<QNxNode>& node) const;

  uint32_t Icon(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanExpand(const LHxContext& context) const override;
  void CreateModifiers(const LHxContext& context) const override;
  bool OnEvent(const UloEvent* event) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    if (a.Revision() >= 1) a.template As<KVxCounted<uint32_t, Elements>>(elements_);
  }

 protected:
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  HWxResult PostRestore(uint16_t stored) override;

 private:
  using Elements = std::map<UloRef<QNxNode>, ClientFeatureElementDef>;

  KVxClientFeatureEntry() = default;
  void ObserveChildren();
  void FindElements();

  UloField<Elements> elements_;
};
