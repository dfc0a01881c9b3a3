#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"

class ZOxBODY;
class ZOxENTITY;

// Names a modeler entity in a transcript line: its stable id (low is never negative unless it names nothing), a point
// on it that decides between several candidates, and its kind.
struct _GeomId {
  std::int32_t low = -1;
  std::uint32_t high = 0;
  WrgPoint3d point;
  std::uint32_t kind = 0;

  bool IsEmpty() const { return low < 0; }
  bool operator==(const _GeomId&) const = default;
};

namespace zox {

// Fails, with an empty id, for a null or vanished entity.
HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id);
// Looks in the given bodies only. The empty id gives a null entity; one that is not found is a failure. Of a face that
// was split since, it finds the piece at the point.
HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);

}  // namespace zox
