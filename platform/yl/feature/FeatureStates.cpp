#include "yl/feature/FeatureStates.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/PickList.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "yl/feature/StatePicks.h"
#include "zo/body/Parts.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace {
constexpr HWxSource Fail{"yl\\FeatureStates"};
constexpr uint32_t kBadValue = 0xE04B5828, kFeedsFeature = 0xE04BF047;

std::vector<ZOxENTITY> PiecesOf(const UloRef<QNxMatchedEntity>& state) {
  const UloRef<QNxBrepId> id = state ? state->GetId() : nullptr;
  return id && id->GetBody() ? state->FindIn(id->GetModelerBody()) : std::vector<ZOxENTITY>();
}

// Checks that a body is one of the part's: one that only feeds a feature has a shape, too, but nobody sees it.
HWxResult CheckOfPart(const UloRef<QNxBody>& body) {
  return body && !body->IsResult() ? Fail(kFeedsFeature, 32) : HWxResult();
}

// Whether the picks are just what the states have already. A face that an earlier step has parted stays one for the
// feature: it may become whole again.
bool StandFor(const std::vector<UloRef<QNxMatchedEntity>>& states, std::vector<ZOxENTITY> picks) {
  for (const UloRef<QNxMatchedEntity>& state : states) {
    const std::vector<ZOxENTITY> pieces = PiecesOf(state);
    const auto isPiece = [&](const ZOxENTITY& pick) { return std::ranges::find(pieces, pick) != pieces.end(); };
    if (picks.empty() || !isPiece(picks.front()) || std::erase_if(picks, isPiece) != pieces.size()) return false;
  }
  return picks.empty();
}

// The feature that has the state, by itself or in a row
UloRef<QNxFeature> UserOf(const QNxNode& state) {
  for (const UloRef<QNxNode>& user : state.Users()) {
    const UloRef<QNxFeature> feature(user);
    if (const UloRef<QNxFeature> found = feature || !user ? feature : UserOf(*user); found) return found;
  }
  return {};
}

// Whether an entity is one of those that an earlier shape had. Where these are gone, another one may look like them.
bool IsStill(const ZOxENTITY& entity, const std::vector<zox::EntityName>& names, const zox::Topology& before) {
  const auto isOne = [&](zox::EntityName name) { return std::ranges::find(names, name) != names.end(); };
  const zox::EntityKind kind = entity.Kind();
  if (isOne(entity.Name()) || kind != zox::EntityKind::Edge) return true;
  const zox::Bearings bearings = zox::TakeBearings(*entity.Topology(), kind, entity.Name());
  return std::ranges::any_of(zox::Find(before, kind, entity.Name(), bearings), isOne);
}
}  // namespace

void Picks::Append(const UloRef<QNxMatchedEntity>& state, std::vector<ZOxENTITY>& picks) {
  const UloRef<QNxBrepId> id = state->GetId();
  if (!id || !id->GetBody()) return;
  std::vector<ZOxENTITY> found = state->FindIn(id->GetModelerBody());
  const UloRef<QNxFeature> feature = UserOf(*state);
  const zox::TopologyPtr before = feature ? id->GetBody()->Before(feature) : nullptr;
  const std::vector<zox::EntityName> names = before ? id->FindIn(*before) : std::vector<zox::EntityName>();
  if (!names.empty()) {
    std::erase_if(found, [&](const ZOxENTITY& one) { return !IsStill(one, names, *before); });
  }
  const auto isRenamedBorder = [&](const ZOxENTITY& one) {
    return one.Kind() == zox::EntityKind::Edge && one.Name() != id->GetName() &&
           zox::FacesAround(*one.Topology(), one.Kind(), one.Index()).size() == 1;
  };
  if (found.empty() && !names.empty()) {
    const ZOxENTITY body = id->GetBody()->GetWrapper()->GetHandle();
    for (const zox::EntityName name : names) found.push_back(ZOxENTITY::Named(body, id->GetFoundKind(), name));
  } else if (std::ranges::all_of(found, isRenamedBorder)) {
    found = id->GetNamed();
  }
  picks.insert(picks.end(), found.begin(), found.end());
}

FeatureStates::FeatureStates(EWay way, GZxSceneDoc* document, const UloRef<QNxPart>& part,
                             const UloRef<QNxFeature>& feature)
    : way_(way),
      document_(document),
      feature_(feature),
      holder_(feature),
      fragment_(feature->GetFragment()),
      part_(part) {
  if (IsEditing()) feature->GetSketches(sketches_);
}

void FeatureStates::Set(size_t position, const UloRef<QNxState>& state) {
  if (!result_.IsOk() || IsReading()) return;
  const UloRef<QNxState> old = StateAt(position);
  if (old == state) return;
  if (const UloRef<QNxInstance> instance(holder_); instance) {
    instance->SetState(position, state);
  } else {
    const UloRef<QNxSet> row(holder_);
    QNxNodes members = row->Members();
    members.resize(std::max(members.size(), position + 1));
    members[position] = state;
    row->Collect(members);
  }
  if (old) QNxFeatureUtil::DisconnectNodes(old, QNxNodeSet{holder_});
  if (state || holder_ != feature_) return;
  // Without its sheet it is no surface feature any more.
  const auto surface = feature_->FindAttribute<QNxSurfaceFeatureAttr>();
  if (surface && surface->GetIndex() == position) feature_->DeleteAttribute(surface);
}

// The rows of earlier releases are sets, whose members stand in the order of the positions.
UloRef<QNxState> FeatureStates::StateAt(size_t position) const {
  if (const UloRef<QNxInstance> instance(holder_); instance) return instance->State<QNxState>(position);
  const QNxNodes members = UloRef<QNxSet>(holder_)->Members();
  return position < members.size() ? UloRef<QNxState>(members[position]) : UloRef<QNxState>();
}

void FeatureStates::PutWires(size_t position, const UloRef<QNxWireDriver>& driver) {
  const UloRef<QNxWireDriver> old = QNxWireDriver::Of(StateAt(position));
  if (old && old != driver) replaced_.push_back(old);
  FeatureVerbs::SetWires(feature_, UloRef<QNxInstance>(holder_), position, driver);
}

void FeatureStates::LeaveReplaced() {
  std::vector<UloRef<QNxSketch>> taken;
  feature_->GetSketches(taken);
  for (const UloRef<QNxSketch>& sketch : std::exchange(sketches_, {})) {
    if (std::ranges::find(taken, sketch) == taken.end()) FeatureVerbs::ReleaseSketch(feature_, sketch);
  }
  for (const UloRef<QNxWireDriver>& old : std::exchange(replaced_, {})) {
    if (old && !old->IsUsed()) Ulo::Delete(old);
  }
}

void FeatureStates::PutRows(size_t position, const UloRef<QNxSet>& set, const QNxNodes& rows) {
  if (set->Members() != rows || !set->GetCollector()) set->Collect(rows);
  Set(position, set);
}

void FeatureStates::LeaveRow(const UloRef<QNxNode>& row) {
  const UloRef<QNxStateRow> states(row);
  for (size_t i = 0; states && i < states->GetStates().size(); ++i) {
    const auto inner = states->State<QNxStateRowSet>(i);
    for (const auto& one : inner ? inner->GetRows() : std::vector<UloRef<QNxStateRow>>()) LeaveRow(one);
    if (states->State<QNxWireSet>(i)) InRow(row, [&] { PutWires(i, nullptr); });
  }
  QNxFeatureUtil::DisconnectNodes(row, {});
}

void FeatureStates::RefuseValue() { Try(Fail(kBadValue, 31)); }

HWxResult FeatureStates::SetParameter(std::wstring text, const QNxUnit& kind, UloRef<QNxReal>& parameter) {
  const size_t value = text.find(L'=') + 1;  // 0 without a name
  for (const auto& [before, now] : renamed_) {
    text = text.substr(0, value) + QNxUnitUtil::Renamed(text.substr(value), before, now);
  }
  const std::wstring before = parameter ? parameter->GetName() : std::wstring();
  HWX_TRY(FeatureVerbs::SetParameter(document_, fragment_, text, kind, parameter));
  if (!before.empty() && before != parameter->GetName()) renamed_.emplace_back(before, parameter->GetName());
  return {};
}

void FeatureStates::Parameter(size_t position, std::wstring& text, const QNxUnit& kind, std::wstring* name) {
  if (!result_.IsOk()) return;
  UloRef<QNxReal> parameter = At<QNxReal>(position);
  if (IsReading()) {
    text.clear();
    if (parameter) parameter->GetDisplayValue(document_->GetUnitMgr(), text);
    if (parameter && name) *name = parameter->GetName();
    return;
  }
  if (text.empty()) return Clear(position);
  Try(SetParameter(text, kind, parameter));
  Set(position, parameter);
}

void FeatureStates::Body(size_t position, UloRef<QNxBody>& body) {
  if (!result_.IsOk()) return;
  const auto state = At<QNxMatchedBody>(position);
  const UloRef<QNxBody> stored = state ? state->GetBody() : nullptr;
  if (IsReading()) {
    body = stored;
  } else if (!state || stored != body) {
    Try(CheckOfPart(body));
    Set(position, body ? FeatureVerbs::NameBody(feature_, body) : nullptr);
  }
}

void FeatureStates::Bodies(size_t position, std::vector<UloRef<QNxBody>>& bodies) {
  if (!result_.IsOk()) return;
  const auto state = At<QNxBodyStateSet>(position);
  const std::vector<UloRef<QNxBody>> stored = state ? state->GetBodies() : std::vector<UloRef<QNxBody>>();
  if (IsReading()) {
    bodies = stored;
  } else if (!state || stored != bodies) {
    for (const UloRef<QNxBody>& body : bodies) Try(CheckOfPart(body));
    Set(position, FeatureVerbs::NameBodies(feature_, bodies));
  }
}

void FeatureStates::BodiesOf(size_t position, const std::vector<const PickList*>& picks) {
  if (IsReading()) return;
  std::vector<ZOxENTITY> entities;
  for (const PickList* one : picks) Try(one->Find(part_, entities));
  std::vector<UloRef<QNxBody>> bodies;
  for (const ZOxENTITY& entity : entities) {
    const UloRef<QNxBody> body = part_->GetBody(entity);
    if (body && std::ranges::find(bodies, body) == bodies.end()) bodies.push_back(body);
  }
  Bodies(position, bodies);
}

void FeatureStates::Face(size_t position, PickList& face) {
  if (!result_.IsOk()) return;
  const auto state = At<QNxFace>(position);
  std::vector<ZOxENTITY> entities;
  if (IsReading()) {
    if (state) Picks::Append(state, entities);
    if (entities.size() > 1) entities.resize(1);  // the first piece stands for a face that was parted
    return face.SetEntities(part_, entities);
  }
  Try(face.Find(part_, entities));
  if (entities.empty()) return Clear(position);
  const std::vector<ZOxENTITY> pieces = PiecesOf(state);
  if (pieces.empty() || pieces.front() != entities.front())
    Set(position, FeatureVerbs::NameFace(feature_, ZOxFACE(entities.front())));
}

template <class EntitySet>
void FeatureStates::Entities(size_t position, PickList& picks) {
  if (!result_.IsOk()) return;
  const auto state = At<EntitySet>(position);
  const auto members = state ? state->template MembersOf<QNxMatchedEntity>() : std::vector<UloRef<QNxMatchedEntity>>();
  std::vector<ZOxENTITY> entities;
  if (IsReading()) {
    for (const UloRef<QNxMatchedEntity>& member : members) Picks::Append(member, entities);
    return picks.SetEntities(part_, entities);
  }
  Try(picks.Find(part_, entities));
  if (!result_.IsOk() || (state && StandFor(members, entities))) return;
  Set(position, FeatureVerbs::NameEntities<EntitySet>(feature_, entities));
}

void FeatureStates::Faces(size_t position, PickList& faces) { Entities<QNxFaceSet>(position, faces); }
void FeatureStates::Edges(size_t position, PickList& edges) { Entities<QNxEdgeSet>(position, edges); }

UloRef<QNxBody> FeatureStates::Begun(size_t position) const {
  const std::vector<UloRef<QNxBody>> bodies = feature_->Bodies(position);
  const UloRef<QNxBody> first = bodies.empty() ? feature_->Body(position) : bodies.front();
  const bool isOlder =  // or it came with its shape, as the sheet of a flat pattern does
      first && (first->Before(feature_) ||
                YLxRequestUtil::BodyHasFeaturesBeforeThisFeature(part_, first->GetNodeId(), feature_->GetNodeId()));
  return isOlder ? UloRef<QNxBody>() : first;
}

bool FeatureStates::Targets(size_t position, int& operation, std::vector<UloRef<QNxBody>>& bodies,
                            const UloRef<QNxPlanarSketch>& sketch) {
  using Operation = QNxOperationEnum;
  if (!result_.IsOk()) return true;
  const UloRef<QNxBody> own = Begun(position);
  if (IsReading()) {
    Bodies(position, bodies);
    const bool isSolid = operation == Operation::E_Base || operation == Operation::E_Join;
    if (isSolid && bodies.size() == 1) operation = own ? Operation::E_Base : Operation::E_Join;
    return true;
  }
  std::vector<UloRef<QNxBody>> targets{own};
  if (operation != Operation::E_Base) {
    targets = bodies;
    std::erase_if(targets, [&](const UloRef<QNxBody>& body) { return !body || body == own; });
    if (targets.empty()) targets.push_back(QNxAutoselectUtil::Choose(part_, sketch));
  } else if (!own) {
    bool isNew = false;
    targets.front() = CreateBodyUtil::GetNewSolidBody(part_, isNew);
    CreateBodyUtil::GetBodyNode(part_, targets.front());
    if (IsEditing()) Register(targets.front());
  }
  if (targets.front()) Bodies(position, targets);
  return !!targets.front();
}

void FeatureStates::Points(size_t position, std::vector<UloRef<QNxPoint2>>& points) {
  if (!result_.IsOk()) return;
  const auto state = At<QNxPoint2dSet>(position);
  const std::vector<UloRef<QNxPoint2>> stored = state ? state->GetPoint2s() : std::vector<UloRef<QNxPoint2>>();
  if (IsReading()) {
    points = stored;
    return;
  }
  if (points == stored) return;
  QNxNodeSet taken, released;
  for (const UloRef<QNxPoint2>& point : points) taken.Add(point ? point->GetPlanarSketch() : nullptr);
  for (const UloRef<QNxPoint2>& point : stored) released.Add(point->GetPlanarSketch());
  const auto set = QNx::Make<QNxPoint2dSet>(fragment_);
  QNxNodes members(points.begin(), points.end());
  members.insert(members.end(), taken.begin(), taken.end());  // they place the points
  set->Collect(members);
  Set(position, set);
  for (const UloRef<QNxNode>& sketch : released) {
    if (!taken.Contains(sketch)) FeatureVerbs::ReleaseSketch(feature_, UloRef<QNxSketch>(sketch));
  }
  for (const UloRef<QNxNode>& sketch : taken) FeatureVerbs::ConsumeSketch(feature_, UloRef<QNxSketch>(sketch));
}

void FeatureStates::NewBody(size_t position, OWx::BodyType type) {
  if (!result_.IsOk() || IsReading()) return;
  UloRef<QNxBody> body = At<QNxBody>(position);
  if (!body) {
    bool made;
    body = type == OWx::eSolid ? CreateBodyUtil::GetNewSolidBody(part_, made)
                               : QNx::Make<QNxBody>(fragment_, ZOxBODY(), type, true, true, false);
    Set(position, body);
    CreateBodyUtil::GetBodyNode(part_, body);
    if (type == OWx::eSurface && !feature_->IsSurfaceFeature()) {
      Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(feature_), feature_, static_cast<uint32_t>(position));
    }
  }
  Register(body);
}

void FeatureStates::Dimensions(size_t position, const std::vector<size_t>& parameters) {
  if (!result_.IsOk() || IsReading()) return;
  UloRef<QNxFeatureDimInfoState> dimensions = At<QNxFeatureDimInfoState>(position);
  if (!dimensions) Set(position, dimensions = QNx::Make<QNxFeatureDimInfoState>(fragment_));
  dimensions->ClearDimInfos();
  for (const size_t at : parameters) {
    for (const UloRef<QNxReal>& parameter : FeatureVerbs::ParametersAt(feature_, at)) {
      RQxFeatureDimUtil::Add(parameter, dimensions);
    }
  }
}

void FeatureStates::Register(const UloRef<UloIDed>& object) { registered_.push_back(object); }

void FeatureStates::Keep(const UloRef<QNxSketch>& sketch) { std::erase(sketches_, sketch); }
