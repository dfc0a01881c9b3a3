/*
 * Sets up the browser rows for derived assemblies: the link itself, the feature that brings an
 * occurrence in and the data derived from one. The link row takes its icons from the class it
 * shares with derived parts, while the two occurrence rows share a base that greys them by their
 * body. The feature row moves below bodies; the data row only follows the body's visibility.
 */
#pragma once

#include "browser/imported/KVxDerivedPartEntry.h"

class KVxDerivedAssemblyEntry final
    : public KVxEntryFrame<KVxDerivedAssemblyEntry, QNxDerivedAssembly, KVxDerivedLinkEntry> {
  ULO_PERSISTENT(KVxDerivedAssemblyEntry, KVxEntryBase, 0, L"{46DE5489-37EB-11D4-851A-00C04F6B9CE8}")

 public:
  using KVxEntryFrame::KVxEntryFrame;

  HWxResult Activate(const LHxContext& context) override;
  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;
  // KVxEntryFrame stands between this class and KVxDerivedLinkEntry, so both icon methods name the
  // link class outright and do not depend on what the frame does.
  void RefreshIcon() override { KVxDerivedLinkEntry::RefreshIcon(); }
  const HWxGUID& GetIconGuid() const override { return KVxDerivedLinkEntry::GetIconGuid(); }

 private:
  KVxDerivedAssemblyEntry() = default;
};

// Shows an occurrence of a derived assembly, and is grey while the body that this one made is not seen.
class KVxDerivedOccEntryBase : public KVxDerivedItemEntry {
 public:
  COLORREF ForegroundColor(const LHxContext& context) const override;

 protected:
  using KVxDerivedItemEntry::KVxDerivedItemEntry;
  KVxDerivedOccEntryBase() = default;
  // To be called from OnTouch. ForegroundColor reads the stored flag only, so the colour is as
  // recent as the last touch.
  void FollowBodyOf(const UloRef<QNxDerivedOccFeature>& feature);
};

// The feature that brings an occurrence in. It stands below the body that it makes or changes.
class KVxDerivedOccFeatureEntry final
    : public KVxEntryFrame<KVxDerivedOccFeatureEntry, QNxDerivedOccFeature, KVxDerivedOccEntryBase>,
      public KVxIconKeys<KVxDerivedOccFeatureEntry> {
  ULO_PERSISTENT(KVxDerivedOccFeatureEntry, KVxEntryBase, 0, L"{EAFCF33F-4642-11D4-851C-00C04F6B9CE8}")

 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideFeatures},
                                        .hiddenUnderSubstitute = true,
                                        .rename = KVxEntryFacts::E_Always,
                                        .labelled = false};

  KVxDerivedOccFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxDerivedOccFeature>& feature);
  // The flag before tells on which side of the anchor the row goes.
  KVxDerivedOccFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxDerivedOccFeature>& feature,
                            const UloRef<LHxEntry>& anchor = {}, bool before = true);

  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;
  // Const, yet it updates the remembered key, which then serves while the node is not loaded.
  const HWxGUID& GetIconGuid() const override;

 private:
  KVxDerivedOccFeatureEntry() = default;
  // Both public constructors call this; the default one does not.
  void Begin(const UloRef<QNxDerivedOccFeature>& feature);
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  void PlaceUnderBodyEntry(KVxEntryManager* manager);
};

// Row for what was derived from an occurrence, below its assembly
class KVxDerivedOccurrenceDataEntry final
    : public KVxEntryFrame<KVxDerivedOccurrenceDataEntry, QNxDerivedOccDataCollector, KVxDerivedOccEntryBase>,
      public KVxIconKeys<KVxDerivedOccurrenceDataEntry> {
  ULO_PERSISTENT(KVxDerivedOccurrenceDataEntry, KVxEntryBase, 0, L"{C0465062-292D-484D-8D8A-123F024084CC}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .filters = {LHx::kHideFeatures}, .hiddenUnderSubstitute = true, .rename = KVxEntryFacts::E_Never};

  using KVxEntryFrame::KVxEntryFrame;

  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;
  const HWxGUID& GetIconGuid() const override;

 private:
  KVxDerivedOccurrenceDataEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
};
