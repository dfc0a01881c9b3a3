/*
 * Attaches named attribute sets to bodies, faces and other entities of a document. A segment of
 * its own has one root, a map from owners to holders, and each holder owns its sets. OwnerOf turns
 * an entity into the key of that map. FindHolder only looks, while CreateHolder makes the segment,
 * the root and the holder where they are lacking.
 */
#include "others/ow/OWxIFxAttribHost.h"

#include "hwx/HWxGuidForIFx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegmentType.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/UloKernelEntityWrapper.h"
#include "zo/handles/ZOxENTITY.h"

namespace {
constexpr HWxSource Fail{"ow\\OWxIFxAttribHost"};
constexpr std::uint32_t kNoBody = 0xE04BF230;

// The holders of a document by their owners.
class OWxAttribHolders : public UloIDed {
  ULO_PERSISTENT(OWxAttribHolders, UloIDed, 0)

 public:
  using Owner = OWxAttribHolder::Owner;

  // Without create, null means that nothing was ever attached, or that the root is gone.
  static OWxAttribHolders* Of(UloDatabase* database, bool create) {
    const std::wstring name = OWxIFxAttribHost::GetSegmentName();
    UloSegment* segment = database->FindSegment(name);
    if (!segment && create) segment = database->CreateSegment(name, OWxIFxAttribHost::AttribSegType());
    if (!segment) return nullptr;
    if (!segment->GetRoot(0) && create) {  // an undo leaves the segment
      segment->SetRoot(0, UloRef<OWxAttribHolders>(Ulo::New<OWxAttribHolders>(segment)));
    }
    return UloRef<OWxAttribHolders>(segment->GetRoot(0)).Get();
  }

  OWxAttribHolder* Find(const Owner& owner) const {
    auto found = holders_->find(owner);
    return found == holders_->end() ? nullptr : found->second.Get();
  }
  // Doesn't look for a holder that is there already; CreateHolder does so first.
  OWxAttribHolder* Create(const Owner& owner) {
    auto* holder = Ulo::New<OWxAttribHolder>(Segment(), owner);
    holders_.Put(owner, UloRef<OWxAttribHolder>(holder));
    return holder;
  }
  void Remove(const Owner& owner) { holders_.Drop(owner); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(holders_);
  }

 private:
  UloField<std::map<Owner, UloRef<OWxAttribHolder>>> holders_;
};

// A face belongs to the body in which it was made, for another one may take it over.
HWxResult OwnerOf(const ZOxENTITY& entity, UloDatabase* database, OWxAttribHolder::Owner& owner) {
  // Entities of another document are refused like null ones, since their wrappers mean nothing as
  // keys here.
  if (!entity || Ulo::DatabaseOf(entity.Record()->Wrapper()) != database) return Fail(kNoBody, 101);
  const UloRef<QNxBody> body = entity.Kind() == zox::EntityKind::Face ? QNxFaceOrigin::Of(entity).body : nullptr;
  // A face named 7 that was made in body B and now lies in C is still found under B. The kind is
  // part of the key, so an edge named 7 has a holder of its own.
  owner = {body ? body->GetWrapper() : entity.Record()->Wrapper(), XTxName{entity.Kind(), entity.Name()}};
  return {};
}
}  // namespace

ULO_REGISTER(OWxAttribSet)
ULO_REGISTER(OWxAttribHolder)
ULO_REGISTER(OWxAttribHolders)

OWxAttribSet* OWxAttribHolder::FindSet(const std::wstring& name) const {
  for (const UloRef<OWxAttribSet>& set : sets_) {
    if (set && set->GetName() == name) return set.Get();
  }
  return nullptr;
}

// Names are unique within a holder: a known name gives back its set, with what that contains.
OWxAttribSet* OWxAttribHolder::CreateSet(const std::wstring& name) {
  if (OWxAttribSet* known = FindSet(name)) return known;
  auto* set = Ulo::New<OWxAttribSet>(Segment(), name);
  sets_.Append(set);
  return set;
}

// A set that isn't in this holder's list is left alone.
void OWxAttribHolder::RemoveSet(OWxAttribSet* set) {
  if (sets_.Remove(UloRef<OWxAttribSet>(set))) Ulo::Delete(UloRef<OWxAttribSet>(set));
}

// The holder owns its sets, so they go with it.
void OWxAttribHolder::OnDelete() {
  for (const UloRef<OWxAttribSet>& set : sets_) Ulo::Delete(set);
  UloIDed::OnDelete();
}

OWxIFxAttribHost::OWxIFxAttribHost(UloDatabase* database)
    : UloInterfaceOf(HWxGuidForIFxAttribHost()), database_(database) {}

UloSegmentType* OWxIFxAttribHost::AttribSegType() {
  static UloSegmentType type(L"OWxAttributeSegmentType", 0);
  return &type;
}

OWxAttribHostFactory* OWxIFxAttribHost::CreateAttribHostFactory() {
  static OWxAttribHostFactory factory;
  return &factory;
}

void OWxAttribHostFactory::Create(UloSegment* segment, UloDatabase* database, IUnknown*) {
  Ulo::New<OWxIFxAttribHost>(segment, database);
}

// Success with a null holder means that the entity has no attributes.
HWxResult OWxIFxAttribHost::FindHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) {
  OWxAttribHolder::Owner owner;
  HWX_TRY(OwnerOf(entity, database_, owner));
  const OWxAttribHolders* holders = OWxAttribHolders::Of(database_, false);
  holder = holders ? holders->Find(owner) : nullptr;
  // Goes back through the names from which this one arose. If face 9 came from 7 and that from 3,
  // it tries 9, 7 and 3, and ends at the first holder or when Origin gives no name. Body and kind
  // stay the same.
  while (holders && !holder && (owner.second.name = entity.Topology()->Origin(owner.second.name))) {
    holder = holders->Find(owner);
  }
  return {};
}

// Looks under the entity's own name only. A face that FindHolder answers with the holder of its
// origin gets a new, empty one here.
HWxResult OWxIFxAttribHost::CreateHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) {
  OWxAttribHolder::Owner owner;
  HWX_TRY(OwnerOf(entity, database_, owner));
  OWxAttribHolders* holders = OWxAttribHolders::Of(database_, true);
  holder = holders->Find(owner);
  if (!holder) holder = holders->Create(owner);
  return {};
}

void OWxIFxAttribHost::RemoveHolder(OWxAttribHolder* holder) {
  if (!holder) return;
  // Taken out of the map before it is deleted, as the key is read from the holder and the map must
  // not keep a deleted one.
  OWxAttribHolders::Of(database_, true)->Remove(holder->GetOwner());
  Ulo::Delete(UloRef<OWxAttribHolder>(holder));
}
