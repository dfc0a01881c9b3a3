#pragma once

#include <limits>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgPoint3d.h"

class UloKernelEntityWrapper;
class ZOxBODY;
class ZOxENTITY;
struct _GeomId;

// What the name of an entity does not tell itself.
namespace zox {

// In the name of an entity that was gone when it was named. Equal to itself, which infinity is not.
inline constexpr double kNowhere = std::numeric_limits<double>::max();
inline constexpr WrgPoint3d kNoPoint{kNowhere, kNowhere, kNowhere};
bool HasPoint(const _GeomId& id);

// Which body of a document it was named in: copies of a body share the ids, and may lie in one place. Only the names
// that were given or read last are known; null for others.
void NoteBody(const _GeomId& id, const UloRef<UloKernelEntityWrapper>& body, bool isForeign = false);
UloRef<UloKernelEntityWrapper> BodyNamedWith(const _GeomId& id);
bool IsForeign(const _GeomId& id);

// FromGeomId for a name of another run. Entities are named after features: where these have other numbers, the id is
// foreign and may be that of another entity, so the one at the point is meant.
HWxResult FromForeignGeomId(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);

}  // namespace zox
