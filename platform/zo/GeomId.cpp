/*
 * Turns an entity into an id that a transcript line can hold, and finds the entity again from it.
 * NameOf stores id, kind and average point and notes the body; Find goes the other way, first in
 * the body the id was named in, then in all those given. What counts as found is up to the search
 * passed in: Among goes by the id and uses the point to choose between pieces, while AmongForeign
 * also checks the point and may prefer what lies there. FromForeignGeomId adds a last attempt for
 * faces, the nearest one of the named body.
 */
#include "zo/GeomId.h"

#include <algorithm>

#include "hwx/HWxResultMessageParent.h"
#include "zo/BodyRecord.h"
#include "zo/Entities.h"
#include "zo/EntityNames.h"
#include "zo/Geometry.h"
#include "zo/KernelCall.h"
#include "zo/ZOxENTITY.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\GeomId"};
constexpr std::uint32_t kNoSuchEntity = 0xE00C0006;

// A single candidate is returned unmeasured, however far off. With more, a later one must be
// nearer by more than get_resabs() to win, so ties go by order. Null when there are none or none
// can be measured.
ZOxENTITY Nearest(const std::vector<ZOxENTITY>& candidates, const WrgPoint3d& point) {
  if (candidates.size() == 1) return candidates.front();
  HWxResultMessageParent scope;  // a candidate that can't be measured is only passed over
  ZOxENTITY nearest;
  double least = 0;
  for (const ZOxENTITY& candidate : candidates) {
    WrgPoint3d closest;
    double distance;
    if (!entity_point_distance(candidate, point, closest, distance).IsOk()) continue;
    // The first of several at one place.
    if (nearest.IsNull() || distance < least - get_resabs()) {
      nearest = candidate;
      least = distance;
    }
  }
  scope.AbortMessages();
  return nearest;
}

bool LiesAt(const ZOxENTITY& entity, const WrgPoint3d& point) {
  if (!entity) return false;
  // An average of points need not lie on a curved entity, so the distance alone could refuse one
  // that hasn't changed.
  if (average_point(entity).distanceTo(point) <= get_resfit()) return true;  // as it was named
  WrgPoint3d closest;
  double distance = 0;
  return entity_point_distance(entity, point, closest, distance).IsOk() && distance <= get_resfit();
}

// Writes no entity when no piece is found, and so relies on Find having cleared it.
HWxResult Among(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  const auto kind = static_cast<EntityKind>(id.kind);
  if (id.IsPoint()) {
    entity = entity_at(bodies, kind, id.point);
    return entity ? HWxResult() : Fail(kNoSuchEntity, 71);
  }
  std::vector<ZOxENTITY> found;
  for (const ZOxBODY& body : bodies) {
    if (!body) continue;
    // A face that was split can give several pieces under one id.
    for (const std::uint32_t index : find_pieces(*body.Topology(), kind, id.Id())) {
      found.emplace_back(body, kind, index);
    }
  }
  if (!found.empty()) entity = HasPoint(id) ? Nearest(found, id.point) : found.front();
  return entity ? HWxResult() : Fail(kNoSuchEntity, 62);
}

HWxResult AmongForeign(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  if (IsForeign(id) && !HasPoint(id)) return Fail(kNoSuchEntity, 68);  // nothing tells which one was meant
  HWxResultMessageParent messages;
  const HWxResult found = Among(id, bodies, entity);
  // Past this line the id is foreign and its entity lies elsewhere, or nothing was found by id.
  if (id.IsPoint() || !HasPoint(id) || (entity && !IsForeign(id)) || LiesAt(entity, id.point)) return found;
  const ZOxENTITY there = entity_at(bodies, static_cast<EntityKind>(id.kind), id.point);
  if (there || IsForeign(id)) entity = there;  // the one with this id is another
  // The search by id can succeed while nothing lies at the point; for a foreign id that still is a
  // failure.
  if (!entity) return found.IsOk() ? Fail(kNoSuchEntity, 77) : found;
  messages.AbortMessages();
  return {};
}

// Those of the body that an entity was named in.
std::vector<ZOxBODY> Named(const _GeomId& id, const std::vector<ZOxBODY>& bodies) {
  // An id without a known body gives an empty list, and Find goes straight on to all bodies.
  const UloRef<UloKernelEntityWrapper> its = BodyNamedWith(id);
  std::vector<ZOxBODY> named;
  std::ranges::copy_if(bodies, std::back_inserter(named), [&](const ZOxBODY& body) {
    return !its.IsNull() && body.Record() && body.Record()->Wrapper() == its;
  });
  return named;
}

// In that body, or else in all.
using Search = HWxResult (*)(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);
HWxResult Find(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity, Search search) {
  entity = {};
  if (id.IsEmpty()) return {};
  // Must come before the searches, which cast the kind to EntityKind unchecked.
  if (id.kind >= kEntityKinds) return Fail(E_BadInput, 48);
  if (const std::vector<ZOxBODY> named = Named(id, bodies); !named.empty()) {
    HWxResultMessageParent messages;
    if (search(id, named, entity).IsOk()) return {};
    // The search in all bodies decides now, so this failure isn't reported.
    messages.AbortMessages();
  }
  return search(id, bodies, entity);
}

}  // namespace

HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id) {
  id = {};
  if (entity.IsNull()) return Fail(E_BadInput, 34);
  id = NameOf(entity);
  return {};
}

_GeomId NameOf(const ZOxENTITY& entity) {
  _GeomId id;
  // The lower 31 bits go to low, which therefore can't turn negative: 0x80000005 becomes low 5 and
  // high 1.
  id.SetId(entity.Id());
  id.kind = static_cast<std::uint32_t>(entity.Kind());
  id.point = entity ? average_point(entity) : kNoPoint;
  if (entity.Record()) NoteBody(id, entity.Record()->Wrapper());
  return id;
}

HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  return Find(id, bodies, entity, Among);
}

HWxResult FromForeignGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  HWxResultMessageParent messages;
  const HWxResult found = Find(id, bodies, entity, AmongForeign);
  if (found.IsOk() || id.IsPoint() || static_cast<EntityKind>(id.kind) != EntityKind::Face) return found;
  // Lines of earlier releases have the origin for no point, too.
  if (!HasPoint(id) || id.point == WrgPoint3d::kOrigin) return found;
  // The edit of a feature names a face as the feature left it, and needs it as the feature finds it: close by.
  std::vector<ZOxENTITY> faces;
  for (const ZOxBODY& body : Named(id, bodies)) std::ranges::copy(get_all_faces(body), std::back_inserter(faces));
  if (faces.empty()) return found;
  // There is no limit to the distance here.
  entity = Nearest(faces, id.point);
  if (!entity) return found;
  messages.AbortMessages();
  return {};
}

}  // namespace zox
