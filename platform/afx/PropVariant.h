#pragma once

#include <cstdint>
#include <string>
#include <variant>

enum VARTYPE : std::uint16_t { VT_EMPTY = 0, VT_I4 = 3, VT_R8 = 5, VT_DATE = 7, VT_BOOL = 11, VT_LPWSTR = 31 };

// A date, as days since 30 December 1899
struct OleDate {
  double days = 0;
  bool operator==(const OleDate&) const = default;
};

// Typed value of a document property. A copy owns its own text.
struct PROPVARIANT {
  std::variant<std::monostate, std::int32_t, double, OleDate, bool, std::wstring> value;

  VARTYPE Type() const {
    constexpr VARTYPE types[] = {VT_EMPTY, VT_I4, VT_R8, VT_DATE, VT_BOOL, VT_LPWSTR};
    return types[value.index()];
  }
  bool operator==(const PROPVARIANT&) const = default;
};
