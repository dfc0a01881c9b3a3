/*
 * Stores the faults found in bodies and counts those that are active. The analyst maps a body and
 * the index of an error code to a container, made when the first such error is added, and the
 * container holds the records in order of arrival. Suppressing changes only the active flag of
 * records, while DeleteErrors removes containers along with their records.
 */
#include "others/wv/WVxDataAnalyst.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(WVxErrorRecord)
ULO_REGISTER(WVxErrorRecordContainer)
ULO_REGISTER(WVxDataAnalyst)

UloRef<WVxErrorRecord> WVxErrorRecordContainer::AddRecord() {
  // The index given to a record is its position in the list, which NextActiveRecord relies on.
  // Records must therefore not be removed singly or reordered.
  const auto index = static_cast<std::uint32_t>(records_.size());
  const UloRef<WVxErrorRecord> record(Ulo::New<WVxErrorRecord>(Segment(), index));
  records_.Append(record);
  return record;
}

std::size_t WVxErrorRecordContainer::CountActive() const {
  return static_cast<std::size_t>(
      std::count_if(records_.begin(), records_.end(),
                    [](const UloRef<WVxErrorRecord>& record) { return record && record->IsActive(); }));
}

UloRef<WVxErrorRecord> WVxErrorRecordContainer::NextActiveRecord(const UloRef<WVxErrorRecord>& record) const {
  // Null starts from the beginning; after the record with index 2 the search goes on at 3.
  // Inactive records are passed over, and null comes back at the end, so a caller can loop until
  // then.
  const std::size_t first = record ? record->GetNameIndex() + 1 : 0;
  for (std::size_t i = first; i < records_.size(); ++i) {
    const UloRef<WVxErrorRecord>& next = records_.Get()[i];
    if (next && next->IsActive()) return next;
  }
  return {};
}

void WVxErrorRecordContainer::SetActive(bool active) {
  for (const UloRef<WVxErrorRecord>& record : *records_) {
    if (record) record->SetActive(active);
  }
}

void WVxErrorRecordContainer::OnDelete() {
  // The records belong to the container and go with it, so DeleteErrors needs to delete only
  // containers.
  for (const UloRef<WVxErrorRecord>& record : *records_) Ulo::Delete(record);
}

UloRef<QNxBody> WVxDataAnalyst::BodyOf(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  // A base feature holds its body as an input, so asking it for an output body would miss it.
  const bool isBase = feature->GetTemplateGUID() == QNxBase::g_guid;
  return isBase ? feature->State<QNxBody>(QNxBase::kInput) : feature->GetOutputBody();
}

std::span<const std::uint32_t> WVxDataAnalyst::GetErrorCodes() {
  // The position of a code is the index in the container keys. Moving one would give existing
  // records another meaning; new codes belong at the end.
  static constexpr std::uint32_t codes[] = {0x604BF301, 0x604BF302, 0x604BF303, 0x604BF304};
  return codes;
}

bool WVxDataAnalyst::GetErrorCodeIndex(std::uint32_t code, std::uint32_t& index) {
  const auto codes = GetErrorCodes();
  const auto found = std::find(codes.begin(), codes.end(), code);
  if (found == codes.end()) return false;
  // For 0x604BF303 the index is 2. An unknown code leaves the caller's index untouched.
  index = static_cast<std::uint32_t>(found - codes.begin());
  return true;
}

UloRef<WVxErrorRecordContainer> WVxDataAnalyst::GetErrorContainer(const UloRef<QNxBody>& body,
                                                                  std::uint32_t index) const {
  const auto found = containers_->find({body, index});
  return found == containers_->end() ? UloRef<WVxErrorRecordContainer>() : found->second;
}

std::uint32_t WVxDataAnalyst::TotalNumberOfActiveErrors(const UloRef<QNxBody>& body) const {
  std::size_t total = 0;
  for (std::uint32_t index = 0; index < GetErrorCodes().size(); ++index) {
    if (const auto container = GetErrorContainer(body, index)) total += container->CountActive();
  }
  return static_cast<std::uint32_t>(total);
}

UloRef<WVxErrorRecord> WVxDataAnalyst::AddError(const UloRef<QNxBody>& body, std::uint32_t index) {
  // With four codes, indexes 0 to 3 are accepted; 4 or a null body adds nothing and returns null.
  if (!body || index >= GetErrorCodes().size()) return {};
  UloRef<WVxErrorRecordContainer> container = GetErrorContainer(body, index);
  if (!container) {
    container = UloRef<WVxErrorRecordContainer>(Ulo::New<WVxErrorRecordContainer>(Segment()));
    containers_.Put({body, index}, container);
  }
  return container->AddRecord();
}

void WVxDataAnalyst::DeleteErrors(const UloRef<QNxBody>& body) {
  for (std::uint32_t index = 0; index < GetErrorCodes().size(); ++index) {
    // The container is looked up and deleted before its entry is dropped, since the entry is the
    // way to reach it.
    Ulo::Delete(GetErrorContainer(body, index));
    containers_.Drop({body, index});
  }
}

void WVxDataAnalyst::SetErrorsActive(const UloRef<QNxBody>& body, bool active) {
  for (std::uint32_t index = 0; index < GetErrorCodes().size(); ++index) {
    // Records stay in place, so faults count again after unsuppressing without a new check.
    if (const auto container = GetErrorContainer(body, index)) container->SetActive(active);
  }
}
