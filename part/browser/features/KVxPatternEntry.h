/*
 * Declares the rows that show a pattern in the browser: the pattern's own row, a row for an
 * occurrence and a row for a repeated solid body. The pattern's row makes the other two, keeps
 * them in its fields and deletes them when they are no longer needed; they hold it as their
 * subject. The fields are stored with the document, so Fields must go on reading the older
 * revisions.
 */
#pragma once

#include "browser/features/KVxFeatureEntry.h"
#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxPattern.h"

class KVxFolderEntry;

// A pattern. Below it stand a folder with what it repeats, and its occurrences, each with the nodes made for it.
class KVxPatternEntry final : public KVxFeatureEntry, public KVxIconKeys<KVxPatternEntry> {
  ULO_PERSISTENT(KVxPatternEntry, KVxFeatureEntry, 3, L"{E82BC461-3782-11D2-8012-00A0C9C794D6}")

 public:
  using KVxFeatureEntry::KVxFeatureEntry;

  // Null when the subject is missing or is not a pattern; callers check before use.
  UloRef<QNxPattern> Pattern() const { return UloRef<QNxPattern>(Subject()); }

  using KVxFeatureEntry::Touch;
  std::wstring GetHowToHelp() const override;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  void GoodbyeChild(const LHxEntry* child) override;  // told by the folder, too
  const HWxGUID& GetIconGuid() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a(folder_);
    a(shown_);
    a(occurrences_);
    // Revisions 1 and 2 stored a single entry, which OneEntry turns into a list; revision 0 stored
    // none, so the list stays empty until a full touch fills it.
    if (a.Revision() >= 3) {
      a(partEntries_);
    } else if (a.Revision() > 0) {
      a.template As<OneEntry>(partEntries_);
    }
    // Data from before revision 2 has no kind and starts as E_OfFeatures; the next full touch
    // works out the real one.
    a.Since(2, kind_, E_OfFeatures);
    a.template Base<KVxFeatureEntry>(this);
  }

 private:
  enum EKind : int8_t { E_OfFeatures = 0, E_Rectangular, E_Circular, E_Mirror, E_SketchDriven };  // but one: of a part

  // Older patterns repeated one body.
  struct OneEntry {
    OneEntry() = default;
    // Keeps just the first entry of a list: three entries become one, and an empty list becomes a
    // null entry.
    explicit OneEntry(const Entries& entries) : entry(entries.empty() ? UloRef<LHxEntry>() : entries.front()) {}
    // A null entry gives an empty list, not a list with a null in it.
    explicit operator Entries() const { return entry.IsNull() ? Entries() : Entries{entry}; }
    template <class Visit>
    void Members(Visit visit) {
      visit(entry);
    }
    UloRef<LHxEntry> entry;
  };

  KVxPatternEntry() = default;
  // Needs a manager and a pattern that is not null; Touch checks both.
  void BringChildrenInLine(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern);
  void ListParticipants(KVxEntryManager* manager, const QNxNodes& participants);
  bool ListSolids(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern);
  void NestNodes(KVxEntryManager* manager, const UloRef<QNxPattern>& pattern);
  void NestNode(KVxEntryManager* manager, const UloRef<QNxNode>& node, const UloRef<LHxEntry>& occurrence);
  UloRef<KVxEntryBase> MakeChild(KVxEntryManager* manager, const UloMetaType* type, const UloRef<LHxEntry>& parent,
                                 uint32_t number = 0);

  // Null until a full touch has made it.
  UloField<UloRef<KVxFolderEntry>> folder_;
  // Holds participants' rows, which belong to their own nodes, next to the solid body rows made
  // here. It must change together with the folder's children, or ListParticipants would skip or
  // repeat rows.
  UloField<Entries> shown_;        // in the folder
  // Occurrence n stands at index n - 1.
  UloField<Entries> occurrences_;  // by number
  // Emptied and filled again on each full touch, so do not keep references to these rows.
  UloField<Entries> partEntries_;  // one for each solid body that is repeated; they stand in the folder, too
  UloField<int8_t> kind_;
};

// Row for one place of a pattern, numbered from 1
class KVxPatternOccuranceEntry final : public KVxEntryFrame<KVxPatternOccuranceEntry, KVxPatternEntry> {
  ULO_PERSISTENT(KVxPatternOccuranceEntry, KVxEntryBase, 0, L"{761C4FA0-57DC-11D2-8018-00A0C9C794D6}")

 public:
  static constexpr KVxEntryFacts kFacts{.help = L"KV_Occurrence",
                                        .text = 0x604B5F53,
                                        .filters = {LHx::kHideOccurrences},
                                        .rename = KVxEntryFacts::E_Never};

  KVxPatternOccuranceEntry(const UloRef<LHxEntry>& parent, const UloRef<KVxPatternEntry>& pattern, uint32_t number,
                           const UloRef<LHxEntry>& anchor, bool before)
      : KVxEntryFrame(parent, pattern, anchor, before), number_(number) {}

  uint32_t Index() const override { return number_; }
  const HWxGUID& GetIconGuid() const override { return Meta()->GetID(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    // Stored after the base class's fields; reading relies on the same order.
    a(number_);
  }

 protected:
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;

 private:
  KVxPatternOccuranceEntry() = default;

  // Never renumbered: rows are added and removed at the end alone.
  UloField<uint32_t> number_;
};

// A solid body that a pattern of the part repeats.
class KVxPatternPartEntry final : public KVxEntryFrame<KVxPatternPartEntry, KVxPatternEntry> {
  ULO_PERSISTENT(KVxPatternPartEntry, KVxEntryBase, 0, L"{2AC37C16-7E14-4498-A7CB-59C3216654FF}")

 public:
  static constexpr KVxEntryFacts kFacts{.hiddenUnderSubstitute = true, .rename = KVxEntryFacts::E_Never};

  KVxPatternPartEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<KVxPatternEntry>& pattern);
  KVxPatternPartEntry(const UloRef<LHxEntry>& parent, const UloRef<KVxPatternEntry>& pattern,
                      const UloRef<LHxEntry>& anchor, bool before);

  using KVxEntryFrame::Touch;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  const HWxGUID& GetIconGuid() const override { return Meta()->GetID(); }

 private:
  KVxPatternPartEntry() = default;
};
