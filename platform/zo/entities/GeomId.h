#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgPoint3d.h"

class UloKernelEntityWrapper;
class ZOxBODY;
class ZOxENTITY;

// The name by which a transcript knows a face, edge or vertex: the body that has it, its name there (low is never
// negative unless there is none), a point on it and its kind. People who write lines may give the point alone.
struct _GeomId {
  std::int32_t low = -1;
  std::uint32_t high = 0;
  WrgPoint3d point;
  std::uint32_t kind = 0;
  UloRef<UloKernelEntityWrapper> body;  // null when a line doesn't tell it
  // The origin of the name. The features of a line may have left other names since. In a foreign line the nodes have
  // other ids, from which names derive: its names say nothing.
  enum EOrigin : std::uint8_t { E_Here, E_Line, E_ForeignLine } origin = E_Here;

  static constexpr std::uint32_t kPointOnly = 1;  // in place of the higher part of a name
  // The coordinates for an entity that was gone when it was named. They are equal to themselves, which not-a-number is
  // not.
  static constexpr double kNowhere = std::numeric_limits<double>::max();
  static constexpr WrgPoint3d kNoPoint{kNowhere, kNowhere, kNowhere};

  bool HasPoint() const { return point.x != kNowhere; }
  bool IsPoint() const { return low < 0 && high == kPointOnly; }
  void SetPointOnly() {
    low = -1;
    high = kPointOnly;
  }
  bool IsEmpty() const { return low < 0 && !IsPoint(); }
  std::uint64_t Name() const {
    return low < 0 ? 0 : static_cast<std::uint64_t>(high) << 31 | static_cast<std::uint32_t>(low);
  }
  void SetName(std::uint64_t name) {
    low = static_cast<std::int32_t>(name & 0x7FFFFFFF);
    high = static_cast<std::uint32_t>(name >> 31);
  }
  // Compares without `origin`.
  bool operator==(const _GeomId& other) const {
    return low == other.low && high == other.high && point == other.point && kind == other.kind && body == other.body;
  }
};

namespace zox {

// Fails, with an empty _GeomId, for a null or vanished entity.
HWxResult ToGeomId(const ZOxENTITY& entity, _GeomId& id);
// The _GeomId of an entity; without its point when that is gone at present.
_GeomId NameOf(const ZOxENTITY& entity);
// Finds the entity in the given bodies only, and when the _GeomId tells its body, in no other. The empty _GeomId gives
// a null entity; one that is not found is a failure. Of a face that was split since, it finds the piece at the point. A
// point alone finds the entity of the kind that it lies on, and so does the name of a line that is not there, or says
// nothing.
HWxResult FromGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);
// The entity nearest to the point
ZOxENTITY Nearest(const std::vector<ZOxENTITY>& entities, const WrgPoint3d& point);

}  // namespace zox
