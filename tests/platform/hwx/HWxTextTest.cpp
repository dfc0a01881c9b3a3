/*
 * Pins down conversions that must not depend on the machine: between wide text, UTF-8 and UTF-16,
 * from text to numbers, printf-like formatting, and paths with either separator. Most cases are
 * odd input, where the result is a replacement, a limit or zero rather than an error.
 */
#include "hwx/HWxText.h"

#include <gtest/gtest.h>

#include <clocale>
#include <limits>

#include "hwx/HWxFormat.h"
#include "hwx/HWxPath.h"

namespace {

TEST(HWxText, EncodingsKeepEveryCharacter) {
  // Characters of one to four UTF-8 bytes, then half a surrogate pair; the z after it keeps it
  // from pairing up.
  const std::wstring text = L"a\u00E9\u20AC\U0001F600" + std::wstring(1, static_cast<wchar_t>(0xD83D)) + L"z";
  EXPECT_EQ(HWxText::FromUtf8(HWxText::ToUtf8(text)), text);
  EXPECT_EQ(HWxText::FromUtf16(HWxText::ToUtf16(text)), text);
  // Only U+1F600 needs two UTF-16 units, so six characters become seven units.
  EXPECT_EQ(HWxText::ToUtf16(text).size(), text.size() + 1);
  EXPECT_EQ(HWxText::ToUtf8(L"\u20AC"), "\xE2\x82\xAC");
}

TEST(HWxText, BrokenUtf8IsReadToItsEnd) {
  // Each byte that belongs to no valid character gives one U+FFFD: a stray or cut-off sequence,
  // overlong forms, and a value beyond U+10FFFF. Reading then goes on, as the z shows.
  const struct {
    std::string_view bytes;
    std::wstring text;
  } cases[] = {
      {"a\x80z", L"a\uFFFDz"},
      {"\xE2\x82", L"\uFFFD\uFFFD"},
      {"\xC0\xAF", L"\uFFFD\uFFFD"},
      {"\xF4\x90\x80\x80", L"\uFFFD\uFFFD\uFFFD\uFFFD"},
      {"\xE0\x80\x80", L"\uFFFD\uFFFD\uFFFD"},
  };
  for (const auto& [bytes, text] : cases) EXPECT_EQ(HWxText::FromUtf8(bytes), text);
}

TEST(HWxText, NumbersFromText) {
  // The longest numeric start counts and the rest is ignored. ToInt stops at the point or the e,
  // so -12.5e1 gives -12 but -125 as a double, and 1e999 gives 1 but the largest double. Values
  // out of range end at the limit.
  const struct {
    const wchar_t* text;
    int whole;
    double real;
  } cases[] = {
      {L"", 0, 0},
      {L"  -12.5e1 mm", -12, -125},
      {L"+7x", 7, 7},
      {L"+-7", 0, 0},
      {L"1,5", 1, 1},
      {L"nan", 0, 0},
      {L"infinity", 0, 0},
      {L"0x10", 0, 0},
      {L"99999999999999999999", std::numeric_limits<int>::max(), 1e20},
      {L"-99999999999", std::numeric_limits<int>::min(), -99999999999.0},
      {L"1e999", 1, std::numeric_limits<double>::max()},
      {L"1e-999", 1, 0},
  };
  for (const auto& [text, whole, real] : cases) {
    EXPECT_EQ(HWxText::ToInt(text), whole) << HWxText::ToUtf8(text);
    EXPECT_EQ(HWxText::ToDouble(text), real) << HWxText::ToUtf8(text);
  }
}

TEST(HWxText, TrimReplaceCompare) {
  EXPECT_EQ(HWxText::Trim(L" \t a b\n"), L"a b");
  EXPECT_EQ(HWxText::Trim(L"  "), L"");
  EXPECT_EQ(HWxText::Replace(L"a--b--", L"--", L"-"), L"a-b-");
  EXPECT_TRUE(HWxText::EqualNoCase(L"Gr\u00D6\u00DFe", L"gr\u00F6\u00DFE"));
  EXPECT_FALSE(HWxText::EqualNoCase(L"ab", L"abc"));
}

TEST(HWxFormat, FollowsPrintfInTheCLocale) {
  // A decimal comma in the process, where the machine has such a locale.
  std::setlocale(LC_ALL, "de_DE.UTF-8");
  EXPECT_EQ(HWx::FormatString16(L"%f", 0.0), L"0.000000");
  EXPECT_EQ(HWx::FormatString16(L"%0.2f deg", -5.0), L"-5.00 deg");
  // 2.25 is exact in binary, a true tie, and goes to the even digit: 2.2.
  EXPECT_EQ(HWx::FormatString16(L"%.12g|%e|%.1f", 0.1, 1500.0, 2.25), L"0.1|1.500000e+03|2.2");
  EXPECT_EQ(HWx::FormatString16(L"%s%d", std::wstring(L"Gr\u00F6\u00DFe"), 12), L"Gr\u00F6\u00DFe12");
  // %u takes -1 modulo 2^32, while %lu keeps more than 32 bits.
  EXPECT_EQ(HWx::FormatString16(L"%u %x %i %lu", -1, 255u, -3, 0x1FFFFFFFFull), L"4294967295 ff -3 8589934591");
  EXPECT_EQ(HWx::FormatString16(L"[%-4s][%4s][%.1s][%04d]%%", L"ab", L"ab", L"ab", 7), L"[ab  ][  ab][a][0007]%");
  // A placeholder without an argument and a lone % stay in the text.
  EXPECT_EQ(HWx::FormatString16(L"%d %s %", 1), L"1 %s %");
  // The argument's type wins over a letter that does not fit it; %f still turns the integer 2 into
  // a real.
  EXPECT_EQ(HWx::FormatString16(L"%d %s %f", L"text", 1.5, 2), L"text 1.5 2.000000");
  // The locale belongs to the whole process and would reach later tests.
  std::setlocale(LC_ALL, "C");
}

TEST(HWxPath, BothSeparatorsCount) {
  EXPECT_EQ(HWxPathLocation(HWxPath(L"D:\\parts/new\\a.b.vqe")).DisplayName(1, -1), L"a.b.vqe");
  // Only the last dot of the file name starts the extension; dots in folders do not count.
  EXPECT_EQ(HWxPath::FileNameNoExt(L"D:\\parts.old\\a.b.vqe"), L"a.b");
  EXPECT_EQ(HWxPath::FileNameNoExt(L"parts.old/name"), L"name");
  EXPECT_EQ(HWxPath::Folder(L"a\\b/c"), L"a\\b");
  EXPECT_EQ(HWxPath::Folder(L"c"), L"");
  // The expected literal is split because the e would otherwise be read as another digit of \x9F.
  EXPECT_EQ(HWxPath::OnDisk(L"parts\\Gr\u00F6\u00DFe.vqe").string(),
            "parts/Gr\xC3\xB6\xC3\x9F"
            "e.vqe");
  EXPECT_EQ(HWxPath::OnDisk(L"C:\\Temp\\a.sat"), std::filesystem::temp_directory_path() / "a.sat");
}

}  // namespace
