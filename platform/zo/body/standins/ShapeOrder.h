#pragma once

#include <TopLoc_Location.hxx>
#include <cstdint>

namespace zox {

// Of the place itself: two that were made alike have the same, also in another run.
std::uint64_t HashOf(const TopLoc_Location& place);

}  // namespace zox
