#pragma once

#include "browser/KVxBrowserContext.h"
#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/part/QNxCrossReference.h"
#include "qn/sketch/QNxGeometry3.h"

// A work plane, axis or point: one that the user made, an element of the origin, or one of a coordinate system.
class KVxCGEntry final : public KVxEntryFrame<KVxCGEntry, QNxGeometry3, KVxKindEntryBase>,
                         public KVxIconKeys<KVxCGEntry> {
  ULO_PERSISTENT(KVxCGEntry, KVxEntryBase, 3, L"{50C73580-4295-11D2-8015-00A0C9C794D6}")

 public:
  enum EKind : uint8_t {  // stored
    E_Plane,
    E_Axis,
    E_Point,
    E_FixedPlane,
    E_FixedAxis,
    E_FixedPoint,
    E_XYPlane,
    E_XZPlane,
    E_YZPlane,
    E_XAxis,
    E_YAxis,
    E_ZAxis,
    E_CenterPoint,
  };
  enum EState : uint32_t {
    E_Adaptive = 0x200,
    E_Shared = 0x400,
    E_OfSystemX = 0x800,  // of a coordinate system: the axis, or those that span the plane; all three for the centre
    E_OfSystemY = 0x1000,
    E_OfSystemZ = 0x2000,
    E_OfSystem = E_OfSystemX | E_OfSystemY | E_OfSystemZ,
  };

  static constexpr KVxEntryFacts kFacts{
      .filters = {LHx::kHideWorkGeometry, LHx::kHideWorkFeatures}, .hiddenUnderSubstitute = true, .labelled = false};

  KVxCGEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxGeometry3>& subject);
  KVxCGEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxGeometry3>& subject, const UloRef<LHxEntry>& anchor = {},
             bool before = true);

  EKind GetKind() const { return kind_; }
  // Finds out by its direction or position which element of the origin it shows.
  void UpdateBaseState();
  bool HasValidCrossRefCache() const { return !cache_->IsEmpty(); }

  uint32_t StateIcon(const LHxContext& context) const override;
  using KVxEntryFrame::Text;
  std::wstring Text(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  bool CanRename(const LHxContext& context) const override;
  bool OnEvent(const UloEvent* event) override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;
  std::wstring GetHowToHelp() const override;
  void RefreshLabel() override;
  const HWxGUID& GetIconGuid() const override;
  std::wstring DefaultPrefix() const override;
  bool HasDesignViewOverride(const LHxContext& context, bool& shown) const override;
  bool IsWorkPlaneType() const override;
  bool IsWorkAxisType() const override;
  bool IsWorkPointType() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(kind_);
    a.Since(3, cache_, QNxCrossReference::Cache());
  }

 private:
  KVxCGEntry() = default;
  void Begin();
  void RefreshKind();
  void RefreshCache();
  void FollowSystem(KVxEntryManager* manager);
  bool IsHiddenByDocument(const LHxContext& context) const override;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;
  HWxResult PostRestore(uint16_t stored) override;

  UloField<EKind> kind_;
  UloField<QNxCrossReference::Cache> cache_;  // where the subject comes from
};
