/*
 * Keeps the mass properties of a part representation in a map by body, where key 0 stands for the
 * whole part, along with the instances that bodies refer to and the parameters that a flat pattern
 * copies from the folded part. KVxBodyObserver carries body events into the map: updates arrive in
 * BodiesChanged, deletions in RemoveMassProp. SyncMassPropsWithBodies instead compares the whole
 * map with the bodies that exist. When an entry of a body is made or dropped, entry 0 is
 * invalidated too, since the values of the whole part depend on the bodies.
 */
#include <unordered_set>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentation.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/JUxIFxMassProp.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

// A value that the user gave to the only body holds for the whole part from now on.
void ClearUserOverrides(const UloRef<ZOxMassProp>& properties) {
  if (!properties) return;
  const ZOxMassPropState& state = properties->GetState();
  const bool mass = state.massOverride == ZOxMassPropState::eByUser;
  const bool volume = state.volumeOverride == ZOxMassPropState::eByUser;
  // Clears just the overrides that came from the user: with a user mass and a volume from
  // elsewhere the call is ClearOverrides(true, false).
  if (mass || volume) properties->ClearOverrides(mass, volume);
}

IFxMassProp* ShownBy(const KVxPartRepresentation* representation) {
  return FindInterface<IFxMassProp>(Ulo::InterfaceSet(representation), HWxGuidForIFxMassProp());
}

// Gives a usable key in every case: without a part or a stored solid body it is the fixed
// kStoredSolidId.
uint32_t StoredBodyOf(const UloRef<QNxPart>& part) {
  const UloRef<QNxBody> body = part ? part->GetStoredSolidBody() : nullptr;
  return body ? body->GetNodeId() : QNxPart::kStoredSolidId;
}

// A name must be free in the fragment and must not read as a constant, function or unit, or
// expressions could not tell the parameter from these.
bool CanName(const UloRef<QNxFragment>& fragment, const std::wstring& name) {
  return !fragment->FindVariable(name) && !QNxUnitParserUtil::IsValidConstantStr(name) &&
         !QNxUnitParserUtil::IsValidFunctionStr(name) && !QNxUnitParserUtil::IsValidUnitStr(name);
}

}  // namespace

UloRef<ZOxMassProp> KVxPartRepresentation::FindMassProp(uint32_t body) const {
  auto found = massProps_->find(body);
  return found == massProps_->end() ? nullptr : found->second;
}

UloRef<ZOxMassProp> KVxPartRepresentation::MakeMassProp(uint32_t body) {
  UloRef<ZOxMassProp> properties(Ulo::New<ZOxMassProp>(Segment()));
  massProps_.Put(body, properties);
  // Entry 0 itself is left out here. While there is no entry 0 yet, Invalidate finds nothing and
  // returns.
  if (body != 0) Invalidate(0);
  return properties;
}

// The document no longer vouches for those that it shows to others.
void KVxPartRepresentation::Invalidate(uint32_t body) {
  const UloRef<ZOxMassProp> properties = FindMassProp(body);
  if (!properties) return;
  if (IFxMassProp* document = ShownBy(this)) {
    document->InvalidateMassProperties(*properties, false, nullptr);
  } else {
    properties->Invalidate();
  }
}

void KVxPartRepresentation::DropMassProp(uint32_t body) {
  // The object goes first, because it is found through the map entry that the next line drops.
  Ulo::Delete(FindMassProp(body));
  massProps_.Drop(body);
  bodyReferences_.Drop(body);
  Invalidate(0);
}

// Entry 0 is made on demand even if create is false. For other bodies a missing entry gives null
// unless create is set or reading the part of an unmigrated document brings it in.
UloRef<ZOxMassProp> KVxPartRepresentation::GetMassProp(bool create, uint32_t body) {
  if (massProps_->contains(body)) return FindMassProp(body);
  if (body == 0) {
    // Must be read before AddMassProp, which would raise the size to 2. With the single entry {5:
    // P}, entry 0 gets a copy of P's state and P then loses its user overrides; with no entry or
    // several, entry 0 starts without a source.
    const UloRef<ZOxMassProp> only = massProps_.size() == 1 ? massProps_.begin()->second : nullptr;
    AddMassProp(0, only);
    ClearUserOverrides(only);
    return FindMassProp(0);
  }
  if (create) {
    // From here on a miss no longer reads the document's part in search of older values.
    unmigrated_ = false;
    return MakeMassProp(body);
  }
  // Reading the part may bring over what it kept before there were representations.
  KVxPartDoc* document = unmigrated_ ? GetDocument() : nullptr;
  return document && document->GetPart().Get() ? FindMassProp(body) : nullptr;
}

void KVxPartRepresentation::AddMassProp(uint32_t body, const UloRef<ZOxMassProp>& source) {
  // An existing entry keeps its state, so callers may add the same body repeatedly.
  if (massProps_->contains(body)) return;
  const UloRef<ZOxMassProp> properties = MakeMassProp(body);
  if (source) properties->SetState(source->GetState());
}

void KVxPartRepresentation::SetMassPropState(const ZOxMassPropState& state, uint32_t body) {
  GetMassProp(true, body)->SetState(state);
}

void KVxPartRepresentation::RemoveMassProp(uint32_t body) {
  // The entries of the whole part and of the stored body outlive the bodies, even when the
  // deletion of the stored body is reported.
  if (body == 0 || body == StoredBodyOf(part_) || !massProps_->contains(body)) return;
  DropMassProp(body);
}

void KVxBodyObserver::Observe(const UloRef<QNxPart>& part) {
  static constexpr UloObserveKey allBodies{&QNxBody::Meta};
  if (!part) return;
  UloNotifier::NotifyOnEventTo(part, UloEventSet::Of({QNx::kComponentUpdate}, UloNotifier::kPost), this);
  // Covers the bodies in the segment of the part, not just those of the part itself, which is why
  // OnEvent has to check whose body it gets. The event comes before the deletion, while the body
  // can still be looked up.
  UloNotifier::NotifyOnEventTo(allBodies, UloEventSet::Of({UloEvent::kDeleted}, UloNotifier::kPre), this,
                               UloNotifier::E_Immediate, Ulo::SegmentOf(part));
}

bool KVxBodyObserver::OnEvent(const UloEvent* event) {
  if (const auto* update = dynamic_cast<const QNxComponentUpdateEvent*>(event)) {
    owner_.BodiesChanged(update->GetContext().ChangedBodies());
    return false;
  }
  const UloRef<QNxPart> part = owner_.GetPart();
  const UloRef<QNxBody> deleted(event->SubjectRef());
  // A body of another part may have the same node id, so the id alone is not enough: the part must
  // hold this very body under it.
  if (part && deleted && part->GetBody(deleted->GetNodeId()) == deleted) owner_.RemoveMassProp(deleted->GetNodeId());
  return false;
}

void KVxPartRepresentation::BodiesChanged(const std::vector<UloRef<QNxBody>>& bodies) {
  for (const UloRef<QNxBody>& body : bodies) {
    if (!body->IsResult()) continue;
    AddMassProp(body->GetNodeId(), nullptr);
    // AddMassProp leaves an existing entry as it was, so its values have to be invalidated
    // separately, and those of the whole part with them.
    Invalidate(body->GetNodeId());
    Invalidate(0);
  }
}

// Adds entries for new bodies and drops those whose body is gone. Without a stored solid body the
// map stays as it is.
void KVxPartRepresentation::SyncMassPropsWithBodies(const UloRef<QNxPart>& part) {
  if (!part || !part->GetStoredSolidBody()) return;
  const uint32_t stored = StoredBodyOf(part);
  AddMassProp(0, nullptr);
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(this), true);
  // An empty manager counts as none, so that the bodies of the part decide and not an empty list.
  if (manager && manager->IsEmptyBodyManager()) manager = nullptr;

  std::vector<uint32_t> bodies;
  if (manager) {
    bodies = manager->GetAllBodies();
  } else {
    for (const UloRef<QNxBody>& body : part->GetSolidBodies()) bodies.push_back(body->GetNodeId());
  }
  // Collected first and dropped after the loop, because DropMassProp changes the map that is being
  // walked.
  std::vector<uint32_t> gone;
  for (const auto& [body, properties] : massProps_) {
    const bool isThere = manager ? manager->HasBody(body) : !part->GetBody(body).IsNull();
    if (body != 0 && body != stored && !isThere) gone.push_back(body);
  }
  for (uint32_t body : gone) DropMassProp(body);
  for (uint32_t body : bodies) AddMassProp(body, nullptr);
  if (manager) AddMassProp(stored, nullptr);
}

void KVxPartRepresentation::MigrateMassProps() {
  if (!part_.Get()) return;
  const UloRef<ZOxMassProp> stored = GetMassProp(false, StoredBodyOf(part_));
  // The copy has to come before the clearing, or the user's overrides would be lost instead of
  // moving to the whole part.
  AddMassProp(0, stored);
  ClearUserOverrides(stored);
}

// Those of earlier revisions may stand behind the values.
void KVxPartRepresentation::RenewQuantities() {
  for (const auto& [body, properties] : massProps_) {
    if (!properties) continue;
    const ZOxMassPropState& state = properties->GetState();
    // Writes the entry's own numbers back, so the values stay the same while the quantities are
    // set anew.
    if (state.hasQuantities) properties->SetQTYProperties(state.mass, state.volume, state.area);
  }
}

// Keeps the instance and drops the representation id. Converted back, each body gets
// representation 2: {7: (12, 3)} becomes {7: 12} and then {7: (12, 2)}.
KVxPartRepresentation::InstancesOfBodies::InstancesOfBodies(const BodyReferences& references) {
  for (const auto& [body, reference] : references) instances[body] = reference.first;
}
KVxPartRepresentation::InstancesOfBodies::operator BodyReferences() const {
  BodyReferences references;
  for (const auto& [body, instance] : instances) references[body] = {instance, 2};
  return references;
}

// A null instance removes the reference. An existing one is not replaced, so it must be removed
// first, and beyond kMostBodyReferences new ones are ignored. Representation 0 means the
// instance's own RepID().
void KVxPartRepresentation::SetBodyReference(uint32_t body, const UFRxInstance* instance, uint32_t representation) {
  if (!instance) {
    bodyReferences_.Drop(body);
  } else if (!bodyReferences_->contains(body) && bodyReferences_.size() < kMostBodyReferences) {
    bodyReferences_.Put(body, {instance->Id(), representation ? representation : instance->RepID()});
  }
}

// Null has two meanings that found tells apart: false if there is no reference or the part has no
// representation of its own, true if the reference is known but leads to nothing usable, as with a
// suppressed instance.
UFRxRep* KVxPartRepresentation::GetBodyReferenceRep(uint32_t body, bool* found) const {
  auto reference = bodyReferences_->find(body);
  const UFRxRep* own = UFRx::RepOf(part_.Get());
  const bool isKnown = reference != bodyReferences_->end() && own;
  if (found) *found = isKnown;
  if (!isKnown) return nullptr;
  const auto [instanceId, representation] = reference->second;
  const std::vector<UFRxInstance*> path = UFRxPassiveOccPath(instanceId).ActiveOccPath(own);
  if (path.empty() || path.front()->Unresolved() || path.front()->Suppressed()) return nullptr;
  UFRxDocument* document = path.front()->RefdDocument();
  return document ? document->GetRep(UFRxRepKey(representation), true) : nullptr;
}

// Returns 0 for no match; if several bodies refer to the instance, the first in map order wins.
uint32_t KVxPartRepresentation::GetBodyKeyForInstance(const UFRxInstance* instance) const {
  if (!instance) return 0;
  for (const auto& [body, reference] : bodyReferences_) {
    if (reference.first == instance->Id()) return body;
  }
  return 0;
}

// Appends to the list and leaves what it already holds.
void KVxPartRepresentation::GetBodyReferenceKeys(std::vector<uint32_t>& bodies) const {
  for (const auto& [body, reference] : bodyReferences_) bodies.push_back(body);
}

// Updates each copy from its source, releases the pairs that lack one side, then copies the named
// parameters that no remaining pair follows. Release runs after the loop, as it removes entries
// from parameters_, and before Derive, so that names of deleted copies can be free again.
void KVxVQKFlatPatternPartRepresentation::UpdateExtentParameters() {
  const UloRef<QNxPart> folded = Owner() ? Owner()->GetPrimaryPart() : nullptr;
  if (!folded || !GetPart()) return;
  std::unordered_set<UloRef<QNxReal>> followed;
  std::vector<UloRef<QNxReal>> orphans;
  for (const auto& [derived, source] : parameters_) {
    if (derived && source) {
      QNxParamUtil::EditDerivedParameter(source, derived);
      followed.insert(source);
    } else {
      orphans.push_back(derived);
    }
  }
  if (!orphans.empty()) Release(orphans);
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(QNxFragment::Of(folded))) {
    if (const UloRef<QNxReal> source(parameter); source && !followed.contains(source)) Derive(source);
  }
}

// Copies without a source go, unless expressions name them: then they are the user's.
void KVxVQKFlatPatternPartRepresentation::Release(const std::vector<UloRef<QNxReal>>& orphans) {
  QNxNodes unused;
  std::vector<UloRef<QNxReal>> used;
  for (const UloRef<QNxReal>& orphan : orphans) {
    parameters_.Drop(orphan);
    if (!orphan) continue;
    if (QNxParamUtil::IsParamUsedInEquation(orphan)) {
      used.push_back(orphan);
    } else {
      unused.push_back(orphan);
    }
    // Derive put this mark on the copy. It comes off both kinds, before the unused ones are
    // disconnected.
    if (const auto mark = orphan->FindAttribute<QNxNoDeleteAttribute>()) orphan->DeleteAttribute(mark);
  }
  QNxFeatureUtil::DisconnectNodes(unused, {}, nullptr, true);
  for (const UloRef<QNxReal>& orphan : used) {
    orphan->SetDerivedParameter(false);
    orphan->SetUserParameter(true);
  }
}

void KVxVQKFlatPatternPartRepresentation::Derive(const UloRef<QNxReal>& source) {
  const UloRef<QNxFragment> fragment = QNxFragment::Of(GetPart());
  std::wstring name = source->GetName();
  // The suffixes add up: if "Width" and "Width_1" are both taken, the copy is called "Width_1_2".
  for (int attempt = 1; !CanName(fragment, name); ++attempt) name += L"_" + std::to_wstring(attempt);

  const UloRef<QNxReal> derived = QNxParamUtil::Derive(source, fragment, name);
  UloSegment* segment = Ulo::SegmentOf(fragment);
  Ulo::New<QNxNoDeleteAttribute>(segment, derived);
  if (const auto comment = source->FindAttribute<QNxRealCommentAttribute>()) {
    Ulo::New<QNxRealCommentAttribute>(segment, derived, comment->GetComment());
  }
  parameters_.Put(derived, source);
}
