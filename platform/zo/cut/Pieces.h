#pragma once

#include <span>

#include "zo/cut/KeepLumps.h"

namespace zox {

// Makes a body of the faces that the test accepts: a solid only when all of a lump stay. Names stay.
HWxResult KeepFaces(const Topology& body, const FaceTest& test, TopologyPtr& kept);

// Makes a body of each lump.
HWxResult Divide(const Topology& body, std::vector<TopologyPtr>& lumps);

// Puts several bodies side by side into one; solids that touch stay apart. Faces with the same name get other ones.
HWxResult PutTogether(FeatureName feature, std::span<const TopologyPtr> bodies, TopologyPtr& all);

// Makes one of the solids of a body that run into each other or share a face. Takes no time where their boxes lie
// apart.
HWxResult UniteMeetingLumps(FeatureName feature, TopologyPtr& body);

}  // namespace zox
