#pragma once

#include <optional>

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/part/QNxDeselTable.h"

// The table of a part family, or a folder or row of it. A row stands below the table and below the folder of its keys;
// whether the table uses explicit keys decides which of the two is shown.
class KVxDeselTableEntry final : public KVxEntryFrame<KVxDeselTableEntry, QNxDeselTableNode>,
                                 public KVxIconKeys<KVxDeselTableEntry> {
  ULO_PERSISTENT(KVxDeselTableEntry, KVxEntryBase, 4, L"{84FA6B6C-9010-11D4-96E2-0010B509BA2D}")

 public:
  enum EKind : uint16_t {  // stored
    E_Table,
    E_Folder,
    E_FactoryRow,
    E_Row,               // of a document that is no factory
    E_CatalogRow,        // of a family of catalog features
    E_FirstForm = 100,   // read from the first revision and not touched since
    E_SecondForm = 101,  // the same with the second
  };

  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideTables},
                                        .hiddenUnderSubstitute = true,
                                        .rename = KVxEntryFacts::E_Always,
                                        .labelled = false};

  KVxDeselTableEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxDeselTableNode>& subject);
  // Below the entry of the folded model it goes up in front of that: the table belongs to all forms of the part.
  KVxDeselTableEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxDeselTableNode>& subject,
                     const UloRef<LHxEntry>& anchor = {}, bool before = true);

  EKind GetKind() const { return kind_; }
  bool HasExplicitKeys() const;
  // Puts all rows of the table directly below it, and lets it use explicit keys.
  void ListRows();

  uint32_t StateIcon(const LHxContext& context) const override;
  using KVxEntryFrame::Text;
  std::wstring Text(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanExpand(const LHxContext& context) const override;
  std::wstring GetHowToHelp() const override;
  using KVxEntryFrame::Touch;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  const HWxGUID& GetIconGuid() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(activeRow_);
    a.Since(1, kind_, E_FirstForm);
    a.Since(4, rowName_, std::wstring());
  }

 protected:
  HWxResult PostRestore(uint16_t stored) override;
  HWxResult PostClone(const UloIDed& source, UloCloneCommander& commander) override;
  void Vanished() override;

 private:
  // A row that stands in two places is seen as one of its keys or, directly below the table, by its name.
  enum EPosition : uint8_t { E_ByKeys, E_ByName, E_Single, E_Elsewhere };

  KVxDeselTableEntry() = default;
  void Begin();
  // The place of the row as seen from there, and whether the table uses explicit keys.
  EPosition PositionInTable(const LHxContext& context, bool& explicitKeys) const;
  void RefreshState(const QNxDeselTableNode& node, const QNxDeselTable* ofFactory);
  void RefreshKind(const QNxDeselTableNode& node);

  UloField<bool> activeRow_;
  UloField<EKind> kind_;
  UloField<std::wstring> rowName_;               // of a factory's member
  mutable std::optional<bool> explicitKeys_;     // of a table; after opening it is asked when this is first needed
  static inline bool lastExplicitKeys_ = false;  // of the last table that went: new ones begin so
};
