#pragma once

#include "hwx/HWxResult.h"
#include "zo/names/Names.h"

namespace zox {

// Which faces of another version of a body stand for the old ones, so that what was built on these finds them again:
// {id in `after`, id of the old face}. A face that stands for none gets another id where an old one has its own.
HWxResult MatchFaces(const Topology& before, const Topology& after, NewNames& ids);

}  // namespace zox
