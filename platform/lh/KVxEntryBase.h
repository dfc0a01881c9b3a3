#pragma once

#include <optional>

#include "hwx/HWxGUID.h"
#include "lh/LHxEntry.h"

class KVxEntryManager;
class QNxNode;

// Base of the entries of a part document: a label, a state and an icon that follow the node it shows.
class KVxEntryBase : public LHxEntry {
  ULO_PERSISTENT(KVxEntryBase, LHxEntry, 0)

 public:
  enum ETouchHint : uint32_t { E_All = 0x1, E_Name = 0x2, E_Own = 0x4, E_State = 0x8 };  // E_Own is free for the class
  // The bits from 0x100 up belong to the classes.
  enum EState : uint32_t {
    kSuppressed = 0x1,
    kUnlisted = 0x2,  // set by classes whose rows come and go
    kInvisible = 0x4,
    kWarning = 0x8,
    kError = 0x10,
    kBelowStopNode = 0x20,
    kInactive = 0x40,
    kGrey = kSuppressed | kBelowStopNode | kInactive,
    kDimmed = kGrey | kInvisible,
    kNormalColor = 0x100,
  };

  // Brings the entry in line with its subject, as far as the hint asks. Overrides do their part and end with the
  // base's, which does what of state and name they have not done. Nothing else is touched.
  virtual bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data);
  bool Touch(KVxEntryManager* manager, uint32_t hint) { return Touch(manager, ETouchHint(hint), nullptr); }
  void UpdateNodeState(const UloRef<QNxNode>& node);
  void UpdateNodeName(const UloRef<QNxNode>& node);
  virtual void RefreshIcon();
  virtual void RefreshLabel();

  virtual const HWxGUID& GetIconGuid() const { return HWxGUID::c_nil; }  // the icon key
  virtual std::wstring DefaultPrefix() const;
  virtual bool FunctionalInCurrentContext(const LHxContext&) const { return true; }
  // Whether the active design view says how the subject is shown. Known by the library that has design views.
  virtual bool HasDesignViewOverride(const LHxContext& context, bool& shown) const;
  static inline bool (*s_pDesignViewOverrideFn)(const KVxEntryBase&, const LHxContext&, bool& shown) = nullptr;
  // Whether the subject is shown: as the design view says or, without one, as the node is.
  virtual bool IsShown(const LHxContext& context) const;
  // Whether the row lies below an assembly that a simpler part stands for. Known by the library that has such entries.
  bool IsUnderSubstitute() const { return s_pUnderSubstituteFn && s_pUnderSubstituteFn(*this); }
  static inline bool (*s_pUnderSubstituteFn)(const KVxEntryBase&) = nullptr;
  // Stands where it was put, whatever the order of the nodes.
  virtual bool KeepsPlace() const { return false; }
  virtual bool IsWorkPlaneType() const { return false; }
  virtual bool IsWorkAxisType() const { return false; }
  virtual bool IsWorkPointType() const { return false; }
  virtual uint32_t Index() const { return 0; }

  bool StateFlagIsSet(uint32_t bits) const { return (state_ & bits) != 0; }
  void SetStateFlag(uint32_t bits, bool on = true) { state_ = on ? state_ | bits : state_ & ~bits; }
  void SyncStateFlag(const UloRef<KVxEntryBase>& from, uint32_t bit);
  // Sets the label.
  void Text(const std::wstring& label);
  const std::wstring& Label() const { return label_; }
  // The label is the default prefix with a number.
  bool IsNumbered() const { return numbered_; }
  int16_t Number() const { return number_; }
  uint32_t IconIndex() const { return icon_; }
  void SetIconIndex(uint32_t icon) { icon_ = icon; }
  // The one that has mapped it to its subject; null before.
  const UloRef<KVxEntryManager>& Manager() const { return manager_; }

  static std::wstring GetTooltipFromHospital(const UloRef<UloIDed>& node);

  // The user is renaming: what hears of the new label must not take it for a default one.
  static bool GetUserRename() { return userRename_; }
  static void SetUserRename(bool renaming) { userRename_ = renaming; }

  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override { return icon_; }
  std::wstring Text(const LHxContext& context) const override { return label_; }
  std::wstring StateIconTooltip(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext&) const override { return !StateFlagIsSet(kUnlisted); }
  std::wstring EditableText(const LHxContext& context) const override { return label_; }
  bool OnEvent(const UloEvent* event) override;
  LHx::_LHxIconContext GetIconContext(const LHxContext& context) const override;
  void DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) override;
  bool GetVisibility(const LHxContext&, bool = false) const override { return !StateFlagIsSet(kInvisible); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<LHxEntry>(this);
    a(label_);
    a(numbered_);
    a(number_);
    a(state_);
    a(icon_);
    a(manager_);
  }

 protected:
  using LHxEntry::LHxEntry;
  KVxEntryBase() = default;
  // Sets the number in the label of a class that reads labels by itself; none when it is not the default prefix with a
  // number.
  void SetNumber(std::optional<int16_t> number);
  void OnDelete() override;
  void Appeared() override;

 private:
  friend class KVxEntryManager;

  UloField<std::wstring> label_;
  UloField<bool> numbered_;
  UloField<int16_t> number_;
  UloField<uint32_t> state_;
  UloField<uint32_t> icon_ = LHx::kNoIcon;
  UloField<UloRef<KVxEntryManager>> manager_;
  bool stateDone_ = false;  // in the running touch
  bool nameDone_ = false;
  static inline bool userRename_ = false;
};
