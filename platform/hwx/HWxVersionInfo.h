#pragma once

#include <cstdint>

// Which build of the program wrote something.
struct HWxVersionInfo {
  std::uint32_t major = 0;
  std::uint32_t minor = 0;
  std::uint32_t build = 0;

  // The build number, which grows over all versions.
  static std::uint32_t UniqueMoo(const HWxVersionInfo& version) { return version.build; }

  bool operator==(const HWxVersionInfo&) const = default;
};
