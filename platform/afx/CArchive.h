#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Sequence of bytes that a document writes itself to or reads itself from.
class CArchive {
 public:
  using Bytes = std::vector<std::uint8_t>;

  // Storing: appends to the bytes given.
  explicit CArchive(Bytes& out) : out_(&out) {}
  // Loading: reads the bytes given, which must stay.
  explicit CArchive(std::span<const std::uint8_t> in) : in_(in) {}

  bool IsStoring() const { return out_ != nullptr; }
  // Up to the end of the data, so that a reader sees whether anything more was stored.
  std::size_t UnreadBytes() const { return in_.size(); }

  void Write(std::span<const std::uint8_t> bytes);
  void WriteText(std::wstring_view text);

  // Reads so many bytes. False when the data ends too early; nothing is read then.
  [[nodiscard]] bool Read(std::span<std::uint8_t> bytes);
  // Reads a text, also in the older form with 8-bit characters.
  [[nodiscard]] bool ReadText(std::wstring& text);

 private:
  void WriteNumber(std::uint32_t value, int bytes);
  bool ReadNumber(std::uint32_t& value, int bytes);
  bool ReadLength(std::uint32_t& length, bool& isWide);

  Bytes* out_ = nullptr;
  std::span<const std::uint8_t> in_;
};
