#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryBase.h"
#include "lh/KVxEntryIconMapper.h"

class GZxSceneDoc;
class KVxEndOfComputeEntry;
class KVxViewRepFolderEntry;
class QNxPart;

// The part, at the top of the browser. In a document with flat patterns each representation of the part has one, below
// an entry of the document.
class KVxPartEntry : public KVxEntryBase, public KVxIconKeys<KVxPartEntry> {
  ULO_PERSISTENT(KVxPartEntry, KVxEntryBase, 1, L"{F7676AB1-3618-11D2-8012-00A0C9C794D6}")

 public:
  enum EState : uint32_t { E_Representation = 0x200, E_Folded = 0x400 };  // the second comes with the first only

  KVxPartEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxPart>& part);
  KVxPartEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& part, const UloRef<LHxEntry>& anchor = {},
               bool before = true);

  UloRef<QNxPart> Part() const;
  UloRef<KVxViewRepFolderEntry> FindViewRepFolderEntry() const;

  bool IsFolded() const { return StateFlagIsSet(E_Folded); }
  bool IsFlatPattern() const { return StateFlagIsSet(E_Representation) && !IsFolded(); }
  void SetFoldedRep(bool folded) { SetStateFlag(E_Representation | E_Folded, folded); }

  // Chooses the icon anew after the kind of part may have changed; it is then to be refreshed.
  void SetIconSwitch();
  // Refreshes the row without the entries below, which Touch makes.
  bool TouchPartIcon(KVxEntryManager* manager, ETouchHint hint, void* data) {
    return KVxEntryBase::Touch(manager, hint, data);
  }

  using KVxEntryBase::Text;
  using KVxEntryBase::Touch;
  COLORREF BackgroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  std::wstring StateIconTooltip(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanRename(const LHxContext& context) const override;
  void CreateModifiers(const LHxContext& context) const override;
  void GetEventSet(UloEventSet&, UloNotifier::ETiming&) const override {}
  std::wstring GetHowToHelp() const override;
  void DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) override;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  void RefreshIcon() override;
  void RefreshLabel() override;
  const HWxGUID& GetIconGuid() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a(endOfPart_);
    if (a.Revision() >= 1) a.template As<uint8_t>(iconSwitch_);
    a.template Base<KVxEntryBase>(this);
  }

 protected:
  KVxPartEntry() = default;
  void OnDelete() override;

 private:
  void EnsureChildEntries(KVxEntryManager* manager);

  UloField<UloRef<KVxEndOfComputeEntry>> endOfPart_;
  UloField<KVxEntryIconMapper::EIconSwitch> iconSwitch_ = KVxEntryIconMapper::E_Normal;
  mutable HWxGUID iconKey_;  // found anew at each call for it
};
