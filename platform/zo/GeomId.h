#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"

class ZOxBODY;
class ZOxENTITY;

// Names a modeler entity in a transcript line: its stable id (low is never negative unless there is none), a point on
// it that decides between several candidates, and its kind. People who write lines may give the point alone.
struct _GeomId {
  std::int32_t low = -1;
  std::uint32_t high = 0;
  WrgPoint3d point;
  std::uint32_t kind = 0;

  static constexpr std::uint32_t kPointOnly = 1;  // in place of the higher part of an id

  bool IsPoint() const { return low < 0 && high == kPointOnly; }
  void SetPointOnly() {
    low = -1;
    high = kPointOnly;
  }
  bool IsEmpty() const { return low < 0 && !IsPoint(); }
  std::uint64_t Id() const {
    return low < 0 ? 0 : static_cast<std::uint64_t>(high) << 31 | static_cast<std::uint32_t>(low);
  }
  void SetId(std::uint64_t id) {
    low = static_cast<std::int32_t>(id & 0x7FFFFFFF);
    high = static_cast<std::uint32_t>(id >> 31);
  }
  bool operator==(const _GeomId&) const = default;
};

namespace zox {

// Fails, with an empty id, for a null or vanished entity.
HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id);
// Without its point when the entity is gone at present.
_GeomId NameOf(const ZOxENTITY& entity);
// Looks in the given bodies only. The empty id gives a null entity; one that is not found is a failure. Of a face that
// was split since, it finds the piece at the point. A point alone finds the entity of the kind that it lies on.
HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);

}  // namespace zox
