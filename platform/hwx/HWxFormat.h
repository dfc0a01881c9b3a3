#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// A value for a printf directive. It knows its type, so that a directive of another type converts it.
class HWxFormatArgument {
 public:
  template <class T>
  requires(std::integral<T> || std::is_enum_v<T>) HWxFormatArgument(T value)
      : kind_(E_Whole), whole_(static_cast<std::int64_t>(value)), bytes_(sizeof(T)) {}
  template <std::floating_point T>
  HWxFormatArgument(T value) : kind_(E_Real), real_(value) {}
  HWxFormatArgument(std::wstring_view text) : kind_(E_Text), text_(text) {}
  HWxFormatArgument(const std::wstring& text) : HWxFormatArgument(std::wstring_view(text)) {}
  HWxFormatArgument(const wchar_t* text) : HWxFormatArgument(std::wstring_view(text ? text : L"(null)")) {}

  // The text of one directive such as "%0.2f", given without its length letters.
  std::wstring Print(std::string directive) const;

 private:
  enum { E_Whole, E_Real, E_Text } kind_;
  std::int64_t whole_ = 0;
  std::size_t bytes_ = 0;
  double real_ = 0;
  std::wstring_view text_;
};

namespace HWx {

std::wstring Format(std::wstring_view format, std::span<const HWxFormatArgument> arguments);

// Formats by printf's rules in the C locale; %s takes wide text. A directive without an argument stays as it is.
template <class... Arguments>
std::wstring FormatString16(std::wstring_view format, const Arguments&... arguments) {
  if constexpr (sizeof...(arguments) == 0) {
    return Format(format, {});
  } else {
    const HWxFormatArgument list[] = {HWxFormatArgument(arguments)...};
    return Format(format, list);
  }
}

}  // namespace HWx
