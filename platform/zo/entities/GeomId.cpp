#include "zo/entities/GeomId.h"

#include <algorithm>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Parts.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/PartAt.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/ZOxENTITY.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\GeomId"};
constexpr std::uint32_t kNoSuchEntity = 0xE00C0006;

bool LiesAt(const ZOxENTITY& entity, const WrgPoint3d& point) {
  if (!entity) return false;
  if (average_point(entity).distanceTo(point) <= get_resfit()) return true;  // as it was named
  WrgPoint3d closest;
  double distance = 0;
  return entity_point_distance(entity, point, closest, distance).IsOk() && distance <= get_resfit();
}

ZOxENTITY WithId(const _GeomId& id, EntityKind kind, const std::vector<ZOxBODY>& bodies) {
  std::vector<ZOxENTITY> found;
  for (const ZOxBODY& body : bodies) {
    if (!body) continue;
    const Topology& shape = *body.Topology();
    const std::vector<std::uint32_t> pieces = find_pieces(shape, kind, id.Name());
    if (pieces.size() == 1) found.push_back(ZOxENTITY::Named(body, kind, id.Name()));
    for (const std::uint32_t piece : pieces.size() > 1 ? pieces : std::vector<std::uint32_t>()) {
      found.push_back(ZOxENTITY::Named(body, kind, NameBy(shape, kind, piece, {WholeOf(shape, id.Name())})));
    }
  }
  if (found.empty()) return {};
  return id.HasPoint() ? Nearest(found, id.point) : found.front();
}

}  // namespace

ZOxENTITY Nearest(const std::vector<ZOxENTITY>& entities, const WrgPoint3d& point) {
  if (entities.size() == 1) return entities.front();
  HWxResultMessageParent scope;  // one that can't be measured is only passed over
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
  id.point = entity ? average_point(entity) : _GeomId::kNoPoint;
  if (entity.Record()) id.body = entity.Record()->Wrapper();
  return id;
}

HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  entity = {};
  if (id.IsEmpty()) return {};
  if (id.kind >= kEntityKinds) return Fail(E_BadInput, 48);
  const auto kind = static_cast<EntityKind>(id.kind);
  std::vector<ZOxBODY> own = bodies;
  std::erase_if(own, [&](const ZOxBODY& body) {
    return !id.body.IsNull() && !(body.Record() && body.Record()->Wrapper() == id.body);
  });
  if (!id.IsPoint()) entity = WithId(id, kind, own);
  if (id.origin == _GeomId::E_ForeignLine) entity = LiesAt(entity, id.point) ? part_at(entity, id.point) : ZOxENTITY();
  const bool mayBeAtPoint = id.HasPoint() && (id.IsPoint() || id.origin != _GeomId::E_Here);
  if (!entity && mayBeAtPoint) entity = entity_at(own, kind, id.point);
  return entity ? HWxResult() : Fail(kNoSuchEntity, 62);
}

}  // namespace zox
