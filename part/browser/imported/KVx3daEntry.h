#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "others/yr/YLxAnnotationBrowserUtil.h"
#include "others/yr/YRx3DAnnotation.h"

// A 3D annotation, a tolerance feature or a datum reference frame.
class KVx3daEntry final : public KVxEntryFrame<KVx3daEntry, YRx3daItem>, public KVxIconKeys<KVx3daEntry> {
  ULO_PERSISTENT(KVx3daEntry, KVxEntryBase, 1, L"{4D0B0CC5-E8F4-41BB-9B72-E8DDEC66A9CB}")

 public:
  enum EFlag : uint32_t {
    E_Hidden = 0x1,  // by the scene
    E_Suppressed = 0x2,
    E_Warning = 0x4,
    E_Error = 0x8,
    E_RolledOut = 0x10,
    E_ToleranceFeature = 0x1000,  // neither of these two: an annotation
    E_ReferenceFrame = 0x2000,
  };

  static constexpr KVxEntryFacts kFacts{.icon = &guidAnnotation,
                                        .rename = KVxEntryFacts::E_Always,
                                        .observes = KVxEntryFacts::E_ChildOnly,
                                        .labelled = false};

  KVx3daEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<YRx3daItem>& subject);
  KVx3daEntry(const UloRef<LHxEntry>& parent, const UloRef<YRx3daItem>& subject, const UloRef<LHxEntry>& anchor = {},
              bool before = true);

  bool IsFlagOn(uint32_t bits) const { return (flags_ & bits) != 0; }
  void SetHidden(bool hidden);
  // Takes over what of the label and the icon comes from the annotation.
  void UpdateLabelSuffix();
  uint32_t UpdateType();
  uint32_t GetType() const;
  // Whether the annotation, or one above it, is not to be seen.
  bool IsGreyed(const LHxContext& context) const;
  bool IsHiddenInDocument(const LHxContext& context) const;

  using KVxEntryFrame::Text;
  uint32_t FontStyle(const LHxContext& context) const override;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  bool OnEvent(const UloEvent* event) override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(flags_);
    a(spare_);
    a.Since(1, type_, YLxAnnotationBrowserUtil::kUnknownType);
    a.Since(1, suffix_, std::wstring());
  }

 private:
  KVx3daEntry() = default;
  void Begin(const UloRef<YRx3daItem>& subject);
  void SetFlag(uint32_t bits, bool on) { flags_ = on ? flags_ | bits : flags_ & ~bits; }
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  HWxResult PostRestore(uint16_t stored) override;

  UloField<uint32_t> flags_;
  UloField<uint32_t> spare_;  // stored, but of no use yet
  UloField<uint32_t> type_ = YLxAnnotationBrowserUtil::kUnknownType;
  UloField<std::wstring> suffix_;
};
