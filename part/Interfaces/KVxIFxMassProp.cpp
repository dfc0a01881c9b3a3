/*
 * Computes, stores and hands out mass properties for each representation of a part. A record is
 * kept per body id, and id 0 stands for the whole part, whose values are the sum over its bodies.
 * GetMassProperties is the centre: it finds the record, computes and stores where the record is
 * out of date, then merges in values that the user has set or the requestor gives. A body that
 * comes from another document is answered by that document's own interface. Changing a body makes
 * the record of the whole part invalid too, and code that adds a way to change bodies has to keep
 * to that.
 */
#include "Interfaces/KVxIFxMassProp.h"

#include <algorithm>
#include <cmath>

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxIFxDocument.h"
#include "others/ifx/IFxBody.h"
#include "others/ifx/IFxPartDocUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/part/QNxPart.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/ZOxMassProp.h"
#include "zo/handles/ZOxENTITY.h"

namespace {

using State = ZOxMassPropState;
using Requestor = ZOxMassPropRequestor;

constexpr uint32_t kQuantities = State::eVolume | State::eMass | State::eArea;
constexpr uint32_t kZeroCosmetic = 0x40, kWriteQuantities = 0x80;  // what a requestor wants beside the values

// Guards the divisions by volume: a volume within the modeller's tolerance of zero counts as none.
bool HasVolume(const State& state) { return std::abs(state.volume) > zox::get_resabs(); }

void WriteQuantities(State& state) {
  // With none of the three quantities valid, there is nothing worth writing.
  if (state.valid & kQuantities) state.SetQTYProperties(state.mass, state.volume, state.area);
}

// Bodies answer with the shape of an earlier step, whose values must not stay.
bool IsRolledBack(const UloRef<KVxPartRepresentation>& representation) {
  const UloRef<QNxPart> part = representation ? representation->GetPart() : nullptr;
  return part && part->GetFragment()->PresentChronoId() != QNxUpdate::kEnd;
}

// The other document answers for its whole part, as it shows it.
Requestor PassedOn(Requestor requestor) {
  // The requestor came by value, so the caller's own keeps its flag.
  requestor.activate = false;
  return requestor;
}

}  // namespace

// A quantity that the user can set: the mass or the volume.
struct KVxIFxMassProp::Quantity {
  // Pointers to members pick the fields, so one piece of code serves mass and volume. For example,
  // kMass.Put(state, 5, State::eByUser) sets state.mass to 5, marks massOverride as set by the
  // user and adds the eMass bit to valid.
  double State::*value;
  uint32_t State::*override;
  State::EValid valid;
  uint32_t Requestor::*mode;
  double Requestor::*given;
  uint32_t event;

  bool IsVolume() const { return valid == State::eVolume; }
  // Wider than IsSetByUser: it also holds for eFromOnlyBody, which the whole part takes over from
  // its bodies.
  bool IsOverridden(const State& state) const { return state.*override != State::eNotOverridden; }
  bool IsSetByUser(const State& state) const { return state.*override == State::eByUser; }

  void Put(State& state, double amount, uint32_t by) const {
    state.*value = amount;
    state.*override = by;
    state.valid |= valid;
  }
  void Copy(const State& from, State& to) const {
    Put(to, from.*value, from.*override);
    // The tag belongs to the volume and must travel with it, or it would describe another value.
    if (IsVolume()) to.volumeTag = from.volumeTag;
  }
  // Settles one quantity of the answer. A given value wins and counts as set by the user.
  // Otherwise a requestor that stores gets the stored value when it asks with eNone, and one that
  // does not store gets it when the stored value is overridden. For example, with a stored mass of
  // 5 set by the user and mode eNone, the answer has mass 5 in both cases.
  void Merge(const Requestor& requestor, const State& stored, State& answer) const {
    const uint32_t asked = requestor.*mode;
    if (asked == MPFLAGS::eGiven) {
      Put(answer, requestor.*given, State::eByUser);
      if (IsVolume()) answer.volumeTag = stored.volumeTag;
    } else if (requestor.store ? asked == MPFLAGS::eNone : IsOverridden(stored)) {
      answer.*override = stored.*override;
      // Copy marks the value as valid, so a stored value that is not valid must not go through it;
      // the override mark alone is taken over.
      if (stored.valid & valid) Copy(stored, answer);
    }
  }
};

constexpr KVxIFxMassProp::Quantity KVxIFxMassProp::kMass{&State::mass,         &State::massOverride, State::eMass,
                                                         &Requestor::massMode, &Requestor::mass,     18};
constexpr KVxIFxMassProp::Quantity KVxIFxMassProp::kVolume{
    &State::volume, &State::volumeOverride, State::eVolume, &Requestor::volumeMode, &Requestor::volume, 19};

struct KVxIFxMassProp::Subject {
  // Subjects are built from lists in braces, so the order of these fields is part of the contract.
  HWxGUID guid;  // of the representation
  uint32_t body = 0;
  // Null when the GUID is unknown; then stored is null as well.
  UloRef<KVxPartRepresentation> representation;
  UloRef<ZOxMassProp> stored;
};

// Looks the document up anew on each call. Null when the interface set has no document or when it
// is not a part document, so callers must test it.
KVxPartDoc* KVxIFxMassProp::Document() {
  auto* document = InterfaceSet()->Find<IFxDocument>(HWxGuidForIFxDocument());
  return document ? dynamic_cast<KVxPartDoc*>(document->Document()) : nullptr;
}
UloRef<KVxPartRepresentationMgr> KVxIFxMassProp::Representations() {
  KVxPartDoc* document = Document();
  return document ? document->GetRepresentationManager() : nullptr;
}
UloRef<KVxPartRepresentation> KVxIFxMassProp::Of(const UloRef<QNxPart>& part) {
  const UloRef<KVxPartRepresentationMgr> representations = part ? Representations() : nullptr;
  return representations ? representations->GetRepresentation(part) : nullptr;
}

void KVxIFxMassProp::SetPartMassPropState(const State& state, const UloRef<QNxPart>& part) {
  const UloRef<KVxPartRepresentation> representation = Of(part);
  const UloRef<QNxBody> body = representation ? part->GetStoredSolidBody() : nullptr;
  if (!body) return;
  // In this method the solid body and the whole part get the same state.
  for (uint32_t key : {body->GetNodeId(), 0u}) representation->SetMassPropState(state, key);
  // What the user has set is then cleared on the body again, so the override stands with the whole
  // part and is not counted a second time as the body's own.
  representation->GetMassProp(false, body->GetNodeId())
      ->ClearOverrides(kMass.IsSetByUser(state), kVolume.IsSetByUser(state));
  // The properties of the document describe the main part, so other kinds of representation must
  // not write them.
  if (representation->GetRepresentationType() == KVxPartRepresentation::E_Part) {
    UpdateOWxMassProperties(state, true, part);
  }
}

KVxIFxMassProp::Subject KVxIFxMassProp::Find(const HWxGUID& representation, uint32_t body) {
  Subject subject{representation, body, {}, {}};
  const UloRef<KVxPartRepresentationMgr> representations = Representations();
  if (!representations) return subject;
  if (representations->NumRepresentations() == 0) Document()->GetPart().LoadTarget();  // it may bring them
  // A null GUID means the active representation. This comes after the load above, which may be
  // what makes one available.
  if (representation.IsNull()) subject.guid = representations->GetActiveRepresentationGUID();
  subject.representation = representations->GetRepresentation(subject.guid);
  if (subject.representation) subject.stored = subject.representation->GetMassProp(false, body);
  return subject;
}

ZOxBODY KVxIFxMassProp::ShapeOf(const Subject& subject) {
  // A copy, because the call below takes a pointer through which it could write.
  HWxGUID guid = subject.guid;
  auto* bodies = InterfaceSet()->Find<IFxBody>(HWxGuidForIFxBody());
  return bodies ? bodies->GetBodyForRepresentation(&guid, &subject.body) : ZOxBODY();
}

UloRef<ZOxMassProp> KVxIFxMassProp::GetMassProp(const HWxGUID& representation, uint32_t body) {
  return Find(representation, body).stored;
}
UloRef<ZOxMassProp> KVxIFxMassProp::GetPartMassProp(const UloRef<QNxPart>& part, uint32_t body) {
  const UloRef<KVxPartRepresentation> representation = Of(part);
  return representation ? representation->GetMassProp(false, body) : nullptr;
}
void KVxIFxMassProp::AddMassProp(const UloRef<QNxPart>& part, uint32_t body) {
  if (const UloRef<KVxPartRepresentation> representation = Of(part)) representation->AddMassProp(body, nullptr);
}
void KVxIFxMassProp::RemoveMassProp(const UloRef<QNxPart>& part, uint32_t body) {
  if (const UloRef<KVxPartRepresentation> representation = Of(part)) representation->RemoveMassProp(body);
}
void KVxIFxMassProp::SynchronizeMassPropMap(const UloRef<QNxPart>& part) {
  if (const UloRef<KVxPartRepresentation> representation = Of(part)) representation->SyncMassPropsWithBodies(part);
}

void KVxIFxMassProp::SetBodyReference(const UloRef<QNxPart>& part, uint32_t body, const UFRxInstance* instance,
                                      uint32_t representation) {
  if (const UloRef<KVxPartRepresentation> own = Of(part)) own->SetBodyReference(body, instance, representation);
}
// Counts for the active representation alone; without one the result is 0.
uint32_t KVxIFxMassProp::GetBodyReferenceCount() {
  const UloRef<KVxPartRepresentationMgr> representations = Representations();
  const UloRef<KVxPartRepresentation> active = representations ? representations->GetActiveRepresentation() : nullptr;
  std::vector<uint32_t> bodies;
  if (active) active->GetBodyReferenceKeys(bodies);
  return static_cast<uint32_t>(bodies.size());
}
// Goes through all representations, since more than one may refer to the instance.
void KVxIFxMassProp::InvalidateInstanceMassProps(const UFRxInstance* instance) {
  const UloRef<KVxPartRepresentationMgr> representations = Representations();
  for (uint32_t i = 0; representations && i < representations->NumRepresentations(); ++i) {
    const UloRef<KVxPartRepresentation> representation = representations->GetRepresentation(i);
    const uint32_t body = representation ? representation->GetBodyKeyForInstance(instance) : 0;
    // Zero means that this representation has no body from the instance.
    if (body == 0) continue;
    // The whole part contains the body, so its sum is out of date as well.
    for (uint32_t key : {body, 0u}) {
      if (const auto stored = representation->GetMassProp(false, key))
        InvalidateMassProperties(*stored, false, nullptr);
    }
  }
}

double KVxIFxMassProp::GetDefaultDensity() {
  auto* documents = FindInterface<IFxPartDocUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxPartDocUtil());
  // Without the interface for materials the density is 1.0, so results then equal the volume in
  // number.
  return documents ? documents->GetMaterialDensity(Ulo::DatabaseOf(static_cast<const void*>(this))) : 1.0;
}

// Puts a question to the document that a body comes from. False means that the question was not
// answered or that the answer was no.
template <class Question>
bool KVxIFxMassProp::Ask(const UFRxRep* other, Question question) {
  IFxInterfaceSet* interfaces = other ? Ulo::InterfaceSet(other->Database()) : nullptr;
  auto* answers = FindInterface<IFxMassProp>(interfaces, HWxGuidForIFxMassProp());
  // Two documents may refer to each other. If A asks B and B asks A in turn, asking_ is still set
  // in A, so the inner question fails at once instead of running without end.
  if (!answers || asking_) return false;
  asking_ = true;
  const bool answered = question(*answers);
  asking_ = false;
  return answered;
}

// Values that the user has set in the given state stay.
void KVxIFxMassProp::Calculate(const Subject& subject, const Requestor& requestor, double density, State& state) {
  // The whole part has no shape of its own to measure here; its values come from its bodies. The
  // representation must not be null.
  if (subject.body == 0) {
    GetWholeMassProperties(requestor, state, subject.representation->GetGUID());
    return;
  }
  bool isElsewhere = false;
  const UFRxRep* other = subject.representation->GetBodyReferenceRep(subject.body, &isElsewhere);
  // The flag decides, not the pointer: a body may lie elsewhere although its document is not at
  // hand.
  if (!isElsewhere) {
    (void)state.Calculate(ShapeOf(subject), density, requestor);
  } else if (!Ask(other, [&](IFxMassProp& answers) {
               // A null GUID and body 0 ask for the active representation and the whole part over
               // there.
               return answers.GetMassProperties(PassedOn(requestor), state, HWxGUID(), 0);
             })) {
    // Without an answer, old values in state must not pass for new ones.
    state.Reset();
  }
}

void KVxIFxMassProp::Store(const Subject& subject, const Requestor& requestor, double density) {
  // Starts from the stored state rather than an empty one, so the user's overrides survive the new
  // calculation.
  State state = subject.stored->GetState();
  Calculate(subject, requestor, density, state);
  WriteQuantities(state);
  state.SetCosmeticProperties(0, 0, 0);
  // Compared before SetState; afterwards the two would be equal and the event would never be sent.
  const bool isNew = subject.stored->GetState() != state;
  subject.stored->SetState(state);
  // Values for a density that the requestor brought along are not the part's own, so they do not
  // reach the document.
  if (subject.body == 0 && !requestor.hasDensity) UpdateOWxMassProperties(state, false, nullptr);
  if (isNew) UloNotifier::NotifyOf(ZOxMassPropUpdatedEvent(subject.stored, state), UloNotifier::kPost);
}

bool KVxIFxMassProp::GetMassProperties(const Requestor& asked, State& state, const HWxGUID& representation,
                                       uint32_t body) {
  state.Reset();
  const Subject subject = Find(representation, body);
  // With no record there is still an answer if there is no shape either, namely the values of an
  // empty body. A shape without a record gives false.
  if (!subject.stored) return !ShapeOf(subject) && state.Calculate({}, state.density, asked).IsOk();

  Requestor requestor = asked;
  const bool isRolledBack = IsRolledBack(subject.representation);
  // A part rolled back to an earlier step may be measured, but the result must not replace the
  // values of the finished part.
  requestor.store &= !isRolledBack;
  const double density = requestor.hasDensity ? requestor.density : GetDefaultDensity();
  const bool isGiven = requestor.massMode == MPFLAGS::eGiven || requestor.volumeMode == MPFLAGS::eGiven;
  // The whole part sums its bodies, so a value given for one of them makes that sum stale.
  if (body != 0 && isGiven) subject.representation->GetMassProp(false, 0)->Invalidate();

  const auto mustBeComputed = [&](const Quantity& quantity) { return requestor.*quantity.mode == MPFLAGS::eComputed; };
  bool computeAnswer;
  // An up-to-date record can be used as it is, with one exception: if the user has set the mass to
  // 5 and the requestor wants it computed, the record holds 5 and the real mass has to be worked
  // out beside it.
  if (!isRolledBack && !subject.stored->RecalcRequired(requestor, density)) {
    const State& stored = subject.stored->GetState();
    computeAnswer = (mustBeComputed(kMass) && kMass.IsOverridden(stored)) ||
                    (mustBeComputed(kVolume) && kVolume.IsOverridden(stored));
  } else if (requestor.store) {
    Store(subject, requestor, density);
    // Store keeps overrides, so a requestor that wants the computed value needs a second
    // calculation.
    computeAnswer = mustBeComputed(kMass) || mustBeComputed(kVolume);
  } else {
    computeAnswer = true;
  }

  // Read after Store, which may just have changed it.
  const State stored = subject.stored->GetState();
  if (computeAnswer) {
    // The state was reset at the start and carries no overrides, so the result comes from the
    // shape alone.
    Calculate(subject, requestor, density, state);
  } else {
    state = stored;
  }
  kMass.Merge(requestor, stored, state);
  kVolume.Merge(requestor, stored, state);
  const bool isOwnMass = requestor.massMode == MPFLAGS::eGiven || kMass.IsOverridden(stored);
  // Mass and volume decide here, not the material: mass 6 and volume 2 give density 3.
  if (isOwnMass && HasVolume(state)) state.SetDensity(state.mass / state.volume);

  // Done after the merge, so that the quantities written are the ones the caller gets.
  if (requestor.wanted & kWriteQuantities) WriteQuantities(state);
  if (requestor.wanted & kZeroCosmetic) state.SetCosmeticProperties(0, 0, 0);
  return true;
}
bool KVxIFxMassProp::GetPartMassProperties(const Requestor& requestor, State& state, const UloRef<QNxPart>& part,
                                           uint32_t body) {
  const UloRef<KVxPartRepresentation> representation = Of(part);
  return representation && GetMassProperties(requestor, state, representation->GetGUID(), body);
}

std::vector<uint32_t> KVxIFxMassProp::BodiesOf(const UloRef<KVxPartRepresentation>& representation) {
  std::vector<uint32_t> bodies;
  // A representation other than the main one has its single stored solid body; for the main one,
  // or when it is null, the ids come from the document's body interface.
  if (representation && representation->GetRepresentationType() != KVxPartRepresentation::E_Part) {
    const UloRef<QNxBody> body = representation->GetPart() ? representation->GetPart()->GetStoredSolidBody() : nullptr;
    if (body) bodies.push_back(body->GetNodeId());
  } else if (auto* part = InterfaceSet()->Find<IFxBody>(HWxGuidForIFxBody())) {
    part->GetSolidBodyIds(bodies);
  }
  std::vector<uint32_t> elsewhere;
  if (representation) representation->GetBodyReferenceKeys(elsewhere);
  for (uint32_t body : elsewhere) {
    // A body can be known from both sources: {4, 7} and references {7, 9} give {4, 7, 9}. Listed
    // twice, its mass would be added twice.
    if (std::ranges::find(bodies, body) == bodies.end()) bodies.push_back(body);
  }
  std::erase(bodies, 0u);  // stands for the whole part, which would be a part of itself
  return bodies;
}

bool KVxIFxMassProp::GetWholeMassProperties(const Requestor& requestor, State& state, const HWxGUID& representation) {
  // The state is both input and output here: the overrides it came with are needed after the sum
  // has replaced it.
  const State before = state;
  // If the user has set the mass and the rest is still good, the bodies need not be visited; the
  // density alone is brought into line.
  if (kMass.IsSetByUser(before) && HasVolume(before) && !before.RecalcRequired(requestor, before.density)) {
    state.SetDensity(before.mass / before.volume);
    return true;
  }
  const UloRef<KVxPartRepresentationMgr> representations = Representations();
  const std::vector<uint32_t> bodies =
      BodiesOf(representations ? representations->GetRepresentation(representation) : nullptr);
  Requestor ofBody = requestor;
  // Values given for the whole part must not be applied to each body: a given mass of 10 with
  // three bodies would add up to 30.
  ofBody.massMode = ofBody.volumeMode = MPFLAGS::eNone;
  State sum;
  for (uint32_t body : bodies) {
    State one;
    // Goes through GetMassProperties for each body, so overrides of single bodies enter the sum,
    // and their records are updated if the requestor stores.
    if (GetMassProperties(ofBody, one, representation, body) && one.valid) sum += one;
  }
  // No bodies give the values of an empty shape, not a state in which nothing has been worked out.
  if (bodies.empty()) {
    (void)sum.Calculate({}, requestor.hasDensity ? requestor.density : GetDefaultDensity(), requestor);
  }
  state = sum;
  for (const Quantity* quantity : {&kMass, &kVolume}) {
    const uint32_t mode = requestor.*quantity->mode;
    // The user's value for the whole part goes back over the sum unless the requestor wants it
    // computed.
    if (quantity->IsSetByUser(before) && mode != MPFLAGS::eComputed) {
      quantity->Copy(before, state);
    } else if (quantity->IsSetByUser(state) && mode != MPFLAGS::eGiven) {
      // The sum can carry a mark that the user set on a body. As the user did not set it on the
      // whole part, it gets a mark of its own: still overridden, but no longer IsSetByUser, so the
      // next calculation does not hold on to it.
      state.*quantity->override = State::eFromOnlyBody;
    }
  }
  if (kMass.IsOverridden(state) && HasVolume(state)) state.SetDensity(state.mass / state.volume);
  return true;
}

// Tells whether an answer can be had without computing, and changes no record on the way.
bool KVxIFxMassProp::IsMassPropertiesAvailable(const Requestor& requestor, const HWxGUID& representation,
                                               uint32_t body) {
  const Subject subject = Find(representation, body);
  // A part that is rolled back has to be measured in its present shape, so the record does not
  // help.
  if (!subject.stored || IsRolledBack(subject.representation)) return false;
  const State& stored = subject.stored->GetState();
  if (!stored.RecalcRequired(requestor, stored.density)) return true;

  bool isElsewhere = false;
  const UFRxRep* other = subject.representation->GetBodyReferenceRep(body, &isElsewhere);
  if (isElsewhere) {
    // Whether the values are at hand is for the other document to say; the question goes to its
    // active representation and whole part.
    return Ask(other, [&](IFxMassProp& answers) {
      return answers.IsMassPropertiesAvailable(PassedOn(requestor), HWxGUID(), 0);
    });
  }
  // Nothing has to be computed for bodies without volume.
  auto* bodies = InterfaceSet()->Find<IFxBody>(HWxGuidForIFxBody());
  if (!bodies) return false;
  const auto isEmpty = [&](bool acceptOpenSolid) {
    if (body != 0) return bodies->IsBodyEmpty(ShapeOf(subject), acceptOpenSolid);
    // A part without bodies counts as empty, as there is none to fail the test.
    return std::ranges::all_of(BodiesOf(subject.representation), [&](uint32_t one) {
      return bodies->IsBodyEmpty(ShapeOf({subject.guid, one, {}, {}}), acceptOpenSolid);
    });
  };
  if ((kMass.IsOverridden(stored) || kVolume.IsOverridden(stored)) && isEmpty(false)) return true;
  // Leaves the wanted quantities that are not valid: if volume and mass are wanted and only the
  // volume is valid, the eMass bit remains and the answer is false.
  return (requestor.wanted & kQuantities & ~stored.valid) == 0 && isEmpty(true);
}
bool KVxIFxMassProp::IsPartMassPropertiesAvailable(const Requestor& requestor, const UloRef<QNxPart>& part,
                                                   uint32_t body) {
  const UloRef<KVxPartRepresentation> representation = Of(part);
  return representation && IsMassPropertiesAvailable(requestor, representation->GetGUID(), body);
}

// Sets or clears an override on one record. The density and the valid bits are brought into line
// first, then the state is stored, then what depends on it is invalidated, and the event comes
// last so that listeners find the new values.
void KVxIFxMassProp::Set(const Quantity& quantity, double value, const HWxGUID& representation, uint32_t body,
                         bool noUpdate, const UloRef<QNxComponent>& component) {
  const UloRef<ZOxMassProp> stored = GetMassProp(representation, body);
  // Negative, infinite and NaN values are ignored without notice. kNoOverride is let through
  // first, as it is a request to clear and not an amount.
  if (!stored || (value != kNoOverride && !(std::isfinite(value) && value >= 0))) return;
  State state = stored->GetState();
  // Has to be read before the override changes below.
  const bool wasOverridden = quantity.IsOverridden(state);
  if (value == kNoOverride) {
    state.ClearOverrides(!quantity.IsVolume(), quantity.IsVolume());
  } else if (state.*quantity.value == value && (state.valid & quantity.valid)) {
    return;
  } else {
    quantity.Put(state, value, State::eByUser);
    // The tag described the former volume and says nothing about the one just entered.
    if (quantity.IsVolume()) state.volumeTag = {};
  }

  // The density follows from what the user has set.
  if (quantity.IsSetByUser(state) && HasVolume(state)) {
    // A mass of 6 entered for a volume of 2 gives density 3.
    state.SetDensity(state.mass / state.volume);
  } else if (quantity.IsSetByUser(state) && !quantity.IsVolume()) {
    // A mass without volume has no density that could be derived, so the old one must not count as
    // valid.
    state.valid &= ~State::eDensity;
  } else if (!wasOverridden) {
    if (std::exchange(state.density, GetDefaultDensity()) != state.density) state.Invalidate();
  } else if (quantity.IsVolume()) {
    state.Invalidate();
  } else {
    // Volume and area come from the shape, not from the mass, so their bits stay as they are.
    state.valid &= ~(State::eInertia | State::eDensity | State::ePrincipal);
  }
  stored->SetState(state);

  if (body != 0) {
    // The whole part is invalidated along with the body, as its sum includes it.
    for (uint32_t key : {body, 0u}) InvalidateMassProperties(*GetMassProp(representation, key), false, component);
  }
  RevMassProps();
  // With noUpdate the document keeps its old properties, and bringing them up to date is left to
  // the caller.
  if (body == 0 && !noUpdate) UpdateOWxMassProperties(state, false, component);
  UloNotifier::NotifyOf(UloEvent(Document(), quantity.event), UloNotifier::kPost);
}

// Pass kNoOverride as the mass to return to the computed one; SetVolume works the same way.
void KVxIFxMassProp::SetMass(double mass, const HWxGUID& representation, uint32_t body, bool noUpdate,
                             const UloRef<QNxComponent>& component) {
  Set(kMass, mass, representation, body, noUpdate, component);
}
void KVxIFxMassProp::SetVolume(double volume, const HWxGUID& representation, uint32_t body, bool noUpdate,
                               const UloRef<QNxComponent>& component) {
  Set(kVolume, volume, representation, body, noUpdate, component);
}
// Sets the mass of the whole part, body 0, and updates the document's properties with it. A
// reference that is not a part, or a part without a representation, is ignored.
void KVxIFxMassProp::SetPartMass(double mass, const UloRefBase& part) {
  if (const auto representation = Of(UloRef<QNxPart>(part)))
    SetMass(mass, representation->GetGUID(), 0, false, nullptr);
}
void KVxIFxMassProp::SetPartVolume(double volume, const UloRefBase& part) {
  if (const auto representation = Of(UloRef<QNxPart>(part))) {
    SetVolume(volume, representation->GetGUID(), 0, false, nullptr);
  }
}

// Changes the given record in place and sends no event itself.
void KVxIFxMassProp::TransformMassProp(const UloRef<ZOxMassProp>& properties, const WrgMatrix3d& matrix) {
  if (properties) properties->TransformBy(matrix);
}
