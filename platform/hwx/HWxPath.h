#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

// Path of a document as the product writes it: "\" and "/" both separate.
class HWxPath {
 public:
  HWxPath() = default;
  explicit HWxPath(std::wstring path, std::uint32_t documentKind = 64)
      : path_(std::move(path)), documentKind_(documentKind) {}

  const std::wstring& Text() const { return path_; }
  std::uint32_t DocumentKind() const { return documentKind_; }

  static std::wstring FileName(std::wstring_view path);
  static std::wstring FileNameNoExt(std::wstring_view path);
  // Everything before the last separator.
  static std::wstring Folder(std::wstring_view path);
  // The file on this computer that a path of a document leads to; "C:\Temp" is its folder for temporary files.
  static std::filesystem::path OnDisk(std::wstring_view path);
  // And back. The names of files are in UTF-8, whatever the locale of the program.
  static std::wstring FromDisk(const std::filesystem::path& file);
  // Whether two paths lead to one file, whatever way. Where there is none yet, the paths must be equal.
  static bool IsSameFile(std::wstring_view a, std::wstring_view b);

  bool operator==(const HWxPath&) const = default;

 private:
  std::wstring path_;
  std::uint32_t documentKind_ = 64;
};

// Place of a document, as its database gives it.
class HWxPathLocation {
 public:
  HWxPathLocation() = default;
  explicit HWxPathLocation(HWxPath path) : path_(std::move(path)) {}

  // File name to show to the user. Every caller asks for the same form.
  std::wstring DisplayName(int = 1, int = -1) const { return HWxPath::FileName(path_.Text()); }
  const std::wstring& DocPath() const { return path_.Text(); }
  const HWxPath& Path() const { return path_; }

  bool operator==(const HWxPathLocation&) const = default;

 private:
  HWxPath path_;
};
