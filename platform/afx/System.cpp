#include "afx/System.h"

#include <map>
#include <mutex>
#include <random>

COLORREF GetSysColor(int index) {
  switch (index) {
    case COLOR_WINDOW:
      return 0xFFFFFF;
    case COLOR_BTNFACE:
      return 0xF0F0F0;
    case COLOR_GRAYTEXT:
      return 0x6D6D6D;
    default:
      return 0;
  }
}

std::uint32_t RegisterClipboardFormatW(const std::wstring& name) {
  constexpr std::uint32_t first = 0xC000, last = 0xFFFF;
  static std::mutex mutex;
  static std::map<std::wstring, std::uint32_t> formats;
  const std::lock_guard lock(mutex);
  const auto found = formats.find(name);
  if (found != formats.end()) return found->second;
  if (formats.size() > last - first) return 0;
  return formats[name] = first + static_cast<std::uint32_t>(formats.size());
}

int rand_s(unsigned* number) {
  *number = std::random_device()();
  return 0;
}
