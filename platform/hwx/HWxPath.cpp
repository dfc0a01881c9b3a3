/*
 * Splits paths that may use either slash, maps them to places on the local disk and tells whether
 * two of them mean the same file. The splitting works on the text alone; only OnDisk and
 * IsSameFile deal with the file system.
 */
#include "hwx/HWxPath.h"

#include <algorithm>

#include "hwx/HWxText.h"

namespace {

constexpr std::wstring_view separators = L"\\/";

// Without a separator, npos + 1 wraps to 0 and the whole path is the name.
std::wstring_view AfterLastSeparator(std::wstring_view path) { return path.substr(path.find_last_of(separators) + 1); }

}  // namespace

std::wstring HWxPath::FileName(std::wstring_view path) { return std::wstring(AfterLastSeparator(path)); }

std::wstring HWxPath::FileNameNoExt(std::wstring_view path) {
  const std::wstring_view name = AfterLastSeparator(path);
  // Cuts at the last point only: "a.tar.gz" gives "a.tar". Without a point the name stays whole.
  return std::wstring(name.substr(0, name.rfind(L'.')));
}

std::wstring HWxPath::Folder(std::wstring_view path) {
  const std::size_t end = path.find_last_of(separators);
  return std::wstring(end == path.npos ? std::wstring_view() : path.substr(0, end));
}

std::filesystem::path HWxPath::OnDisk(std::wstring_view path) {
  std::string plain = HWxText::ToUtf8(path);
  std::replace(plain.begin(), plain.end(), '\\', '/');
  constexpr std::string_view temporary = "C:/Temp/";
  // Compared after the slashes were turned, so both spellings match, but case counts.
  if (plain.starts_with(temporary)) {
    return std::filesystem::temp_directory_path() / plain.substr(temporary.size());
  }
  return plain;
}

std::wstring HWxPath::FromDisk(const std::filesystem::path& file) { return HWxText::FromUtf8(file.native()); }

bool HWxPath::IsSameFile(std::wstring_view a, std::wstring_view b) {
  if (a.empty() || b.empty()) return false;
  if (a == b) return true;
  const std::filesystem::path first = OnDisk(a), second = OnDisk(b);
  std::error_code missing;
  if (std::filesystem::equivalent(first, second, missing)) return true;
  // If either exists, the failed comparison above is the answer. Only two missing files are
  // compared by their normalised paths.
  if (std::filesystem::exists(first, missing) || std::filesystem::exists(second, missing)) return false;
  const auto plain = [&missing](const std::filesystem::path& path) {
    return std::filesystem::weakly_canonical(std::filesystem::absolute(path, missing), missing);
  };
  const std::filesystem::path place = plain(first);
  return !place.empty() && place == plain(second);
}
