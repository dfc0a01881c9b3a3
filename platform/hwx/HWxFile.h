#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

// Files that somebody else may have put there.
namespace HWxFile {
enum ERead { E_Read, E_Missing, E_Endless, E_TooLarge };

// All of a file that is no pipe or device, which may never end, and that has at most so many bytes.
ERead Read(const std::filesystem::path& path, std::uintmax_t most, std::string& bytes);
}  // namespace HWxFile
