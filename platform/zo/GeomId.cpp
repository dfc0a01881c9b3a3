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

}  // namespace

HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id) {
  id = {};
  if (entity.IsNull()) return Fail(E_BadInput, 34);
  id.low = static_cast<std::int32_t>(entity.Id() & 0x7FFFFFFF);
  id.high = static_cast<std::uint32_t>(entity.Id() >> 31);
  id.point = average_point(entity);
  id.kind = static_cast<std::uint32_t>(entity.Kind());
  return {};
}

HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity) {
  entity = {};
  if (id.IsEmpty()) return {};
  const EntityId wanted = static_cast<EntityId>(id.high) << 31 | static_cast<EntityId>(id.low);
  const auto kind = static_cast<EntityKind>(id.kind);
  if (id.kind >= kEntityKinds) return Fail(E_BadInput, 48);
  std::vector<ZOxENTITY> found;
  for (const ZOxBODY& body : bodies) {
    if (!body) continue;
    for (const std::uint32_t index : find_pieces(*body.Topology(), kind, wanted)) found.emplace_back(body, kind, index);
  }
  entity = Nearest(found, id.point);
  return entity.IsNull() ? Fail(E_BadInput, 62) : HWxResult();
}

}  // namespace zox
