/*
 * Formats wide text by printf directives whose arguments know their own types. Format cuts the
 * text into plain stretches and directives and hands each directive, without its length letters,
 * to the next argument. Print then chooses the conversion that suits the value, so a directive of
 * the wrong type cannot make snprintf misread its argument.
 */
#include "hwx/HWxFormat.h"

#include <locale.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>


namespace {

// printf takes the decimal point from the locale of the thread.
class PlainNumbers {
 public:
  // uselocale changes the calling thread only; the destructor puts back what was set before.
  PlainNumbers() : before_(uselocale(Plain())) {}
  ~PlainNumbers() { uselocale(before_); }

 private:
  static locale_t Plain() {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return plain;
  }
  locale_t before_;
};

template <class T>
std::wstring PrintNumber(const std::string& directive, T value) {
  const PlainNumbers plain;
  // The first call only measures. The buffer has one more place for the closing zero, which is
  // dropped from the result.
  const int size = std::snprintf(nullptr, 0, directive.c_str(), value);
  if (size < 0) return {};
  std::string text(size + 1, '\0');
  std::snprintf(text.data(), text.size(), directive.c_str(), value);
  return {text.begin(), text.end() - 1};
}

std::wstring PrintText(const std::string& directive, std::wstring_view text) {
  const char* at = directive.c_str() + 1;
  bool left = false;
  for (; *at && std::string_view("-+ #0").find(*at) != std::string_view::npos; ++at) left = left || *at == '-';
  char* end = nullptr;
  const std::size_t width = std::strtoul(at, &end, 10);
  // The precision cuts before the width fills: "%-5.2s" with "abc" gives "ab" and three blanks.
  if (*end == '.') text = text.substr(0, std::strtoul(end + 1, nullptr, 10));
  std::wstring printed(text);
  if (width > printed.size()) printed.insert(left ? printed.size() : 0, width - printed.size(), L' ');
  return printed;
}

}  // namespace

std::wstring HWxFormatArgument::Print(std::string directive) const {
  const char type = directive.back();
  const bool isReal = std::string_view("eEfFgG").find(type) != std::string_view::npos;
  if (kind_ == E_Text) return PrintText(directive, text_);
  // A real under a directive for integers or text is printed with "%g", without the width: 2.5
  // under "%5d" gives "2.5".
  if (kind_ == E_Real) return PrintNumber(isReal ? directive : "%g", real_);
  if (isReal) return PrintNumber(directive, static_cast<double>(whole_));
  if (type == 'c') return PrintText(directive, std::wstring(1, static_cast<wchar_t>(whole_)));
  if (type == 's') directive = "%d";
  directive.insert(directive.size() - 1, "ll");
  const bool isSigned = directive.back() == 'd' || directive.back() == 'i';
  // Narrower values were widened with their sign, so the upper half is masked off for unsigned
  // directives: an int of -1 under "%X" gives FFFFFFFF, not sixteen digits.
  return PrintNumber(directive, static_cast<long long>(isSigned || bytes_ == 8 ? whole_ : whole_ & 0xFFFFFFFF));
}

std::wstring HWx::Format(std::wstring_view format, std::span<const HWxFormatArgument> arguments) {
  std::wstring text;
  while (!format.empty()) {
    const std::size_t start = std::min(format.find(L'%'), format.size());
    text += format.substr(0, start);
    format.remove_prefix(start);
    if (format.empty()) break;
    if (format.starts_with(L"%%")) {
      text += L'%';
      format.remove_prefix(2);
      continue;
    }
    // If no letter follows, the rest of the text counts as the directive.
    const std::size_t letter = std::min(format.find_first_not_of(L"-+ #0123456789.hlLqjzt", 1), format.size() - 1);
    const std::wstring_view written = format.substr(0, letter + 1);
    format.remove_prefix(written.size());
    // Copied as it stands, and no argument is used up. This also holds for "%*", as a star is no
    // conversion letter.
    if (arguments.empty() || std::wstring_view(L"scdiuxXoeEfFgG").find(written.back()) == written.npos) {
      text += written;
      continue;
    }
    std::string directive;
    for (const wchar_t c : written) {
      if (std::wstring_view(L"hlLqjzt").find(c) == written.npos) directive += static_cast<char>(c);
    }
    text += arguments.front().Print(directive);
    arguments = arguments.subspan(1);
  }
  return text;
}
