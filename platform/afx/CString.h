#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "hwx/HWxFormat.h"

// Wide text with the few operations that std::wstring lacks; the two convert into each other freely.
class CString : public std::wstring {
 public:
  using std::wstring::wstring;
  CString() = default;
  CString(const std::wstring& text) : std::wstring(text) {}
  CString(std::wstring&& text) noexcept : std::wstring(std::move(text)) {}
  CString(std::wstring_view text) : std::wstring(text) {}

  bool IsEmpty() const { return empty(); }
  int Compare(std::wstring_view other) const { return compare(other); }

  // Replaces the text by printf's rules in the C locale; %s takes wide text.
  template <class... Arguments>
  void Format(std::wstring_view format, const Arguments&... arguments) {
    assign(HWx::FormatString16(format, arguments...));
  }
};

using CStringArray = std::vector<std::wstring>;
