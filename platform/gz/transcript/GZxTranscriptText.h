#pragma once

#include <cstddef>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>

// The text form of transcript lines, made to be read and edited by people too:
//   [{GUID}#1] Create Combine | Blank Body = ref 3.1 | Operation = int 3 |; 12
// Before the request stands its document, after the last value the reference counter from which its run started.
// Fields begin with a bar, which appears nowhere else: keys and texts escape it, so a search for one finds a field.
// People may leave out the blanks beside it.
namespace GZxTranscriptText {

// People name no document, for they mean the one at hand: "[{}] Create Shell | …". What they write is looked at more
// closely, for nobody has tried it.
inline bool IsByHand(std::wstring_view line) { return line.starts_with(L"[{}] "); }

inline constexpr std::wstring_view kFieldStart = L" | ", kEquals = L" = ", kLineEnd = L" |;";
// Stands after the end of a composite's line when the line before it belongs to its first request.
inline constexpr std::wstring_view kTakesLineBefore = L" child";

// A file is known by how it begins; editors may put a byte-order mark in front.
inline constexpr std::string_view kBuild = "Build ";
std::string ReadBeginning(std::istream& file);
bool IsTranscript(std::string_view beginning);

// Escapes the signs that mean something on a line; for names and keys, and for texts in quotes.
std::wstring Escaped(std::wstring_view text);
void AppendQuoted(std::wstring& line, std::wstring_view text);
std::optional<std::wstring> Unescaped(std::wstring_view text);

// The value behind a key; the first of equal keys counts.
std::optional<std::wstring_view> FindValue(std::wstring_view line, const std::wstring& key);
std::size_t KeyBehind(std::wstring_view line, std::size_t bar);  // where it starts
std::wstring_view ValueAt(std::wstring_view line, std::size_t start);

// Steps of a document's history, which are no requests.
inline const std::wstring kUndo = L"Undo", kRedo = L"Redo";

struct Head {
  std::wstring_view document;  // empty for a request of the application
  std::wstring name;
  std::optional<int> counter;
  bool takesLineBefore = false;
};
std::optional<Head> ReadHead(std::wstring_view line);

// Reads the parts of a value one after the other.
class Cursor {
 public:
  explicit Cursor(std::wstring_view value) : rest_(value) {}

  bool AtEnd() const { return rest_.empty(); }
  bool Skip(wchar_t expected);
  std::wstring_view Until(std::wstring_view ends);  // does not take the end itself
  bool Quoted(std::wstring& text);
  std::wstring_view Since(const Cursor& start) const {
    return start.rest_.substr(0, start.rest_.size() - rest_.size());
  }

 private:
  std::wstring_view rest_;
};

}  // namespace GZxTranscriptText
