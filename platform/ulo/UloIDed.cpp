/*
 * Gives persistent objects and references their common behaviour. An object gets its slot from the
 * segment in whose memory it is built; a reference goes through that slot and loads the segment
 * when the object is still unread.
 */
#include "ulo/UloIDed.h"

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloDump.h"
#include "ulo/UloException.h"
#include "ulo/UloLoader.h"
#include "ulo/UloStream.h"

const UloMetaType* UloIDed::Meta() {
  static const UloMetaType meta({"UloIDed", 0, HWxGUID::FromName("UloIDed"), nullptr, sizeof(UloIDed), nullptr,
                                 &UloAccess::Fields<UloIDed, UloBaseStream>, &UloAccess::Fields<UloIDed, UloStream>,
                                 typeid(UloIDed).name()});
  return &meta;
}

// Finds the segment from the object's own address, so it works only in memory that comes from a
// UloHeap.
UloIDed::UloIDed() : slot_(UloHeap::SegmentOf(this)->Attach(this)) {}

bool UloIDed::IsTransient() const { return Segment()->IsTransient(); }

std::wstring UloIDed::Dump_Name() const {
  std::string_view name = GetMeta()->Name();
  return std::wstring(name.begin(), name.end());
}

void UloIDed::Dump_Attributes(std::vector<std::pair<std::wstring, std::wstring>>& attributes) const {
  // Fields serves reading and writing alike and is therefore not const.
  auto fields = ulo::Describe(const_cast<UloIDed&>(*this));
  std::move(fields.begin(), fields.end(), std::back_inserter(attributes));
}

HWxResult UloIDed::PostClone(const UloIDed&, UloCloneCommander&) { return {}; }

HWxResult UloIDed::PostRestore(uint16_t) { return {}; }

uint16_t UloIDed::StoredRevision(const UloMetaType* base) { return UloLoader::StoredRevision(base); }

UloRefBase::UloRefBase(const UloIDed* object) {
  if (!object) return;
  slot_ = object->Slot();
  key_ = slot_->key;
}

UloIDed* UloRefBase::Read() const {
  if (!Live() || slot_->state != UloSlot::State::Unread || !slot_->segment) return nullptr;
  if (!slot_->segment->Load().IsOk()) return nullptr;
  // Loading can succeed as a whole and still leave this object out, for instance when its fields
  // were unreadable.
  return IsLoaded() ? slot_->object : nullptr;
}

void UloRefBase::Missing() const { throw UloException(0xE04BF003, "ulo\\UloRef", 47); }

bool UloRefBase::IsA(const UloMetaType* type) const { return HasTarget() && type->IsMetaBaseOf(slot_->type); }
