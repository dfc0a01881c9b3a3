#include "afx/CFile.h"

#include <filesystem>
#include <system_error>

#include "hwx/HWxPath.h"

bool CFile::GetStatus(std::wstring_view path, CFileStatus& status) {
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(HWxPath::OnDisk(path), error);
  if (error) return false;
  status.size = size;
  return true;
}
