#pragma once

#include <cstdint>
#include <string_view>

struct CFileStatus {
  std::uintmax_t size = 0;
};

class CFile {
 public:
  // True when the file exists.
  static bool GetStatus(std::wstring_view path, CFileStatus& status);
};
