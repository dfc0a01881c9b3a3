#include "hwx/HWxText.h"

#include <locale.h>

#include <algorithm>
#include <cstdlib>
#include <cwctype>
#include <limits>

namespace {

constexpr std::wstring_view blanks = L" \t\n\v\f\r";
constexpr char32_t unknown = 0xFFFD;

bool IsContinuation(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

// Length of the sequence that starts with this byte, 0 when none does.
std::size_t SequenceLength(unsigned char first) {
  if (first < 0x80) return 1;
  // 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could start only overlong forms, and from
  // 0xF5 on the value would exceed 0x10FFFF.
  if (first >= 0xC2 && first < 0xE0) return 2;
  if (first >= 0xE0 && first < 0xF0) return 3;
  if (first >= 0xF0 && first < 0xF5) return 4;
  return 0;
}

wchar_t Lower(wchar_t c) {
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return static_cast<wchar_t>(unicode ? towlower_l(c, unicode) : std::towlower(c));
}

// The characters at the start that can belong to a number; leaves out what strtod knows besides, such as "nan".
std::string NumberStart(std::wstring_view text) {
  // In a text of nothing but blanks the search gives npos, which min turns into the whole length.
  text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
  const std::size_t end = text.find_first_not_of(L"+-.0123456789eE");
  return HWxText::ToUtf8(text.substr(0, end));
}

locale_t NumberLocale() {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  return plain;
}

}  // namespace

std::string HWxText::ToUtf8(std::wstring_view text) {
  std::string bytes;
  bytes.reserve(text.size());
  for (const wchar_t wide : text) {
    char32_t c = static_cast<char32_t>(wide);
    if (c > 0x10FFFF) c = unknown;
    const auto tail = [&](int shift) { bytes += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80) {
      bytes += static_cast<char>(c);
    } else if (c < 0x800) {
      bytes += static_cast<char>(0xC0 | c >> 6);
      tail(0);
    } else if (c < 0x10000) {
      bytes += static_cast<char>(0xE0 | c >> 12);
      tail(6);
      tail(0);
    } else {
      bytes += static_cast<char>(0xF0 | c >> 18);
      tail(12);
      tail(6);
      tail(0);
    }
  }
  return bytes;
}

std::wstring HWxText::FromUtf8(std::string_view bytes) {
  std::wstring text;
  text.reserve(bytes.size());
  while (!bytes.empty()) {
    const auto first = static_cast<unsigned char>(bytes[0]);
    const std::size_t length = SequenceLength(first);
    // The mask keeps the payload of the first byte: for length 3 it is 0x0F, so E2 82 AC starts
    // with 2 and grows to 0x20AC.
    char32_t c = length > 1 ? first & (0x7F >> length) : first;
    bool good = length > 0 && length <= bytes.size();
    for (std::size_t i = 1; good && i < length; ++i) {
      good = IsContinuation(bytes[i]);
      c = c << 6 | (static_cast<unsigned char>(bytes[i]) & 0x3F);
    }
    // Refuses overlong forms and values past 0x10FFFF. Encoded surrogates pass, so that lone ones
    // survive.
    good = good && !(length == 3 && c < 0x800) && !(length == 4 && (c < 0x10000 || c > 0x10FFFF));
    text += static_cast<wchar_t>(good ? c : unknown);
    // After a bad sequence only one byte is skipped, so what follows is still read: C3 41 gives
    // U+FFFD and "A".
    bytes.remove_prefix(good ? length : 1);
  }
  return text;
}

std::u16string HWxText::ToUtf16(std::wstring_view text) {
  std::u16string units;
  units.reserve(text.size());
  for (const wchar_t wide : text) {
    char32_t c = static_cast<char32_t>(wide);
    if (c > 0x10FFFF) c = unknown;
    if (c >= 0x10000) {
      // 0x1F600 gives 0xD83D here and 0xDE00 below, where the low ten bits need no subtraction.
      units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
      c = 0xDC00 + (c & 0x3FF);
    }
    units += static_cast<char16_t>(c);
  }
  return units;
}

std::wstring HWxText::FromUtf16(std::u16string_view units) {
  std::wstring text;
  text.reserve(units.size());
  for (std::size_t i = 0; i < units.size(); ++i) {
    char32_t c = units[i];
    // 0x36 and 0x37 are the top six bits of high and low surrogates; a half without its partner is
    // copied as it is.
    if (c >> 10 == 0x36 && i + 1 < units.size() && units[i + 1] >> 10 == 0x37) {
      c = 0x10000 + ((c & 0x3FF) << 10) + (units[++i] & 0x3FF);
    }
    text += static_cast<wchar_t>(c);
  }
  return text;
}

std::wstring_view HWxText::Trim(std::wstring_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
  // With nothing left, npos + 1 wraps to 0 and the result is empty.
  return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::wstring HWxText::Replace(std::wstring_view text, std::wstring_view what, std::wstring_view by) {
  std::wstring replaced;
  // An empty search text would be found at 0 again and again without shortening the text.
  if (what.empty()) return std::wstring(text);
  // What was put in isn't searched again: "aa" replaced by "a" turns "aaaa" into "aa".
  for (std::size_t at; (at = text.find(what)) != text.npos; text.remove_prefix(at + what.size())) {
    replaced += text.substr(0, at);
    replaced += by;
  }
  return replaced += text;
}

bool HWxText::EqualNoCase(std::wstring_view a, std::wstring_view b) {
  return std::ranges::equal(a, b, {}, Lower, Lower);
}

int HWxText::ToInt(std::wstring_view text) {
  const long value = std::strtol(NumberStart(text).c_str(), nullptr, 10);
  return static_cast<int>(std::clamp<long>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

double HWxText::ToDouble(std::wstring_view text) {
  const double value = strtod_l(NumberStart(text).c_str(), nullptr, NumberLocale());
  // A number too large comes back as infinity and is brought to the largest finite value.
  return std::clamp(value, std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max());
}

bool HWxText::IsZero(std::wstring_view text) {
  return text.empty() || (text.front() >= L'0' && text.front() <= L'9' && ToDouble(text) == 0);
}
