#pragma once

#include "hwx/HWxResult.h"
#include "zo/names/Names.h"

// Bodies that come again in another version, from a file or another part. Their own names only count faces, so old and
// new are matched by what lies where it lay, by how the rest hangs together, and by its place in the whole.
namespace zox {

// Finds which faces stand for old ones, so that what was built on these finds them again: {name in `after`, name of the
// old face}. One that was parted gives its name to all pieces. A face that stands for none gets a name that none had.
HWxResult MatchFaces(const Topology& before, const Topology& after, NewNames& names);
// The body under the names that its faces have by MatchFaces; those that share one become its pieces.
TopologyPtr WithMatched(const Topology& body, const NewNames& names);

// For each new body the place of the old one that it stands for; kNoIndex for none. Old ones may be null.
HWxResult MatchBodies(const std::vector<TopologyPtr>& before, const std::vector<TopologyPtr>& after,
                      std::vector<std::uint32_t>& places);

}  // namespace zox
