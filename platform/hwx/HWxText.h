#pragma once

#include <string>
#include <string_view>

// Wide text holds one code point a character; the narrow forms appear only where bytes are read or written.
// Lone surrogates survive the way there and back.
namespace HWxText {

std::string ToUtf8(std::wstring_view text);
std::wstring FromUtf8(std::string_view bytes);
std::u16string ToUtf16(std::wstring_view text);
std::wstring FromUtf16(std::u16string_view units);

std::wstring_view Trim(std::wstring_view text);
std::wstring Replace(std::wstring_view text, std::wstring_view what, std::wstring_view by);
bool EqualNoCase(std::wstring_view a, std::wstring_view b);

// The number at the start of a text, in the C locale and whatever follows it; blanks before it are skipped. 0 without
// one, the nearest value when it is out of range.
int ToInt(std::wstring_view text);
// "nan" and "inf" are no numbers.
double ToDouble(std::wstring_view text);
bool IsZero(std::wstring_view text);  // "0 mm", or nothing

}  // namespace HWxText
