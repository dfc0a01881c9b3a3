#pragma once

#include <cstdint>

// The build of the program that wrote a document, where it is kept beside the segments. Earlier files lack it.
struct HWxVersionInfo {
  static constexpr const wchar_t* kStoredVersion = L"Version";

  std::uint32_t build = 0;

  // The number of the build, which grows over all versions.
  static std::uint32_t UniqueMoo(const HWxVersionInfo& version) { return version.build; }
};
