#pragma once

#include <span>

#include "wrg/BBox.h"
#include "zo/simplify/GrowSides.h"
#include "zo/simplify/SmallFeatures.h"

namespace zox {

// Whether a solid is right where details were removed. A closed one can still be wrong: a corner that became sharp may
// poke out through a face behind it, and a pocket that was filled may have had something hanging in it.
bool IsSound(const Topology& before, const Topology& after, const SmallBlends& removed);
bool IsSound(const Topology& before, const Topology& after, std::span<const SmallFeature* const> filled);

// Whether only what was to go is gone: the kernel may cut away what pokes out and report success, or make another body.
// Faces that were not beside those removed must all be there as they were, and the volume may change only so far.
bool KeepsTheRest(const Topology& before, const Topology& after, const std::vector<EntityName>& removed);
double MostVolumeBehind(const Topology& body, const std::vector<EntityName>& faces, const SmallBlends& blends);
HWxResult CheckFilling(const Topology& before, const Topology& after, const BBox& space);

// Tells of each face of the body whether it is one of these or lies beside one.
std::vector<bool> FacesAround(const Topology& body, const std::vector<EntityName>& faces);
BBox SpaceOf(const Topology& body, const SmallFeature& cut);

}  // namespace zox
