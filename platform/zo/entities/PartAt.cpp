/*
 * Names the part of a joined entity at a point, and gives the entity back unchanged when nothing
 * was joined.
 */
#include "zo/entities/PartAt.h"

#include "zo/body/Parts.h"

namespace zox {

ZOxENTITY part_at(const ZOxENTITY& entity, const WrgPoint3d& point) {
  const std::uint32_t index = entity.Index();
  if (index == kNoIndex || entity.Topology()->Links()->joined.empty()) return entity;
  return ZOxENTITY::Named(entity, entity.Kind(), NameAt(*entity.Topology(), entity.Kind(), index, point));
}

}  // namespace zox
