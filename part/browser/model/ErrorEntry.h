/*
 * Declares the two levels of rows that show faults in imported bodies: a group for each error
 * code, and below it a row for each record. Their common base stores body, code and number, and
 * asks the derived class for the feature and for the end of the text. The static builders of
 * ErrorEntry fill these fields after making a row, so a row made in another way has only the
 * defaults.
 */
#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "others/wv/WVxDataAnalyst.h"

class QNxBody;
class QNxFeature;
class QNxImportFileObjectCollector;

// Base of the entries for faults in imported bodies. They are coloured like the entry of the feature.
template <class Self, class Subject>
class KVxFaultEntry : public KVxEntryFrame<Self, Subject>, public KVxIconKeys<Self> {
 public:
  using KVxEntryFrame<Self, Subject>::KVxEntryFrame;

  const UloRef<QNxBody>& ErrorBody() const { return body_; }
  uint32_t ErrorCode() const { return code_; }  // the id of its message

  using KVxEntryBase::Text;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext&) const override {
    return KVxEntryIconMapper::GetIconIndex(this->GetIconGuid(), KVxEntryIconMapper::E_Normal);
  }
  std::wstring Text(const LHxContext&) const override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;

  template <class Archive>
  void Fields(Archive& a) {
    // The base comes first, then the three fields in this order. They carry no names, so another
    // order would not fit what is already stored.
    a.template Base<KVxEntryBase>(this);
    a(body_);
    a(code_);
    a(number_);
  }

 protected:
  // The builders in ErrorEntry also fill the fields of record rows. Those belong to another
  // instance of this template, which protected access alone would not open to them.
  friend class ErrorEntry;
  KVxFaultEntry() = default;

  UloField<UloRef<QNxBody>> body_;
  UloField<uint32_t> code_ = 0xFFFFFFFF;
  // Means two things: in a group the count of its active records, in a record its name index from
  // zero. Hence each derived class brings its own value for none.
  UloField<uint32_t> number_ = Self::kNoNumber;
};

// The faults of one kind, below the entry of the feature that made the body.
class ErrorEntry final : public KVxFaultEntry<ErrorEntry, KVxEntryBase> {
  ULO_PERSISTENT(ErrorEntry, KVxEntryBase, 0, L"{65BD9B9B-D3E8-45AB-A493-90E23F8C86FC}")

 public:
  static constexpr KVxEntryFacts kFacts{
      .icon = &KVxIconKeys<ErrorEntry>::guidErrorEntry, .rename = KVxEntryFacts::E_Never, .labelled = false};
  // A group that has not been filled counts as empty.
  static constexpr uint32_t kNoNumber = 0;
  using KVxFaultEntry::KVxFaultEntry;

  uint32_t Size() const { return number_; }
  // The subject of a group is the entry that it stands below.
  UloRef<KVxEntryBase> GetFeature() const { return Node(); }
  std::wstring Suffix() const;
  uint32_t OpenIcon(const LHxContext&) const override;

  // Brings the groups below an entry, and the records below them, in line with what the analyst of the collector
  // knows about the feature's body.
  static void BuildErrorEntries(KVxEntryManager* manager, const UloRef<QNxFeature>& feature,
                                const UloRef<KVxEntryBase>& parent,
                                const UloRef<QNxImportFileObjectCollector>& collector,
                                const LHxEntry::Entries& children);
  // Also sets the number of the group. The group needs its code before this call, since new
  // records copy it.
  static void BuildRecordEntries(KVxEntryManager* manager, const UloRef<QNxBody>& body,
                                 const UloRef<WVxErrorRecordContainer>& container, const UloRef<ErrorEntry>& group);

 private:
  ErrorEntry() = default;
};

class ErrorRecordEntry final : public KVxFaultEntry<ErrorRecordEntry, WVxErrorRecord> {
  ULO_PERSISTENT(ErrorRecordEntry, KVxEntryBase, 0, L"{EF681FF9-05D5-49F6-B9FC-201EAE9A3642}")

 public:
  static constexpr KVxEntryFacts kFacts{.icon = &KVxIconKeys<ErrorRecordEntry>::guidErrorRecordEntry,
                                        .rename = KVxEntryFacts::E_Never,
                                        .observes = KVxEntryFacts::E_Neither,
                                        .labelled = false};
  // Zero cannot stand for none here, as it is a real index.
  static constexpr uint32_t kNoNumber = 0xFFFFFFFF;

  ErrorRecordEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<WVxErrorRecord>& record)
      : KVxFaultEntry(arrangement, record) {
    // kFacts has E_Neither for observing, so each constructor starts what it needs: this one
    // follows the record, the other one the group.
    StartObservingSubject();
  }
  // Ends with its group.
  ErrorRecordEntry(const UloRef<LHxEntry>& group, const UloRef<WVxErrorRecord>& record,
                   const UloRef<LHxEntry>& anchor = {}, bool before = true)
      : KVxFaultEntry(group, record, anchor, before) {
    StartObservingEntry(group);
  }

  uint32_t ErrorNameIndex() const { return number_; }
  UloRef<WVxErrorRecord> ErrorRecord() const { return Node(); }
  UloRef<KVxEntryBase> GetFeature() const;  // the entry above its group
  // The index counts from zero, the name from one: index 4 reads "5". The value for none wraps
  // round and reads "0".
  std::wstring Suffix() const { return std::to_wstring(number_ + 1); }

 private:
  ErrorRecordEntry() = default;
};
