#include "yl/feature/PickList.h"

#include <algorithm>

#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxLine.h"
#include "yl/feature/SamePart.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/EntityNames.h"

namespace {
constexpr HWxSource Fail{"yl\\PickList"};
constexpr std::uint32_t kNoEntity = 0xE00D0150;

// The face that a piece was split from at a later step of its body.
zox::EntityId WholeOf(const UloRef<QNxPart>& part, zox::EntityId piece) {
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    const std::vector<UloRef<QNxFeature>>& changers = body->GetChangers();
    for (auto feature = changers.rbegin(); feature != changers.rend(); ++feature) {
      const zox::TopologyPtr shape = body->After(*feature);
      if (const zox::EntityId whole = shape ? shape->Origin(piece) : 0) return whole;
    }
  }
  return 0;
}

// Wherever the points are on it. Copies of a body share the ids.
bool IsSameEntity(const _GeomId& a, const _GeomId& b) {
  if (a.Id() != b.Id() || a.kind != b.kind) return false;
  const UloRef<UloKernelEntityWrapper> ofA = zox::BodyNamedWith(a), ofB = zox::BodyNamedWith(b);
  return ofA == ofB || ofA.IsNull() || ofB.IsNull();
}
}  // namespace

const SmartPtr<GZxSelectionSet>& PickList::GetSelectionSet() const {
  if (!selections_) {
    selections_ = SmartPtr<GZxSelectionSet>(new GZxSelectionSet);
    selections_->SetBasePriority(priority_);
    if (color_ != kNoColor) {
      selections_->SetColor(SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme().at(color_));
    }
  }
  return selections_;
}

void PickList::Clear() {
  if (selections_) selections_->RemoveAll();
  names_.clear();
}

std::vector<ZOxENTITY> PickList::Entities() const {
  std::vector<ZOxENTITY> entities;
  if (!selections_) return entities;
  for (const SmartPtr<GZxSelection>& selection : selections_->Selections()) {
    const auto* pick = dynamic_cast<const TQxSelection*>(selection.Get());
    const ZOxENTITY entity = pick ? pick->GetPick().entity : ZOxENTITY();
    if (entity.Kind() == kind_) entities.push_back(entity);
  }
  return entities;
}

void PickList::SetEntities(const UloRef<QNxPart>& part, const std::vector<ZOxENTITY>& entities) {
  Clear();
  for (const ZOxENTITY& entity : entities) GetSelectionSet()->Add(Picks::Of(part, entity));
}

std::vector<_GeomId> PickList::Names() const {
  const std::vector<ZOxENTITY> entities = Entities();
  if (entities.empty() && wasPicked_) names_.clear();
  wasPicked_ = !entities.empty();
  if (entities.empty()) return names_;
  std::vector<_GeomId> names;
  for (const ZOxENTITY& entity : entities) {
    const _GeomId name = zox::NameOf(entity);
    const auto taken = std::ranges::find_if(names_, [&](const _GeomId& other) { return IsSameEntity(other, name); });
    names.push_back(taken == names_.end() ? name : *taken);
  }
  return names_ = names;
}

void PickList::TakeNames() const {
  const std::vector<ZOxENTITY> entities = Entities();
  std::erase_if(names_, [&](const _GeomId& name) {
    return std::ranges::any_of(entities, [&](const ZOxENTITY& entity) { return entity && entity.Id() == name.Id(); });
  });
  Names();
}

void PickList::SetNames(std::vector<_GeomId> names) {
  Clear();
  wasPicked_ = false;
  names_ = std::move(names);
  for (_GeomId& name : names_) {
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(kind_);
  }
}

HWxResult Picks::Find(const UloRef<QNxPart>& part, _GeomId name, const std::vector<UloRef<QNxBody>>& bodies,
                      ZOxENTITY& found) {
  if (!SamePart::HasNamed(part, name)) return Fail(kNoEntity, 152);
  std::vector<ZOxBODY> shapes;
  if (bodies.empty()) part->GetModelerBodies(shapes);
  for (const UloRef<QNxBody>& body : bodies) {
    if (body) std::ranges::copy(body->GetModelerBodies(), std::back_inserter(shapes));
  }
  HWxResultMessageParent messages;  // only the last answer counts
  HWxResult answer = SVxUtil::GetTranscriptMgr()->GetENTITY(name, shapes, found);
  const HWxResult first = answer;
  while (!answer.IsOk() && !name.IsPoint()) {
    const zox::EntityId whole = WholeOf(part, name.Id());
    if (!whole) return first;
    name.SetId(whole);
    messages.AbortMessages();
    answer = SVxUtil::GetTranscriptMgr()->GetENTITY(name, shapes, found);
  }
  return answer;
}

HWxResult PickList::Find(const UloRef<QNxPart>& part, std::vector<ZOxENTITY>& found) const {
  const std::vector<_GeomId> names = Names();
  for (size_t i = 0; i < names.size(); ++i) {
    ZOxENTITY entity;
    HWX_TRY(Picks::Find(part, names[i], {}, entity));
    // Gone when it was named, and back since: now the line can tell where it lies.
    if (entity && !names[i].IsPoint() && !zox::HasPoint(names[i])) names_[i] = zox::NameOf(entity);
    if (entity && std::ranges::find(found, entity) == found.end()) found.push_back(entity);
  }
  return {};
}

void YLxLine::operator()(const wchar_t* key, PickList& picks) {
  if (beforeRun_) picks.TakeNames();
  std::vector<_GeomId> names = picks.Names();
  Pass(key, names);
  if (IsReading() && result_.IsOk()) picks.SetNames(std::move(names));
}

SmartPtr<GZxSelection> Picks::Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  const UloRef<KVxBodyNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(part->GetBody(entity));
  const TQxScenePath path = node ? TQxScenePath::To(node) : TQxScenePath();
  switch (entity.Kind()) {
    case zox::EntityKind::Face:
      return new KVxFaceSelection(node, ZOxFACE(entity), 0, path, {}, {}, {0, 0, -1}, {});
    case zox::EntityKind::Edge:
      return new KVxEdgeSelection(node, ZOxEDGE(entity), 0, path, {}, {});
    default:
      return nullptr;
  }
}
