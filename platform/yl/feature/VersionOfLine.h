#pragma once

#include <cstdint>

// The behaviour version for a new feature: the present one, unless a line makes it that a release before `build` wrote.
int VersionOfLine(std::uint32_t build, int versionBefore);
