#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryBase.h"
#include "qn/feature/QNxFeature.h"

class GZxSceneDoc;
class KVxBodyEntry;
class QNxImportFileObjectCollector;
class QNxTemplateIconAttribute;
class YLxReferenceFeatureEntry;

// A feature. It stands below the part and below each body that the feature makes or changes; below it stand the bodies
// that the feature uses up.
class KVxFeatureEntry : public KVxEntryBase, public KVxIconKeys<KVxFeatureEntry> {
  ULO_PERSISTENT(KVxFeatureEntry, KVxEntryBase, 3, L"{F7676AB2-3618-11D2-8012-00A0C9C794D6}")

 public:
  enum EState : uint32_t {
    E_Adaptive = 0x200,
    E_BodiesHidden = 0x400,  // all that it makes
    E_GoodBody = 0x800,      // of a base feature, as is E_BadBody
    E_Shared = 0x1000,
    E_BrokenLink = 0x2000,
    E_AllG2 = 0x4000,
    E_BadBody = 0x8000,
    E_MovesBody = 0x10000,  // of a direct edit, as are the following
    E_RotatesBody = 0x20000,
    E_SnapsBody = 0x40000,
    E_ScalesBody = 0x80000,
  };

  KVxFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxFeature>& feature);
  KVxFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxFeature>& feature,
                  const UloRef<LHxEntry>& anchor = {}, bool before = true);

  // The entry of a node when it is a feature; null for none.
  static UloRef<KVxFeatureEntry> GetFeatureEntry(GZxSceneDoc* document, const UloRef<QNxNode>& node);
  // Puts a mark below the entry that another document refers to its feature.
  static UloRef<YLxReferenceFeatureEntry> CreateReferenceFeatureEntry(const UloRef<KVxFeatureEntry>& entry);

  UloRef<QNxFeature> Feature() const { return UloRef<QNxFeature>(Subject()); }
  int32_t EntityNumber() const { return entityNumber_; }  // of the bodies in an imported feature; -1: not counted

  // The key of the icon comes from the feature's template, when it is first asked for, or is given. The null key has it
  // taken from the template again.
  const HWxGUID& GetIconGuid() const override;
  virtual void SetIconGuid(const HWxGUID& key) { iconKey_ = key; }
  virtual void UpdateNodeInfo(const UloRef<QNxNode>& node);
  virtual bool LoadUKestrelCustomIcon() const;
  bool Is_uKestrelWithCustomIcon() const;  // a catalog feature with an icon of its own

  // The group of the feature, told by its icon key
  bool IsSurfaceFeature() const;
  bool IsPartTypeAffectFeature() const;       // may make a solid part one of surfaces, or the reverse
  bool IsDummyBodyNodeAffectFeature() const;  // shows below it which bodies it works on

  static std::wstring GetIFOTooltip(const UloRef<QNxFeature>& feature,
                                    const UloRef<QNxImportFileObjectCollector>& collector,
                                    const UloRef<KVxEntryBase>& entry);

  using KVxEntryBase::Text;
  using KVxEntryBase::Touch;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanRename(const LHxContext& context) const override;
  LHx::_LHxIconContext GetIconContext(const LHxContext& context) const override;
  std::wstring GetHowToHelp() const override;
  void DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) override;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  void RefreshIcon() override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(iconKey_);
    a.Since(1, instanceKey_, std::wstring());
    a.Since(2, extendedName_, std::wstring());
    a.Since(3, entityNumber_, kNotCounted);
  }

 protected:
  KVxFeatureEntry() = default;
  // Brings the entry below the bodies of its feature, and what shows of bodies below it, up to date.
  void UpdateBodyEntries(KVxEntryManager* manager);
  void UpdateRepairEnvEntries(KVxEntryManager* manager);

 private:
  using Bodies = std::vector<UloRef<QNxBody>>;
  using BodyEntries = std::vector<UloRef<KVxBodyEntry>>;
  static constexpr int32_t kNotCounted = -1;

  HWxGUID GetIconGuidForDisplay() const;
  bool GetUKestrelCustomIconAttr(UloRef<QNxTemplateIconAttribute>& attribute) const;
  bool IsGloballyOff(const LHxContext& context) const;

  void UpdateFlags(const UloRef<QNxFeature>& feature);
  void UpdateBaseFlags(const UloRef<QNxFeature>& feature);
  void TellOthers(KVxEntryManager* manager, ETouchHint hint);
  void UpdateEntityNumber();

  void ListFeature(KVxEntryManager* manager, const UloRef<QNxFeature>& feature, bool places, bool keeps);
  UloRef<KVxEntryBase> StandInForBodies(KVxEntryManager* manager, const UloRef<QNxFeature>& feature);
  static BodyEntries LeaveBodies(const UloRef<KVxEntryBase>& entry, const Bodies& kept);
  void LeaveOwnBodies();
  void ListBodies(KVxEntryManager* manager, const UloRef<QNxFeature>& feature);

  mutable UloField<HWxGUID> iconKey_;  // found when it is asked for
  UloField<std::wstring> instanceKey_;
  UloField<std::wstring> extendedName_;
  UloField<int32_t> entityNumber_ = kNotCounted;
};
