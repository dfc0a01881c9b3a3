/*
 * Reads and writes the text form of lines: escapes, values by key, and the head with document,
 * name and counter. What AppendEscaped writes, Unescaped reads back. As bars and quotes inside a
 * text are escaped, the searches can take each one they meet for a delimiter. Values are views
 * into the line, which must outlive them.
 */
#include "gz/transcript/GZxTranscriptText.h"

#include <istream>

#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"

namespace {
struct Escape {
  wchar_t plain, letter;
};
// The bar becomes \p and the quote \q, so neither sign is left in an escaped text: a=b|c is
// written as a\=b\pc.
constexpr Escape kEscapes[] = {{L'\\', L'\\'}, {L'|', L'p'},  {L'=', L'='}, {L'"', L'q'},
                               {L'\n', L'n'},  {L'\r', L'r'}, {L'\t', L't'}};

// Characters that an editor may drop or take for the end of a line.
bool IsUnsafe(wchar_t c) { return c < 0x20 || (c >= 0x7F && c < 0xA0) || c == 0x2028 || c == 0x2029 || c == 0xFEFF; }

void AppendEscaped(std::wstring& out, std::wstring_view text) {
  for (wchar_t c : text) {
    const Escape* escape = nullptr;
    for (const Escape& known : kEscapes) {
      if (known.plain == c) escape = &known;
    }
    if (escape) {
      out += {L'\\', escape->letter};
    } else if (IsUnsafe(c)) {
      out += HWx::FormatString16(L"\\u%04x", static_cast<unsigned>(c));
    } else {
      out += c;
    }
  }
}

// The character that an escape at the start of a text stands for; takes it off.
std::optional<wchar_t> TakeEscape(std::wstring_view& text) {
  if (text.size() < 2) return std::nullopt;
  const wchar_t letter = text[1];
  // Taken off before it is known to be good: on a failure Unescaped gives up the whole text, so
  // the rest doesn't matter.
  text.remove_prefix(2);
  for (const Escape& known : kEscapes) {
    if (known.letter == letter) return known.plain;
  }
  if (letter != L'u' || text.size() < 4) return std::nullopt;
  unsigned code = 0;
  for (wchar_t digit : text.substr(0, 4)) {
    const bool isLetter = digit >= L'a' && digit <= L'f';
    if (!isLetter && (digit < L'0' || digit > L'9')) return std::nullopt;
    code = code * 16 + static_cast<unsigned>(isLetter ? digit - L'a' + 10 : digit - L'0');
  }
  text.remove_prefix(4);
  return static_cast<wchar_t>(code);
}
}  // namespace

namespace GZxTranscriptText {

static constexpr std::string_view kMark = "\xEF\xBB\xBF";
static constexpr std::wstring_view kEnd = L"|;";

std::string ReadBeginning(std::istream& file) {
  std::string bytes(kMark.size() + kBuild.size(), '\0');
  file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  // A short file gives fewer bytes; the zeros behind them must go.
  bytes.resize(static_cast<std::size_t>(file.gcount()));
  return bytes;
}

bool IsTranscript(std::string_view beginning) {
  return beginning.starts_with(kBuild) ||
         (beginning.starts_with(kMark) && beginning.substr(kMark.size()).starts_with(kBuild));
}

std::wstring Escaped(std::wstring_view text) {
  std::wstring escaped;
  AppendEscaped(escaped, text);
  return escaped;
}

void AppendQuoted(std::wstring& line, std::wstring_view text) {
  line += L'"';
  AppendEscaped(line, text);
  line += L'"';
}

std::optional<std::wstring> Unescaped(std::wstring_view text) {
  std::wstring plain;
  plain.reserve(text.size());
  while (!text.empty()) {
    if (text.front() != L'\\') {
      plain += text.front();
      text.remove_prefix(1);
    } else if (std::optional<wchar_t> c = TakeEscape(text)) {
      plain += *c;
    } else {
      return std::nullopt;
    }
  }
  return plain;
}

std::size_t KeyBehind(std::wstring_view line, std::size_t bar) {
  // Passes one blank at most: with the bar at 4, the key starts at 6 behind a blank, else at 5.
  return bar + 1 + line.substr(bar + 1).starts_with(L' ');
}

std::wstring_view ValueAt(std::wstring_view line, std::size_t start) {
  const std::wstring_view value = line.substr(start, line.find(L'|', start) - start);
  // One blank belongs to the bar; further ones are part of the value.
  return value.substr(0, value.size() - value.ends_with(L' '));
}

std::optional<std::wstring_view> FindValue(std::wstring_view line, const std::wstring& key) {
  // With kEquals in the search, a key doesn't match a longer one that begins alike.
  const std::wstring wanted = Escaped(key) + std::wstring(kEquals);
  for (std::size_t bar = line.find(L'|'); bar != line.npos; bar = line.find(L'|', bar + 1)) {
    const std::size_t start = KeyBehind(line, bar);
    if (line.compare(start, wanted.size(), wanted) == 0) return ValueAt(line, start + wanted.size());
  }
  return std::nullopt;
}

std::optional<Head> ReadHead(std::wstring_view line) {
  // Without an opening bracket the second search starts at the end and finds nothing, so one check
  // refuses both cases.
  const std::size_t open = line.find(L'['), close = line.find(L"] ", open == line.npos ? line.size() : open);
  const std::size_t end = line.rfind(kEnd);
  if (close == line.npos || end == line.npos || end < close) return std::nullopt;
  Head head;
  head.document = line.substr(open + 1, close - open - 1);
  // In [{}] Cut |; 12 close is 3, and the name is read from 5 up to the bar; the 12 behind kEnd is
  // the counter.
  std::optional<std::wstring> name = Unescaped(ValueAt(line, close + 2));
  if (!name || name->empty()) return std::nullopt;
  head.name = std::move(*name);
  const std::wstring_view rest = HWxText::Trim(line.substr(end + kEnd.size()));
  head.takesLineBefore = !rest.empty() && rest == HWxText::Trim(kTakesLineBefore);
  if (!rest.empty() && !head.takesLineBefore) head.counter = HWxText::ToInt(rest);
  constexpr int kMostRequests = 1'000'000'000;  // leaves room to go on counting
  // An empty optional is less than any number, so a line without a counter passes.
  if (head.counter > kMostRequests) return std::nullopt;
  return head;
}

bool Cursor::Skip(wchar_t expected) {
  if (rest_.empty() || rest_.front() != expected) return false;
  rest_.remove_prefix(1);
  return true;
}

std::wstring_view Cursor::Until(std::wstring_view ends) {
  // Stops before the character found and leaves it there; without one, takes all that is left.
  const std::wstring_view part = rest_.substr(0, rest_.find_first_of(ends));
  rest_.remove_prefix(part.size());
  return part;
}

bool Cursor::Quoted(std::wstring& text) {
  if (!Skip(L'"')) return false;
  std::optional<std::wstring> plain = Unescaped(Until(L"\""));
  // A failure leaves text as it was, though the cursor has moved on.
  if (!plain || !Skip(L'"')) return false;
  text = std::move(*plain);
  return true;
}

}  // namespace GZxTranscriptText
