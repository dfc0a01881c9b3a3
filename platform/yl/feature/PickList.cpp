/*
 * Keeps picked entities and their names in step, and turns names back into entities of a part's
 * bodies. Names come either from the present picks or, through SetNames, from a line that has no
 * picks. Find and FindEach look up each name with FindName and put the names of what was found
 * back into the list. The lists are mutable, so const methods such as Names and Find change them
 * too.
 */
#include "yl/feature/PickList.h"

#include <algorithm>

#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxEarlierEntity.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxLine.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/body/Parts.h"
#include "zo/entities/Entities.h"

namespace {
constexpr HWxSource Fail{"yl\\PickList"};
constexpr std::uint32_t kNoEntity = 0xE00D0150;

bool IsRolledBack(const UloRef<QNxPart>& part) { return part->GetFragment()->PresentChronoId() != QNxUpdate::kEnd; }

std::vector<ZOxBODY> ShapesOf(const std::vector<UloRef<QNxBody>>& bodies) {
  std::vector<ZOxBODY> shapes;
  for (const UloRef<QNxBody>& body : bodies) {
    if (body) std::ranges::copy(body->GetModelerBodies(), std::back_inserter(shapes));
  }
  return shapes;
}

// The edit lines of earlier releases have the point where their feature had left a face. The feature finds it close by.
ZOxENTITY NearestFace(const _GeomId& name, const std::vector<ZOxBODY>& bodies) {
  // A point exactly at the origin counts as none, so such a name gets no nearest face.
  const bool isOlder = name.origin != _GeomId::E_Here && name.HasPoint() && !(name.point == WrgPoint3d::kOrigin);
  if (!isOlder || name.IsPoint() || static_cast<zox::EntityKind>(name.kind) != zox::EntityKind::Face) return {};
  std::vector<ZOxENTITY> faces;
  for (const ZOxBODY& body : bodies) std::ranges::copy(zox::get_all_faces(body), std::back_inserter(faces));
  return faces.empty() ? ZOxENTITY() : zox::Nearest(faces, name.point);
}

// A face that was gone when it was named is meant as a whole, also where it is in pieces.
std::vector<ZOxENTITY> WholeOf(const _GeomId& name, const ZOxENTITY& found) {
  // A name with a point means just the one entity that was found; only a name without one is
  // widened to all pieces.
  if (!found || name.HasPoint() || name.IsPoint()) return found ? std::vector{found} : std::vector<ZOxENTITY>();
  const zox::Topology& shape = *found.Topology();
  const std::vector<zox::EntityName> known{zox::WholeOf(shape, name.Name())};
  const std::vector<std::uint32_t> places = zox::find_pieces(shape, found.Kind(), name.Name());
  if (places.size() < 2) return {found};
  std::vector<ZOxENTITY> pieces;
  for (const std::uint32_t at : places) {
    pieces.push_back(ZOxENTITY::Named(found, found.Kind(), zox::NameBy(shape, found.Kind(), at, known)));
  }
  return pieces;
}

HWxResult FindName(const UloRef<QNxPart>& part, _GeomId& name, const std::vector<UloRef<QNxBody>>& bodies,
                   ZOxENTITY& found) {
  found = {};
  if (!name.body.IsNull() && Ulo::DatabaseOf(name.body) != Ulo::DatabaseOf(part)) return Fail(kNoEntity, 152);
  if (name.IsEmpty()) return {};
  // The search works on a copy. The caller's name is overwritten only at the end, so a failed
  // lookup leaves it as it was.
  _GeomId sought = name;
  UloRef<QNxBody> body = QNxFaceOrigin::BodyOf(name.body);
  if (body && !name.IsPoint()) {
    const auto earlier = QNxEarlierEntity::Find(body, static_cast<zox::EntityKind>(name.kind), name.Name());
    // When an earlier entity is known, the search moves to its body and takes its name; if it has
    // no name, only the point is left to look by.
    if (earlier.body) {
      body = earlier.body;
      sought.body = body->GetWrapper();
      earlier.name ? sought.SetName(earlier.name) : sought.SetPointOnly();
    }
  }
  std::vector<ZOxBODY> shapes = ShapesOf({body});
  const bool isTold = !name.body.IsNull() && name.origin == _GeomId::E_Here;
  // A name that tells its body and has its origin here must be found in that body. Any other whose
  // body gave no shapes is looked for in the given bodies, or in all of the part when none are
  // given.
  if (shapes.empty() && !isTold) {  // a line may also tell one that wasn't there yet
    sought.body = nullptr;
    shapes = ShapesOf(bodies.empty() ? part->GetBodies() : bodies);
  }
  HWxResultMessageParent messages;
  const HWxResult done = SVxUtil::GetTranscriptMgr()->GetENTITY(sought, shapes, found);
  if (!done.IsOk() && IsRolledBack(part)) found = NearestFace(name, ShapesOf({body}));
  if (!found) return done;
  // Reached only with an entity in hand, also when the lookup itself failed and NearestFace
  // stepped in.
  messages.AbortMessages();
  name = zox::NameOf(found);
  return {};
}
}  // namespace

const SmartPtr<GZxSelectionSet>& PickList::GetSelectionSet() const {
  // Priority and colour are applied once, when the set is made; a set that came through
  // SetSelectionSet keeps its own.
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
  named_.clear();
}

std::vector<ZOxENTITY> PickList::Entities() const {
  std::vector<ZOxENTITY> entities;
  if (!selections_) return entities;
  for (const SmartPtr<GZxSelection>& selection : selections_->Selections()) {
    const auto* pick = dynamic_cast<const TQxSelection*>(selection.Get());
    const ZOxENTITY entity = pick ? pick->GetPick().entity : ZOxENTITY();
    // Selections of another kind are passed over, so the result may be shorter than the selection
    // set.
    if (entity.Kind() == kind_) entities.push_back(entity);
  }
  return entities;
}

ZOxENTITY PickList::AsPicked(const ZOxENTITY& entity) const {
  const std::vector<ZOxENTITY> picks = Entities();
  const auto pick = std::ranges::find_if(picks, [&](const ZOxENTITY& one) { return one.IsSame(entity); });
  return pick == picks.end() ? entity : *pick;
}

void PickList::SetEntities(const UloRef<QNxPart>& part, const std::vector<ZOxENTITY>& entities) {
  // An empty list has to go on to Clear: names from a line have no picks either, so comparing
  // alone would take them for the same and keep them.
  if (!entities.empty() && entities == Entities()) return;
  Clear();
  for (const ZOxENTITY& entity : entities) GetSelectionSet()->Add(Picks::Of(part, entity));
}

const std::vector<_GeomId>& PickList::Names() const {
  // Names are made anew only when the picks differ from those they were made for. After SetNames
  // both lists are empty and thus equal, so the names of a line stay; names refined by Find stay
  // as well while the picks are the same.
  if (std::vector<ZOxENTITY> picked = Entities(); picked != named_) {
    names_.clear();
    for (const ZOxENTITY& pick : picked) names_.push_back(zox::NameOf(pick));
    named_ = std::move(picked);
  }
  return names_;
}

void PickList::SetNames(std::vector<_GeomId> names) {
  // Clear must empty the picks too. Any left over would differ from the empty named_, and the next
  // call of Names would replace these names.
  Clear();
  names_ = std::move(names);
  for (_GeomId& name : names_) {
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(kind_);
  }
}

void PickList::LookIn(const std::vector<UloRef<QNxBody>>& owners) {
  // Names and owners pair up by position, and the shorter list ends it: of 3 names with 2 owners
  // the third stays without a body. A name that tells its body keeps it.
  for (std::size_t i = 0; i < std::min(names_.size(), owners.size()); ++i) {
    if (names_[i].body.IsNull() && owners[i]) names_[i].body = owners[i]->GetWrapper();
  }
}

HWxResult PickList::FindEach(const UloRef<QNxPart>& part, const std::vector<UloRef<QNxBody>>& bodies,
                             std::vector<ZOxENTITY>& found) const {
  std::vector<_GeomId> names = Names();
  found.resize(names.size());
  for (std::size_t i = 0; i < names.size(); ++i) {
    HWX_TRY(FindName(part, names[i], bodies, found[i]));
  }
  // The names are replaced only after all were found; one failure leaves the list as it was.
  names_ = std::move(names);
  return {};
}

HWxResult PickList::Find(const UloRef<QNxPart>& part, std::vector<ZOxENTITY>& found) const {
  // FindEach overwrites names_, but WholeOf has to judge by the name as it was given, with or
  // without a point, hence this copy.
  const std::vector<_GeomId> sought = Names();
  std::vector<ZOxENTITY> all;
  HWX_TRY(FindEach(part, {}, all));
  std::vector<_GeomId> names;
  for (std::size_t i = 0; i < all.size(); ++i) {
    for (const ZOxENTITY& entity : WholeOf(sought[i], all[i])) {
      const _GeomId name = entity == all[i] ? names_[i] : zox::NameOf(entity);
      // Two names that lead to the same face leave one name and one entity, while a face in 3
      // pieces turns one name into three. So names_ need not have its former length afterwards,
      // and places in it may shift.
      if (std::ranges::find(names, name) == names.end()) names.push_back(name);
      if (std::ranges::find(found, entity) == found.end()) found.push_back(entity);
    }
  }
  names_ = std::move(names);
  return {};
}

HWxResult Picks::Find(const UloRef<QNxPart>& part, _GeomId& name, const std::vector<UloRef<QNxBody>>& bodies,
                      ZOxENTITY& found) {
  return FindName(part, name, bodies, found);
}

std::string_view PickList::KindName() const {
  return kind_ == zox::EntityKind::Face ? "face" : kind_ == zox::EntityKind::Edge ? "edge" : "vertex";
}

void YLxLine::operator()(const wchar_t* key, PickList& picks) {
  if (requests_) return;
  std::vector<_GeomId> names = picks.Names();
  Pass(key, names);
  TellKind(key, picks.KindName());
  // Only a reading that went well replaces the list, because SetNames also drops the picks.
  if (IsReading() && result_.IsOk()) picks.SetNames(std::move(names));
}

SmartPtr<GZxSelection> Picks::Of(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  const UloRef<KVxBodyNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(part->GetBody(entity));
  // A body without a scene node still gets a selection, with a null node and an empty path.
  const TQxScenePath path = node ? TQxScenePath::To(node) : TQxScenePath();
  switch (entity.Kind()) {
    case zox::EntityKind::Face:
      return new KVxFaceSelection(node, ZOxFACE(entity), 0, path, {}, {}, {0, 0, -1}, {});
    case zox::EntityKind::Edge:
      return new KVxEdgeSelection(node, ZOxEDGE(entity), 0, path, {}, {});
    case zox::EntityKind::Vertex:
      return new KVxVertexSelection(node, ZOxVERTEX(entity), path);
    default:
      return nullptr;
  }
}
