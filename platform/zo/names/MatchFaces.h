#pragma once

#include "hwx/HWxResult.h"
#include "zo/names/Names.h"

namespace zox {

// Finds which faces of another version of a body stand for the old ones, so that what was built on these finds them
// again: {name in `after`, name of the old face}. A face that stands for none gets another name where an old one has
// its own.
HWxResult MatchFaces(const Topology& before, const Topology& after, NewNames& names);

}  // namespace zox
