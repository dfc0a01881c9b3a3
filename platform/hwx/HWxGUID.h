/*
 * A GUID as a plain value of 16 bytes that can be compared, hashed and used in constant
 * expressions. It comes from random numbers, from text or from a name, and the text constructors
 * go through FromText, so there is one parser for both character widths. Parsing and naming are
 * defined below the class because they must be visible wherever constants are computed.
 */
#pragma once

#include <array>
#include <bit>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

// 16 bytes: one 32-bit and two 16-bit little-endian numbers, then 8 bytes.
class HWxGUID {
 public:
  enum E_Create { E_Null = 0, E_New = 1 };

  static const HWxGUID c_nil;

  constexpr HWxGUID() = default;
  explicit HWxGUID(E_Create mode) {
    if (mode == E_New) *this = New();
  }
  // From the registry form "{4D29B490-49B2-11D0-93C3-7E0706000000}", meant for constants: a wrong text does not
  // compile there and throws std::invalid_argument elsewhere. Text from outside goes through FromText.
  constexpr explicit HWxGUID(std::wstring_view text);
  constexpr explicit HWxGUID(std::string_view text);

  static HWxGUID New();
  template <class Char>
  static constexpr std::optional<HWxGUID> FromText(std::basic_string_view<Char> text);
  // A template cannot deduce its character type from a std::wstring, so this overload makes the
  // view.
  static std::optional<HWxGUID> FromText(const std::wstring& text) { return FromText(std::wstring_view(text)); }
  // The same GUID for the same name, on every machine and in every version.
  static constexpr HWxGUID FromName(std::string_view name);

  constexpr bool IsNull() const { return *this == HWxGUID(); }
  std::wstring Text() const;

  // The bytes as they lie in memory, so the three numbers come out in the machine's byte order.
  // The members fill the 16 bytes without padding, which bit_cast needs here.
  std::array<std::uint8_t, 16> Bytes() const { return std::bit_cast<std::array<std::uint8_t, 16>>(*this); }
  static HWxGUID FromBytes(const std::array<std::uint8_t, 16>& bytes) { return std::bit_cast<HWxGUID>(bytes); }

  constexpr auto operator<=>(const HWxGUID&) const = default;

 private:
  template <class Char>
  static constexpr HWxGUID Checked(std::basic_string_view<Char> text) {
    if (auto guid = FromText(text)) return *guid;
    // Reaching a throw is not allowed in a constant expression, and that is what stops a wrong
    // constant from compiling.
    throw std::invalid_argument("not a GUID");
  }

  std::uint32_t data1_ = 0;
  std::uint16_t data2_ = 0;
  std::uint16_t data3_ = 0;
  std::array<std::uint8_t, 8> data4_{};
};

inline constexpr HWxGUID HWxGUID::c_nil{};

template <class Char>
constexpr std::optional<HWxGUID> HWxGUID::FromText(std::basic_string_view<Char> text) {
  // A zero in the form stands for any hexadecimal digit; every other sign must match exactly. The
  // size is compared first, so indexing the text stays within it.
  constexpr std::string_view form = "{00000000-0000-0000-0000-000000000000}";
  if (text.size() != form.size()) return std::nullopt;
  std::array<std::uint8_t, 16> bytes{};
  std::size_t digits = 0;
  for (std::size_t i = 0; i < form.size(); ++i) {
    const Char c = text[i];
    if (form[i] != '0') {
      if (c != static_cast<Char>(form[i])) return std::nullopt;
      continue;
    }
    int value = 0;
    if (c >= '0' && c <= '9') {
      value = static_cast<int>(c - '0');
    } else if ((c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f')) {
      // The low four bits of 'A' and 'a' are both 1, so adding 9 gives 10 for either case.
      value = static_cast<int>(c & 0x0F) + 9;
    } else {
      return std::nullopt;
    }
    // Two digits make a byte, the higher one first: "4D" gives 4, then 0x4D.
    bytes[digits / 2] = static_cast<std::uint8_t>(bytes[digits / 2] << 4 | value);
    ++digits;
  }
  HWxGUID guid;
  // Text has the highest byte first, so the numbers are put together by shifting, independent of
  // the machine's byte order.
  guid.data1_ = static_cast<std::uint32_t>(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
  guid.data2_ = static_cast<std::uint16_t>(bytes[4] << 8 | bytes[5]);
  guid.data3_ = static_cast<std::uint16_t>(bytes[6] << 8 | bytes[7]);
  for (std::size_t i = 0; i < 8; ++i) guid.data4_[i] = bytes[8 + i];
  return guid;
}

constexpr HWxGUID HWxGUID::FromName(std::string_view name) {
  // Two FNV-1a sums with different starts; the second also takes in the first, so that they part for good.
  std::uint64_t high = 0xCBF29CE484222325u;
  std::uint64_t low = 0x84222325CBF29CE4u;
  for (const char c : name) {
    // The order counts, as the second sum uses the first one already updated. A change to the
    // starts, the factor or the steps gives every name another GUID.
    high = (high ^ static_cast<std::uint8_t>(c)) * 0x100000001B3u;
    low = (low ^ static_cast<std::uint8_t>(c) ^ high >> 47) * 0x100000001B3u;
  }
  HWxGUID guid;
  guid.data1_ = static_cast<std::uint32_t>(high >> 32);
  guid.data2_ = static_cast<std::uint16_t>(high >> 16);
  // Version 8, for GUIDs of one's own making, so none can equal one from New, which has version 4.
  guid.data3_ = static_cast<std::uint16_t>((high & 0x0FFF) | 0x8000);
  for (std::size_t i = 0; i < 8; ++i) guid.data4_[i] = static_cast<std::uint8_t>(low >> (8 * i));
  guid.data4_[0] = static_cast<std::uint8_t>((guid.data4_[0] & 0x3F) | 0x80);
  return guid;
}

template <>
struct std::hash<HWxGUID> {
  std::size_t operator()(const HWxGUID& guid) const noexcept {
    const auto half = std::bit_cast<std::array<std::uint64_t, 2>>(guid);
    // One half is rotated first, since two equal halves would otherwise cancel out to zero.
    const std::uint64_t mixed = (half[0] ^ std::rotl(half[1], 29)) * 0x9E3779B97F4A7C15u;
    // Brings the upper bits down, for tables that use only the lower bits of a hash.
    return mixed ^ mixed >> 32;
  }
};

constexpr HWxGUID::HWxGUID(std::wstring_view text) : HWxGUID(Checked(text)) {}
constexpr HWxGUID::HWxGUID(std::string_view text) : HWxGUID(Checked(text)) {}
