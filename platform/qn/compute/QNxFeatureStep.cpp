/*
 * Runs the computation of one feature and records, body by body, which shape it read and which it
 * leaves, instead of writing to the bodies. The kind's compute function receives the step; Before
 * supplies shapes, the Find methods turn stored references into entities of those shapes, and
 * Leave takes results. FindsTheSame later tells whether the recorded input still holds, on which
 * QNxAhead relies when it hands out a step made early.
 */
#include "qn/compute/QNxFeatureStep.h"

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxOutlineNumbers.h"
#include "qn/sketch/QNxWire.h"
#include "ulo/UloException.h"
#include "zo/body/KernelCall.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Entities.h"

namespace {
constexpr HWxSource Fail{"qn\\QNxFeatureStep"};
constexpr uint32_t E_EntityGone = 0xE00D0150, E_SeveralBodies = 0xE00D0151;
}  // namespace

HWxResult QNxFeatureStep::Run() {
  // The feature must have a kind with a compute function; QNxAhead checks both before it calls
  // this.
  return zox::KernelCall([this] { return Ulo::ResultOf([this] { return feature_->GetKind()->compute(*this); }); });
}

zox::TopologyPtr QNxFeatureStep::Before(const UloRef<QNxBody>& body) {
  if (!body || body->GetFragment() != feature_->GetFragment()) return nullptr;  // also when it is of another part
  Use& use = UseOf(body);
  // The first reading is kept, even a null one, so the whole computation sees one state of the
  // body and FindsTheSame can compare against it.
  if (!use.before) use.before = look_ ? look_(body) : body->Before(feature_);
  return *use.before;
}

bool QNxFeatureStep::FindsTheSame() const {
  // A body that was only written has no reading to compare and merely has to exist still.
  return std::ranges::all_of(
      uses_, [&](const Use& use) { return use.body && (!use.before || *use.before == use.body->Before(feature_)); });
}

zox::TopologyPtr QNxFeatureStep::Renamed(const zox::TopologyPtr& shape, const UloRef<QNxBody>& body) const {
  return !shape || feature_->CountsInputs() ? shape : zox::Renamed(*shape, feature_->NameFor(body));
}

void QNxFeatureStep::Leave(const UloRef<QNxBody>& body, zox::TopologyPtr shape) {
  Use& use = UseOf(body);
  // The flag is separate from the shape, so leaving a null shape also counts as a change.
  use.changed = true;
  use.shape = std::move(shape);
}

QNxFeatureStep::Use& QNxFeatureStep::UseOf(const UloRef<QNxBody>& body) {
  // Stores positions in uses_, which keeps the bodies in the order of their first use.
  const auto [place, added] = places_.emplace(body, uses_.size());
  if (added) uses_.push_back({body, {}, false, nullptr});
  return uses_[place->second];
}

HWxResult QNxFeatureStep::Find(const UloRef<QNxMatchedEntity>& named, Place& place, bool isOneOfMany) {
  return Find(named ? named->GetId() : UloRef<QNxBrepId>(), place, isOneOfMany);
}

HWxResult QNxFeatureStep::Find(const UloRef<QNxBrepId>& id, Place& place, bool isOneOfMany) {
  const UloRef<QNxBody> body = id ? id->GetBody() : nullptr;
  const zox::TopologyPtr shape = Before(body);
  if (!shape) return Fail(E_EntityGone, 20);
  // A place gathers entities of one body and one kind; a later reference to another is refused.
  if (place.shape && (place.body != body || place.kind != id->GetFoundKind())) return Fail(E_SeveralBodies, 21);
  const std::vector<zox::EntityName> found = seek_ ? seek_(*id, *shape) : id->FindIn(*shape);
  // Only with seek_ set may a reference find nothing without failing, and then only an edge or one
  // of many. The place stays as it was.
  const bool isLeftOut = seek_ && (isOneOfMany || id->GetFoundKind() == zox::EntityKind::Edge);
  if (found.empty()) return isLeftOut ? HWxResult() : Fail(E_EntityGone, 23);
  place.body = body;
  place.shape = shape;
  place.kind = id->GetFoundKind();
  for (const zox::EntityName name : found) {
    const uint32_t one = shape->Find(place.kind, name);
    // Several names can lead to one entity. It is entered once, with the first name, so entities
    // and names stay parallel.
    if (std::ranges::find(place.entities, one) != place.entities.end()) continue;
    place.entities.push_back(one);
    place.names.push_back(name);
  }
  return {};
}

HWxResult QNxFeatureStep::Find(const UloRef<QNxSet>& set, Place& place) {
  if (!set) return {};
  for (const auto& named : set->MembersOf<QNxMatchedEntity>()) HWX_TRY(Find(named, place, true));
  return {};
}

HWxResult QNxFeatureStep::GetOutlines(size_t position, Outlines& outlines) {
  const auto set = State<QNxWireSet>(position);
  const std::vector<UloRef<QNxWire>> wires = set ? set->GetWires() : std::vector<UloRef<QNxWire>>();
  const std::vector<uint32_t> numbers = QNxOutlineNumbers::Of(feature_, position, wires.size()).numbers;
  // A wire without a stored number takes its index. If a single wire numbered 4 gives three
  // outlines, they become 4, 5 and 6.
  for (size_t i = 0; i < wires.size(); ++i) {
    HWX_TRY(wires[i]->GetShapes(*this, outlines.wires));
    // A wire of edges that don't hang together gives several outlines; then there is no other wire.
    auto number = i < numbers.size() ? numbers[i] : static_cast<uint32_t>(i);
    while (outlines.numbers.size() < outlines.wires.size()) outlines.numbers.push_back(number++);
  }
  return {};
}

HWxResult QNxFeatureStep::FindByBody(const UloRef<QNxSet>& set, std::vector<Place>& places) {
  for (const auto& named : set ? set->MembersOf<QNxMatchedEntity>() : std::vector<UloRef<QNxMatchedEntity>>()) {
    // The body is known only after the search, so each reference is first looked up in a place of
    // its own.
    Place found;
    HWX_TRY(Find(named, found, true));
    if (!found.shape) continue;
    const auto known = std::ranges::find(places, found.body, &Place::body);
    if (known == places.end()) {
      places.push_back(std::move(found));
    } else {
      // Searching again into the known place merges the entities without duplicates, and fails if
      // the kind differs from what is there.
      HWX_TRY(Find(named, *known));
    }
  }
  return {};
}

HWxResult QNxFeatureStep::GetWires(const UloRef<QNxWireSet>& set, std::vector<zox::TopologyPtr>& wires) {
  if (!set) return {};
  for (const UloRef<QNxWire>& wire : set->GetWires()) HWX_TRY(wire->GetShapes(*this, wires));
  return {};
}
