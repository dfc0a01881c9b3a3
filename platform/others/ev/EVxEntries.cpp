/*
 * Creates the rows below a construction bucket and writes their labels. Registration and creation
 * both expand EVX_GROUP_ENTRIES, so its order is the order of the rows.
 */
#include "others/ev/EVxEntries.h"

#include "hwx/HWxStringResource.h"
#include "ulo/Ulo.h"

ULO_REGISTER(EVxSubGroupEntry)
#define EVX_REGISTER(Class, ...) ULO_REGISTER(Class)
EVX_GROUP_ENTRIES(EVX_REGISTER)

std::vector<UloRef<EVxSubGroupEntry>> EVxSubGroupEntry::AddGroups(const UloRef<YLxBucketEntry>& bucket) {
  std::vector<UloRef<EVxSubGroupEntry>> groups;
  auto add = [&]<class Entry>(std::type_identity<Entry>, std::uint32_t label) {
    // Each row receives the one before it, null for the first.
    const UloRef<LHxEntry> previous = groups.empty() ? UloRef<LHxEntry>() : groups.back();
    groups.emplace_back(Ulo::New<Entry>(Ulo::SegmentOf(bucket), HWxUtil::LoadHWxMessage(label), bucket,
                                        bucket->GetCollector(), previous, bucket->GetSceneNode(), false));
  };
#define EVX_ADD(Class, label, ...) add(std::type_identity<Class>(), label);
  EVX_GROUP_ENTRIES(EVX_ADD)
  return groups;
}

std::wstring EVxSubGroupEntry::Text(const LHxContext& context) const {
  // The count is read anew on each call: label A with three bodies gives "A (3)".
  return YLxConstructionEntry::Text(context) + L" (" + std::to_wstring(GetCount()) + L")";
}
