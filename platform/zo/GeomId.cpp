#include "zo/GeomId.h"

#include "hwx/HWxResultMessageParent.h"
#include "zo/Entities.h"
#include "zo/Geometry.h"
#include "zo/KernelCall.h"
#include "zo/ZOxENTITY.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\GeomId"};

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

HWxResult AtPoint(const std::vector<ZOxBODY>& bodies, EntityKind kind, const WrgPoint3d& point, ZOxENTITY& entity) {
  std::vector<ZOxENTITY> candidates;
  for (const ZOxBODY& body : bodies) {
    const std::size_t count = !body                        ? 0
                              : kind == EntityKind::Face   ? body.Topology()->Faces().size()
                              : kind == EntityKind::Edge   ? body.Topology()->Edges().size()
                              : kind == EntityKind::Vertex ? body.Topology()->Vertices().size()
                                                           : 0;
    for (std::uint32_t i = 0; i < count; ++i) candidates.emplace_back(body, kind, i);
  }
  const ZOxENTITY nearest = Nearest(candidates, point);
  WrgPoint3d closest;
  double distance = 0;
  if (!nearest || !entity_point_distance(nearest, point, closest, distance).IsOk() || distance > get_resfit()) {
    return Fail(E_BadInput, 71);
  }
  entity = nearest;
  return {};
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
  id.SetId(entity.Id());
  id.kind = static_cast<std::uint32_t>(entity.Kind());
  if (entity) id.point = average_point(entity);
  return id;
}

HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  entity = {};
  if (id.IsEmpty()) return {};
  const auto kind = static_cast<EntityKind>(id.kind);
  if (id.kind >= kEntityKinds) return Fail(E_BadInput, 48);
  if (id.IsPoint()) return AtPoint(bodies, kind, id.point, entity);
  const EntityId wanted = id.Id();
  std::vector<ZOxENTITY> found;
  for (const ZOxBODY& body : bodies) {
    if (!body) continue;
    for (const std::uint32_t index : find_pieces(*body.Topology(), kind, wanted)) found.emplace_back(body, kind, index);
  }
  entity = Nearest(found, id.point);
  return entity.IsNull() ? Fail(E_BadInput, 62) : HWxResult();
}

}  // namespace zox
