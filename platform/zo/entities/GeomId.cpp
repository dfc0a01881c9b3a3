/*
 * Turns entities into _GeomIds and finds them again. NameOf stores name, kind, point and body;
 * FromGeomId first narrows the bodies, then looks for the name through WithId, and falls back to
 * the point through entity_at where the origin allows it. Distances decide between candidates,
 * with get_resfit() as the limit for lying on an entity.
 */
#include "zo/entities/GeomId.h"

#include <algorithm>

#include "hwx/HWxFormat.h"
#include "hwx/HWxResultMessageParent.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Parts.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/Near.h"
#include "zo/entities/PartAt.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\GeomId"};
constexpr std::uint32_t kNoSuchEntity = 0xE00C0006, kSeveral = 0xE00C0008;

// An entity that can't be measured counts as not lying there.
bool LiesOn(const ZOxENTITY& entity, const WrgPoint3d& point) {
  WrgPoint3d closest;
  double distance = 0;
  return entity_point_distance(entity, point, closest, distance).IsOk() && distance <= get_resfit();
}

bool LiesAt(const ZOxENTITY& entity, const WrgPoint3d& point) {
  if (!entity) return false;
  return average_point(entity).distanceTo(point) <= get_resfit() || LiesOn(entity, point);  // as it was named, or on it
}

ZOxENTITY WithId(const _GeomId& id, EntityKind kind, const std::vector<ZOxBODY>& bodies) {
  std::vector<ZOxENTITY> found;
  for (const ZOxBODY& body : bodies) {
    if (!body) continue;
    const Topology& shape = *body.Topology();
    const std::vector<std::uint32_t> pieces = find_pieces(shape, kind, id.Name());
    // A sole piece keeps the plain name. Several pieces share it, so NameBy gives each a name of
    // its own below, or the result could not tell them apart.
    if (pieces.size() == 1) found.push_back(ZOxENTITY::Named(body, kind, id.Name()));
    for (const std::uint32_t piece : pieces.size() > 1 ? pieces : std::vector<std::uint32_t>()) {
      found.push_back(ZOxENTITY::Named(body, kind, NameBy(shape, kind, piece, {WholeOf(shape, id.Name())})));
    }
  }
  if (found.empty()) return {};
  // Without a point nothing tells the pieces apart, and the first in the order of the bodies is
  // taken.
  return id.HasPoint() ? Nearest(found, id.point) : found.front();
}

std::wstring TextOf(const WrgPoint3d& point) { return HWx::FormatString16(L"%g,%g,%g", point.x, point.y, point.z); }

// Faces meet in their edges, and edges in their vertices: a point there tells none of them.
HWxResult CheckAlone(const ZOxENTITY& entity, const WrgPoint3d& point) {
  if (entity.Kind() != EntityKind::Face && entity.Kind() != EntityKind::Edge) return {};
  const std::vector<ZOxENTITY> near = EntitiesNear(get_body(entity), entity.Kind(), point);
  // A point on the edge between two faces, asked for a face, lies on both: the count is 2 and the
  // result is kSeveral.
  const auto count = std::ranges::count_if(near, [&](const ZOxENTITY& one) { return LiesOn(one, point); });
  const wchar_t* const kind = entity.Kind() == EntityKind::Face ? L"faces" : L"edges";
  return count > 1 ? Fail(kSeveral, 71, std::to_wstring(count), kind, TextOf(point)) : HWxResult();
}

}  // namespace

ZOxENTITY Nearest(const std::vector<ZOxENTITY>& entities, const WrgPoint3d& point) {
  // A sole candidate is returned unmeasured, however far from the point it is.
  if (entities.size() == 1) return entities.front();
  HWxResultMessageParent scope;  // one that can't be measured is only passed over
  // Stays null when the list is empty or no entity could be measured.
  ZOxENTITY nearest;
  double least = 0;
  for (const ZOxENTITY& entity : entities) {
    WrgPoint3d closest;
    double distance;
    if (!entity_point_distance(entity, point, closest, distance).IsOk()) continue;
    // The first of several at one place.
    if (nearest.IsNull() || distance < least - get_resabs()) {
      nearest = entity;
      least = distance;
    }
  }
  scope.AbortMessages();
  return nearest;
}

HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id) {
  id = {};
  if (entity.IsNull()) return Fail(E_BadInput, 34);
  id = NameOf(entity);
  return {};
}

_GeomId NameOf(const ZOxENTITY& entity) {
  _GeomId id;
  id.SetName(entity.Name());
  id.kind = static_cast<std::uint32_t>(entity.Kind());
  // kNoPoint makes HasPoint() false, so FromGeomId won't search at a made-up place.
  id.point = entity ? average_point(entity) : _GeomId::kNoPoint;
  if (entity.Record()) id.body = entity.Record()->Wrapper();
  return id;
}

HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  entity = {};
  if (id.IsEmpty()) return {};
  // Checked before the cast, as entity_at and find_pieces take the kind as given.
  if (id.kind >= kEntityKinds) return Fail(E_BadInput, 48);
  const auto kind = static_cast<EntityKind>(id.kind);
  std::vector<ZOxBODY> own = bodies;
  std::erase_if(own, [&](const ZOxBODY& body) {
    return !id.body.IsNull() && !(body.Record() && body.Record()->Wrapper() == id.body);
  });
  if (!id.IsPoint()) entity = WithId(id, kind, own);
  // A name from a foreign line may match an unrelated entity by chance. It is kept only if it lies
  // at the point; otherwise it is cleared, so that the search by point below takes over.
  if (id.origin == _GeomId::E_ForeignLine) entity = LiesAt(entity, id.point) ? part_at(entity, id.point) : ZOxENTITY();
  // A name with origin E_Here gets no second chance by its point: if its entity is gone, the call
  // fails rather than give a neighbour at the same place.
  const bool mayBeAtPoint = id.HasPoint() && (id.IsPoint() || id.origin != _GeomId::E_Here);
  if (!entity && mayBeAtPoint) entity = entity_at(own, kind, id.point);
  // Only a bare point from a line must be unambiguous. A name that fell back to its point takes
  // what entity_at chose.
  if (entity && id.IsPoint() && id.origin == _GeomId::E_Line) {
    if (HWxResult alone = CheckAlone(entity, id.point); !alone.IsOk()) {
      entity = {};
      return alone;
    }
  }
  if (entity) return {};
  return id.IsPoint() ? Fail(kNoSuchEntity, 63, L"at " + TextOf(id.point)) : Fail(kNoSuchEntity, 62);
}

}  // namespace zox
