/*
 * Declares the browser row of one design view and the folder row that holds such rows. The setters
 * for the active mark and the lock are private and open to the folder as a friend, so that these
 * states change where the folder handles its events. A row answers for its own name and icons,
 * while the folder picks the active row and puts its name into its own text.
 */
#pragma once

#include "browser/KVxIconKeys.h"
#include "gz/GZxDesignView.h"
#include "lh/KVxEntryFrame.h"
#include "qn/part/QNxPart.h"

class KVxPartDoc;

// A design view; the master view has no object.
class KVxViewRepEntry final : public KVxEntryFrame<KVxViewRepEntry, GZxDesignView>,
                              public KVxIconKeys<KVxViewRepEntry> {
  ULO_PERSISTENT(KVxViewRepEntry, KVxEntryBase, 0, L"{B4278FFF-BB1E-42D1-A750-5AAEC57680CE}")

 public:
  enum EFlag : uint32_t { E_Master = 0x1, E_Locked = 0x10 };
  // Kept in a field of its own: this bit has the same value as E_Master, so each enum must go with
  // its own test function.
  enum ETransientFlag : uint32_t { E_Active = 0x1 };

  static constexpr KVxEntryFacts kFacts{.icon = &guidViewRep, .observes = KVxEntryFacts::E_ChildOnly};
  using KVxEntryFrame::KVxEntryFrame;

  uint32_t GetFlags() const { return flags_; }
  // True when at least one of the bits is set, not only when all are. Icon relies on this to treat
  // a master or a locked view alike.
  bool IsFlagOn(uint32_t bits) const { return (flags_ & bits) != 0; }
  void SetFlag(uint32_t bits) { flags_ = flags_ | bits; }
  bool IsTransientFlagOn(uint32_t bits) const { return (transientFlags_ & bits) != 0; }
  std::wstring Name() const;

  using KVxEntryFrame::Text;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext&) const override { return Name(); }
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanRename(const LHxContext& context) const override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;

  template <class Archive>
  void Fields(Archive& a) {
    // The order of these calls is the order in the stored data, so a change to it would misread
    // existing documents. The transient flags pass through the archive too.
    a.template Base<KVxEntryBase>(this);
    a(flags_);
    a(transientFlags_);
  }

 private:
  friend class KVxViewRepFolderEntry;
  KVxViewRepEntry() = default;
  // Changes this row alone; the folder has to clear the row marked before.
  void SetActive(bool active);
  void SetLocked(bool locked);

  UloField<uint32_t> flags_;
  UloField<uint32_t> transientFlags_;
};

// Holds the design views of a part, the master view first, and follows them.
class KVxViewRepFolderEntry final : public KVxEntryFrame<KVxViewRepFolderEntry, QNxPart> {
  ULO_PERSISTENT(KVxViewRepFolderEntry, KVxEntryBase, 0, L"{18BAA333-F7CE-48AE-A747-4FBF027714E2}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .rename = KVxEntryFacts::E_Never, .observes = KVxEntryFacts::E_ChildOnly, .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;

  using KVxEntryFrame::Text;
  std::wstring Text(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  uint32_t OpenIcon(const LHxContext&) const override;
  // kFacts names no icon for the folder, so the identity of the class serves as the key.
  const HWxGUID& GetIconGuid() const override { return Meta()->GetID(); }
  bool OnEvent(const UloEvent* event) override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;

 private:
  KVxViewRepFolderEntry() = default;
  void OnDelete() override;
  UloRef<KVxViewRepEntry> ActiveEntry() const;
  // The document must not be null; OnEvent has checked it and its entry manager before the call.
  void MarkActive(KVxPartDoc* document, const UloRef<GZxDesignView>& activated);
};
