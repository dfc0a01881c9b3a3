#pragma once

#include <span>
#include <unordered_map>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/names/Names.h"

class WrgMatrix3d;

namespace zox {

// Operations on bodies. Each makes a new body and leaves its inputs as they were; entities that live on keep their
// names, those of new ones derive from the feature. Callable from several threads at once. After a failure the output
// is what it was before.

// A cuboid has its centre at the point, a cylinder stands on it along z.
HWxResult MakeCuboid(FeatureName feature, double x, double y, double z, TopologyPtr& made, const WrgPoint3d& at = {});
HWxResult MakeCylinder(FeatureName feature, double radius, double height, TopologyPtr& made, const WrgPoint3d& at = {});

// Moves, turns, mirrors and scales evenly; all names stay.
HWxResult Transform(const Topology& body, const WrgMatrix3d& matrix, TopologyPtr& moved);
bool CanPlace(const WrgMatrix3d& matrix);  // false when it squeezes or slants

enum class EBoolean { Unite, Subtract, Intersect };
// Unites, subtracts or intersects solids. Of two faces that become one the blank's name stays. A cut that leaves
// nothing gives a body without faces.
HWxResult Combine(FeatureName feature, EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                  TopologyPtr& combined);

}  // namespace zox
