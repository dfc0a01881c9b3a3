#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/part/QNxDerived.h"

// A derived part or assembly. Its icon tells what became of the bodies, its state icon what is wrong with the link.
class KVxDerivedLinkEntry : public KVxEntryBase {
 public:
  static constexpr KVxEntryFacts kFacts{
      .filters = {LHx::kHideFeatures}, .hiddenUnderSubstitute = true, .rename = KVxEntryFacts::E_Never};

  uint32_t FontStyle(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  std::wstring StateIconTooltip(const LHxContext& context) const override;
  void RefreshIcon() override;
  const HWxGUID& GetIconGuid() const override;

 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxDerivedLinkEntry() = default;

 private:
  const QNxDerivedCollector* Link() const;  // null as long as it is not read
  bool IsAssembly() const { return static_cast<bool>(UloRef<QNxDerivedAssembly>(Subject())); }
};

class KVxDerivedPartEntry final : public KVxEntryFrame<KVxDerivedPartEntry, QNxDerivedPart, KVxDerivedLinkEntry>,
                                  public KVxIconKeys<KVxDerivedPartEntry> {
  ULO_PERSISTENT(KVxDerivedPartEntry, KVxEntryBase, 0, L"{FCF044C3-B80F-11D3-8503-00C04F6B9CE8}")

 public:
  using KVxEntryFrame::KVxEntryFrame;

  // Opens the part that it was derived from.
  HWxResult Activate(const LHxContext& context) override;
  std::wstring GetHowToHelp() const override;
  void RefreshIcon() override { KVxDerivedLinkEntry::RefreshIcon(); }
  const HWxGUID& GetIconGuid() const override { return KVxDerivedLinkEntry::GetIconGuid(); }

 private:
  KVxDerivedPartEntry() = default;
};

// An entry that is stored with the key of its icon. Outside a part it has no icon of a kind.
class KVxDerivedItemEntry : public KVxEntryBase {
 public:
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(iconKey_);
  }

 protected:
  KVxDerivedItemEntry() = default;
  KVxDerivedItemEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<UloIDed>& subject)
      : KVxEntryBase(arrangement, subject), iconKey_(HWxGUID(HWxGUID::E_New)) {}
  using KVxEntryBase::KVxEntryBase;

  mutable UloField<HWxGUID> iconKey_;
};

// Row for what made one body of a derived part. It stands below that body.
class KVxDerivedBodyEntry final
    : public KVxEntryFrame<KVxDerivedBodyEntry, QNxDerivedBodyCollector, KVxDerivedItemEntry> {
  ULO_PERSISTENT(KVxDerivedBodyEntry, KVxEntryBase, 0, L"{12F5C33C-DB62-468A-A6E5-07874B9D6568}")

 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideFeatures}, .hiddenUnderSubstitute = true};

  using KVxEntryFrame::KVxEntryFrame;

  uint32_t StateIcon(const LHxContext& context) const override;
  bool CanRename(const LHxContext& context) const override;
  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;

 private:
  KVxDerivedBodyEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  void PlaceUnderBodyEntry(KVxEntryManager* manager);
};
