/*
 * Stores and loads raw bytes and texts, with numbers put low byte first. Texts are written in
 * 16-bit units behind a mark and a length of growing width; reading also takes 8-bit texts without
 * the mark. Each successful read moves the start of the unread bytes forward, and a failed
 * ReadText puts it back.
 */
#include "afx/CArchive.h"

#include <algorithm>

#include "hwx/HWxText.h"

namespace {

// A length is one byte; this value in it, or in the wider number after it, says that a wider one follows.
constexpr std::uint32_t longer8 = 0xFF;
constexpr std::uint32_t longer16 = 0xFFFF;
// Stands in place of a 16-bit length: the text is in 16-bit characters, and its length follows.
constexpr std::uint32_t wideText = 0xFFFE;

}  // namespace

void CArchive::Write(std::span<const std::uint8_t> bytes) { out_->insert(out_->end(), bytes.begin(), bytes.end()); }

void CArchive::WriteText(std::wstring_view text) {
  // The length counts 16-bit units, so a character that needs two of them counts twice.
  const std::u16string units = HWxText::ToUtf16(text);
  const auto length = static_cast<std::uint32_t>(units.size());
  // The text "ab" becomes FF FE FF 02 61 00 62 00.
  WriteNumber(longer8, 1);
  WriteNumber(wideText, 2);
  if (length < longer8) {
    WriteNumber(length, 1);
  } else {
    WriteNumber(longer8, 1);
    // Lengths from 0xFFFE on take four bytes, as the two highest 16-bit values have a meaning of
    // their own. A length of 300 is stored as FF 2C 01.
    const bool isShort = length < wideText;
    WriteNumber(isShort ? length : longer16, 2);
    if (!isShort) WriteNumber(length, 4);
  }
  for (const char16_t unit : units) WriteNumber(unit, 2);
}

bool CArchive::Read(std::span<std::uint8_t> bytes) {
  if (bytes.size() > in_.size()) return false;
  std::copy_n(in_.begin(), bytes.size(), bytes.begin());
  in_ = in_.subspan(bytes.size());
  return true;
}

bool CArchive::ReadText(std::wstring& text) {
  const auto start = in_;
  std::uint32_t length = 0;
  bool isWide = false;
  const std::size_t unitSize = ReadLength(length, isWide) ? (isWide ? 2 : 1) : 0;
  // Dividing avoids an overflow of length times unit size. The test comes before the buffer is
  // made, so a false length cannot ask for a huge one.
  if (unitSize == 0 || length > in_.size() / unitSize) {
    in_ = start;
    return false;
  }
  std::u16string units(length, u'\0');
  for (std::size_t i = 0; i < length; ++i) {
    units[i] = isWide ? static_cast<char16_t>(in_[2 * i] | in_[2 * i + 1] << 8) : in_[i];
  }
  in_ = in_.subspan(length * unitSize);
  text = HWxText::FromUtf16(units);
  return true;
}

void CArchive::WriteNumber(std::uint32_t value, int bytes) {
  for (; bytes > 0; --bytes, value >>= 8) out_->push_back(static_cast<std::uint8_t>(value));
}

bool CArchive::ReadNumber(std::uint32_t& value, int bytes) {
  if (in_.size() < static_cast<std::size_t>(bytes)) return false;
  value = 0;
  for (int i = 0; i < bytes; ++i) value |= static_cast<std::uint32_t>(in_[i]) << (8 * i);
  in_ = in_.subspan(bytes);
  return true;
}

bool CArchive::ReadLength(std::uint32_t& length, bool& isWide) {
  if (!ReadNumber(length, 1)) return false;
  if (length < longer8) return true;
  if (!ReadNumber(length, 2)) return false;
  // The mark counts once only, which keeps the recursion to a single level; a second 0xFFFE is
  // taken as a plain length.
  if (length == wideText && !isWide) {
    isWide = true;
    return ReadLength(length, isWide);
  }
  return length != longer16 || ReadNumber(length, 4);
}
