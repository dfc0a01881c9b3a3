#pragma once

#include <span>
#include <unordered_map>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/Topology.h"

class WrgMatrix3d;

namespace zox {

// Operations on bodies. Each makes a new body and leaves its inputs as they were; entities that live on keep their
// ids, those of new ones derive from the feature. Callable from several threads at once. After a failure the
// output is what it was before.

// A cuboid has its centre at the point, a cylinder stands on it along z.
HWxResult MakeCuboid(FeatureId feature, double x, double y, double z, TopologyPtr& made, const WrgPoint3d& at = {});
HWxResult MakeCylinder(FeatureId feature, double radius, double height, TopologyPtr& made, const WrgPoint3d& at = {});

// Moves, turns, mirrors and scales evenly; all ids stay.
HWxResult Transform(const Topology& body, const WrgMatrix3d& matrix, TopologyPtr& moved);
bool CanPlace(const WrgMatrix3d& matrix);  // not when it squeezes or slants

enum class EBoolean { Unite, Subtract, Intersect };
// Of two faces that become one the blank's id stays. A cut that leaves nothing gives a body without faces.
HWxResult Combine(FeatureId feature, EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                  TopologyPtr& combined);

// The same shape under ids of its own, for a copy that goes into one body with its source.
TopologyPtr Renamed(const Topology& body, FeatureId feature);
// The same shape with other ids for some faces: {old, new}.
using FaceIds = std::unordered_map<EntityId, EntityId>;
TopologyPtr WithIds(const Topology& body, const FaceIds& ids);
TopologyPtr WithPieces(const Topology& body, const FaceIds& ids);  // which stand for pieces of the old ones
// Of the faces that were split and of which one piece is left: with these ids they are themselves again.
FaceIds LastPieces(const Topology& body);

// The id that a face of the body, or one that it was split from, had before it was Renamed; 0: none had.
EntityId IdBefore(const Topology& body, FeatureId feature, EntityId face);
// Other ids for the faces of tools that share one with the blank or a tool before: copies are told apart by their
// count.
std::vector<FaceIds> DistinctIds(FeatureId feature, const Topology& blank, std::span<const TopologyPtr> tools);

}  // namespace zox
