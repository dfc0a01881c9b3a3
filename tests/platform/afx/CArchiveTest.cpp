/*
 * Pins down the bytes in which CArchive stores text and checks that text of any tested length
 * comes back. Load holds the rule for failures: neither the text nor the read position may change.
 */
#include "afx/CArchive.h"

#include <gtest/gtest.h>

#include "afx/CString.h"

namespace {

std::wstring Load(CArchive::Bytes bytes) {
  CArchive archive{std::span<const std::uint8_t>(bytes)};
  std::wstring text = L"(unread)";
  const bool read = archive.ReadText(text);
  EXPECT_EQ(archive.UnreadBytes(), read ? 0 : bytes.size());
  return text;
}

TEST(CArchive, TextIsStoredInSixteenBitCharacters) {
  CArchive::Bytes bytes;
  CArchive archive(bytes);
  archive.WriteText(CString(L"A\U0001F600"));
  // FF FE FF announces sixteen-bit text and 3 is its length: 'A' and the surrogate pair D83D DE00,
  // each stored low byte first.
  EXPECT_EQ(bytes, (CArchive::Bytes{0xFF, 0xFE, 0xFF, 3, 'A', 0, 0x3D, 0xD8, 0x00, 0xDE}));
}

TEST(CArchive, EveryLengthComesBack) {
  const struct {
    std::size_t length;
    std::size_t header;
  } cases[] = {{0, 4}, {254, 4}, {255, 6}, {0xFFFD, 6}, {0xFFFE, 10}, {0x10001, 10}};
  for (const auto& [length, header] : cases) {
    const std::wstring text(length, L'\u20AC');
    CArchive::Bytes bytes;
    CArchive(bytes).WriteText(text);
    EXPECT_EQ(bytes.size(), header + 2 * length);
    EXPECT_EQ(Load(bytes), text);
    // One less than each cut is kept: nothing, two bytes, an incomplete header, and all but the
    // last byte.
    for (const std::size_t cut : {std::size_t{1}, std::size_t{3}, header, bytes.size()}) {
      EXPECT_EQ(Load(CArchive::Bytes(bytes.begin(), bytes.begin() + cut - 1)), L"(unread)");
    }
  }
}

TEST(CArchive, ReadsEightBitTextAndRefusesWrongLengths) {
  EXPECT_EQ(Load({3, 'a', 0xE9, 'z'}), L"a\u00E9z");
  EXPECT_EQ(Load({0xFF, 2, 0, 'a', 'z'}), L"az");
  EXPECT_EQ(Load({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 'a'}), L"(unread)");
  // The length is 0x80000000, whose double would wrap to 0 in 32 bits.
  EXPECT_EQ(Load({0xFF, 0xFE, 0xFF, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0x80, 'a'}), L"(unread)");
}

}  // namespace
