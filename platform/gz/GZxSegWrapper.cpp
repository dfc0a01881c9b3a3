/*
 * Looks the segment up by name again on each call and keeps no pointer to it, so one that is
 * created later is found without a new wrapper. Without a database the lookups give null and
 * Create fails.
 */
#include "gz/GZxSegWrapper.h"

#include "gz/GZxSceneDoc.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"

static constexpr HWxSource Fail{"gz\\GZxSegWrapper"};

UloSegment* GZxSegWrapper::Find() const {
  UloDatabase* database = document_->GetUloDb();
  return database ? database->FindSegment(name_) : nullptr;
}

UloSegment* GZxSegWrapper::Segment() const {
  UloSegment* segment = Find();
  return segment && segment->IsLoaded() ? segment : nullptr;
}

bool GZxSegWrapper::DoesSegmentExist() const { return Find() != nullptr; }

UloSegment* GZxSegWrapper::Open() const {
  UloSegment* segment = Find();
  return segment && segment->Load().IsOk() ? segment : nullptr;
}

HWxResult GZxSegWrapper::Create(std::uint32_t) {
  UloDatabase* database = document_->GetUloDb();
  if (!database) return Fail(0xE04BF020, 37, name_);
  if (!database->CreateSegment(name_, type_)) return Fail(0xE04BF021, 38, name_);
  return {};
}

void GZxSegWrapper::Clear() {
  // A segment that exists but isn't loaded is left alone. A non-null Segment() also means that the
  // document had a database.
  if (UloSegment* segment = Segment()) document_->GetUloDb()->Clear(segment);
}
