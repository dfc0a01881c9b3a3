#pragma once

#include <span>

#include "zo/cut/KeepLumps.h"

namespace zox {

// The faces of a body that the test accepts, as one body: a solid only when all of a lump stay. Ids stay.
HWxResult KeepFaces(const Topology& body, const FaceTest& test, TopologyPtr& kept);

// Each lump as a body of its own
HWxResult Divide(const Topology& body, std::vector<TopologyPtr>& lumps);

// Several bodies side by side in one; solids that touch stay apart. Ids that clash are told apart.
HWxResult PutTogether(FeatureName feature, std::span<const TopologyPtr> bodies, TopologyPtr& all);

// Makes one of the solids of a body that run into each other or share a face. Takes no time where their boxes lie
// apart.
HWxResult UniteMeetingLumps(FeatureName feature, TopologyPtr& body);

}  // namespace zox
