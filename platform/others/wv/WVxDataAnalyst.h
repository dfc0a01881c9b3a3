#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "ulo/UloIDed.h"

class QNxBody;
class QNxFeature;
class QNxImportFileObjectCollector;

// A fault found on a body. It is active until it is repaired.
class WVxErrorRecord : public UloIDed {
  ULO_PERSISTENT(WVxErrorRecord, UloIDed, 0)

 public:
  explicit WVxErrorRecord(std::uint32_t nameIndex) : nameIndex_(nameIndex) {}

  std::uint32_t GetNameIndex() const { return nameIndex_; }
  bool IsActive() const { return active_; }
  void SetActive(bool active) { active_ = active; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(nameIndex_);
    a(active_);
  }

 private:
  WVxErrorRecord() = default;

  UloField<std::uint32_t> nameIndex_;
  UloField<bool> active_{true};
};

// The faults of one kind on one body.
class WVxErrorRecordContainer : public UloIDed {
  ULO_PERSISTENT(WVxErrorRecordContainer, UloIDed, 0)

 public:
  UloRef<WVxErrorRecord> AddRecord();
  bool HasActiveErrors() const { return CountActive() > 0; }
  std::size_t CountActive() const;
  void SetActive(bool active);
  // The first after a null record, null after the last.
  UloRef<WVxErrorRecord> NextActiveRecord(const UloRef<WVxErrorRecord>& record) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(records_);
  }

 private:
  void OnDelete() override;

  UloField<std::vector<UloRef<WVxErrorRecord>>> records_;
};

// Keeps the geometric faults of imported bodies.
class WVxDataAnalyst : public UloIDed {
  ULO_PERSISTENT(WVxDataAnalyst, UloIDed, 0)

 public:
  static constexpr std::uint32_t kInvalidGeometry = 3;  // index of the faults that the modeler finds

  explicit WVxDataAnalyst(const UloRef<QNxImportFileObjectCollector>& importObject) : importObject_(importObject) {}

  // The body of a feature that an analysis is about: of a base feature the one that was brought in.
  static UloRef<QNxBody> BodyOf(const UloRef<QNxFeature>& feature);

  // The kinds of faults, in the order in which the browser lists them. A code is the id of its message.
  static std::span<const std::uint32_t> GetErrorCodes();
  static bool GetErrorCodeIndex(std::uint32_t code, std::uint32_t& index);

  // The faults of one kind on a body; null for an unknown index, and when none was found.
  UloRef<WVxErrorRecordContainer> GetErrorContainer(const UloRef<QNxBody>& body, std::uint32_t index) const;
  std::uint32_t TotalNumberOfActiveErrors(const UloRef<QNxBody>& body) const;
  UloRef<WVxErrorRecord> AddError(const UloRef<QNxBody>& body, std::uint32_t index);
  void DeleteErrors(const UloRef<QNxBody>& body);
  void SetErrorsActive(const UloRef<QNxBody>& body, bool active);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(importObject_);
    a(containers_);
  }

 private:
  using Place = std::pair<UloRef<QNxBody>, std::uint32_t>;

  WVxDataAnalyst() = default;

  UloField<UloRef<QNxImportFileObjectCollector>> importObject_;
  UloField<std::map<Place, UloRef<WVxErrorRecordContainer>>> containers_;
};
